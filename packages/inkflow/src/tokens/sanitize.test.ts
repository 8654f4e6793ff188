import { expect, test } from 'vitest';
import { defaultSanitizeAttributes, defaultSanitizeUrl } from './sanitize';

const context = { type: 'html', tag: 'a' };

test.each([
  ['', ''],
  [undefined, ''],
  [' \t\u00a0https://example.com/ ', 'https://example.com/ '],
  ['HTTPS://Example.com', 'HTTPS://Example.com'],
  ['MailTo:me@example.com', 'MailTo:me@example.com'],
  ['tel:+20', 'tel:+20'],
  ['//example.com/a:b', '//example.com/a:b'],
  ['#a:b', '#a:b'],
  ['?q=a:b', '?q=a:b'],
  ['./a:b', './a:b'],
  ['docs/a:b', 'docs/a:b'],
  ['file.txt', 'file.txt'],
  ['127.0.0.1:80/x', '127.0.0.1:80/x']
])('an address that leads nowhere harmful stays as written: %j', (url, expected) => {
  expect(defaultSanitizeUrl(url, context)).toBe(expected);
});

test.each([
  'javascript:alert(1)',
  'JaVaScRiPt:alert(1)',
  ' \n javascript:alert(1)',
  '\u0001javascript:alert(1)',
  'java\tscript:alert(1)',
  'java\nscript:alert(1)',
  'javascript\r:alert(1)',
  'data:text/html,<script>alert(1)</script>',
  'vbscript:x',
  'file:///etc/passwd',
  'blob:https://example.com/1',
  'localhost:3000'
])('an address of any other scheme is dropped, however it is disguised: %j', (url) => {
  expect(defaultSanitizeUrl(url, context)).toBe('');
});

test('event handlers, inline documents and unsafe addresses leave the attributes, the rest stays in order', () => {
  const attributes = {
    title: 'javascript:x',
    onclick: 'x()',
    ONLOAD: 'x()',
    SrcDoc: '<script>',
    HREF: '/ok',
    src: 'javascript:x',
    href: '',
    class: 'a'
  };
  const copy = { ...attributes };
  const kept = defaultSanitizeAttributes(attributes, context, defaultSanitizeUrl);
  expect(Object.entries(kept)).toEqual([
    ['title', 'javascript:x'],
    ['HREF', '/ok'],
    ['class', 'a']
  ]);
  expect(attributes).toEqual(copy);
  expect(defaultSanitizeAttributes({ HREF: '/ok', class: 'a' }, context, () => '')).toEqual({ class: 'a' });
});
