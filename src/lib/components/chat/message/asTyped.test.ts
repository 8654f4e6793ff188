import { expect, test } from 'vitest';
import { readsAsTyped } from './asTyped';

test.each([
  ['select count(*), b.* from a * b', true],
  ['-- last year\nSELECT `id` from t where a = "*b*"', true],
  [`${'-'.repeat(80)}\n-- Report\n${'-'.repeat(80)}\nselect 1 as "*a*"`, true],
  [`${'-'.repeat(80)}\n${'/*x*/'.repeat(40)}\nDECLARE @day date`, true],
  ['What does this do?\n  count(*) over (partition by b)\n    * 2', true],
  ['How many orders are there?', true],
  ['See https://example.com\n<row><name>Ann</name></row>', true],
  ['Why does `name` hold &nbsp; and &#39;?', true],
  ['Is **\\d+\\.\\d** right?', true],
  ['**Sources**\n[1]: https://example.com', true],
  ['Why does ```sql\nselect 1\n``` not work?', true],
  ['Why does ```select 1``` work?\n```sql\nselect 2\n```', false],
  ['Use `id`, please', false],
  ['Is `<b>` right? Or <https://example.com>?', false],
  ['- by month\n- by country', false],
  ['It is *very* urgent', false],
  ['See https://example.com', false]
])('%j is shown as typed: %s', (question, expected) => {
  expect(readsAsTyped(question)).toBe(expected);
});
