import { expect, it } from 'vitest';
import { redactData, redactSecrets } from './redact.ts';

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
    'one in braces, with and without them',
    'SYSTEM=h;UID=u;PWD={a;b}}c d}',
    'a;b}c d or PWD={a;b}}c d}',
    '[hidden] or PWD=[hidden]'
  ],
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
  ['in: select * from people', 'in: [hidden]'],
  [
    'invalid input syntax for type integer: "Grace "Amazing" Hopper"',
    'invalid input syntax for type integer: "[hidden]"'
  ],
  ['invalid input syntax for type integer: "Grace', 'invalid input syntax for type integer: "[hidden]"'],
  [`Table 'shop.people' doesn't exist`, `Table '[hidden]' doesn't exist`],
  [
    'password authentication failed for user "reader" of "sales", not "Grace"',
    'password authentication failed for user "reader" of "sales", not "[hidden]"'
  ]
])("keeps customers' data out of %s", (text, expected) => {
  expect(redactData(text, [' select * from people '], 'postgres://reader:x@h/sales')).toBe(expected);
});
