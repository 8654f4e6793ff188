import { expect, it } from 'vitest';
import { redactSecrets, redactStatement } from './redact.ts';

it.each([
  ['the whole address', 'postgres://u:s3cret@h/db', 'bad postgres://u:s3cret@h/db!', 'bad [hidden]!'],
  ['a password, however it is written', 'mysql://u:a%2Fb@h/db', 'a/b or a%2Fb', '[hidden] or [hidden]'],
  ['a password typed as it is', 'mysql://u:a?b#c@h/db', 'using a?b#c', 'using [hidden]'],
  [
    'a short one only as a word',
    'mysql://u:test@h/db',
    'no table test_orders: test',
    'no table test_orders: [hidden]'
  ],
  ['none that is a name too', 'postgres://root:root@h/db', 'user "root" at h', 'user "root" at h'],
  ['an option of the address', 'postgres://h/db?user=u&password=s3cret', 'for u: s3cret', 'for u: [hidden]'],
  ['one of a driver string', 'SYSTEM=h;UID=u;PWD=s3cret', 'u, s3cret', 'u, [hidden]'],
  [
    'a key',
    JSON.stringify({ credentials: { client_email: 'a@b', private_key: 'KEY\nabc\n' } }),
    'a@b: KEY\nabc\n or KEY\\nabc\\n',
    'a@b: [hidden] or [hidden]'
  ]
])('hides %s', (_, uri, text, expected) => {
  expect(redactSecrets(text, uri)).toBe(expected);
});

it.each([
  ['syntax error at or near "Bob"', 'syntax error at or near "[hidden]"'],
  [`near 'where name = 'Bob'' at line 1`, `near '[hidden]' at line 1`],
  ['relation "orders" does not exist for "reader"', 'relation "orders" does not exist for "reader"'],
  [`in: select * from people where name = 'Bob'`, 'in: [hidden]']
])('takes the statement out of %s', (text, expected) => {
  expect(redactStatement(text, ` select * from people where name = 'Bob' `)).toBe(expected);
});
