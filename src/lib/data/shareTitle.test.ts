import { expect, it } from 'vitest';
import { shareDisplayTitle } from './shareTitle';

it.each([
  [{ title: '  ', conversationTitle: ' Revenue ' }, 'Revenue'],
  [{ questionContent: '', answerContent: 'The answer' }, 'The answer'],
  [{ title: 'x'.repeat(80) }, 'x'.repeat(80)],
  [{ title: 'x'.repeat(100) }, `${'x'.repeat(79)}…`],
  [{}, 'Shared response']
])('names a shared answer by the first text it has', (share, title) => {
  expect(shareDisplayTitle(share)).toBe(title);
});
