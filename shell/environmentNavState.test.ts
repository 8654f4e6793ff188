import { expect, it } from 'vitest';
import { parseEnvironmentNavState, serializeEnvironmentNavState } from './environmentNavState';

const longest = 'x'.repeat(128);

it.each([
  [undefined, null],
  ['', null],
  ['null', null],
  ['7', null],
  ['["a"]', null],
  ['%7B', null],
  ['%E0%A4%A', null],
  ['{"selectedId":7}', null],
  ['{"selectedId":""}', null],
  ['{"selectedId":"k57","other":1}', 'k57'],
  ['%7B%22selectedId%22%3A%22k57%22%7D', 'k57'],
  ['{"selectedId":"100%"}', '100%'],
  [`{"selectedId":"${longest}"}`, longest],
  [`{"selectedId":"${longest}x"}`, null]
])('reads the cookie value %s', (raw, selectedId) => {
  expect(parseEnvironmentNavState(raw)).toEqual({ selectedId });
});

it('writes what it reads', () => {
  expect(serializeEnvironmentNavState({ selectedId: 'k57' })).toBe('%7B%22selectedId%22%3A%22k57%22%7D');
  expect(serializeEnvironmentNavState({ selectedId: `${longest}x` })).toBe('%7B%22selectedId%22%3Anull%7D');
});
