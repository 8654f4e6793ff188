import { expect, test } from 'vitest';
import { cn } from './utils';

test.each([
  ['the later of two shadows', ['shadow-float p-2', 'shadow-none'], 'p-2 shadow-none'],
  ['the later of two durations', ['duration-slow', 'duration-fast'], 'duration-fast'],
  ['a size and a colour side by side', ['text-sm', 'text-muted-foreground'], 'text-sm text-muted-foreground'],
  ['nothing for what is off', ['flex', false, undefined, { hidden: false }], 'flex']
])('keeps %s', (_, classes, joined) => expect(cn(...classes)).toBe(joined));
