import { afterEach, expect, it, vi } from 'vitest';
import { parseActiveArea } from './areas';
import { formatShortcut } from './shortcuts';

it.each([
  ['/', 'home'],
  ['/chat/1', 'home'],
  ['/environments/1?section=diagram', 'home'],
  ['/sharedness', 'home'],
  ['/shared', 'shared'],
  ['/shared?scope=all', 'shared'],
  ['/shared/1', 'shared'],
  ['/shared?scope=saved', 'saved'],
  ['/shared/1?scope=saved', 'saved'],
  ['/connections', 'connections'],
  ['/connections/add', 'connections']
])('%s belongs to the area "%s"', (path, area) => {
  expect(parseActiveArea(new URL(path, 'http://localhost'))).toBe(area);
});

afterEach(() => vi.unstubAllGlobals());

it.each([
  [{ userAgentData: { platform: 'macOS' }, platform: 'Linux' }, '⌥⇧⌘L'],
  [{ userAgentData: { platform: '' }, platform: 'iPhone' }, '⌥⇧⌘L'],
  [{ platform: '', userAgent: 'Windows NT 10.0' }, 'Ctrl+Alt+Shift+L']
])('writes shortcuts as the platform does: %j', (navigator, text) => {
  vi.stubGlobal('document', {});
  vi.stubGlobal('navigator', navigator);
  expect(formatShortcut(['shift', 'mod', 'alt', 'mod'], 'L')).toBe(text);
});
