import { expect, test } from 'vitest';
import { parseConnectionUri, parseOdbcString, sanitizeConnectionUri, writeOdbcString } from './index.ts';

test.each([
  ['without a troublesome character', 'postgres://ann:secret@host/db'],
  ['encoded already', 'postgres://ann:p%40ss%23@host/db'],
  ['without credentials', 'mongodb://host:27017/db?a=b'],
  ['no address at all', 'user@host']
])('an address %s stays as it is', (_, uri) => {
  expect(sanitizeConnectionUri(uri)).toBe(uri);
});

test.each([
  ['p@ss', 'p%40ss'],
  ['a#b%c?d', 'a%23b%25c%3Fd'],
  ['[x]\\ y:z', '%5Bx%5D%5C%20y:z']
])('the typed password %s is encoded and read back', (password, encoded) => {
  const uri = `mysql://ann:${password}@db.example:3306/shop%20a?ssl=true`;
  expect(sanitizeConnectionUri(uri)).toBe(`mysql://ann:${encoded}@db.example:3306/shop%20a?ssl=true`);
  const parsed = parseConnectionUri(uri);
  expect(parsed).toMatchObject({
    username: 'ann',
    password,
    hostname: 'db.example',
    port: '3306',
    database: 'shop a'
  });
  expect(parsed.searchParams.get('ssl')).toBe('true');
});

test('of several servers the first one is told', () => {
  expect(parseConnectionUri('mongodb://ann:p@ss,1@a:1,b:2,c/shop?replicaSet=rs0')).toMatchObject({
    username: 'ann',
    password: 'p@ss,1',
    hostname: 'a',
    port: '1',
    database: 'shop'
  });
});

test('what cannot be decoded is kept, and what is no address fails', () => {
  expect(parseConnectionUri('mssql://ann:100%@host')).toMatchObject({
    password: '100%',
    port: '',
    database: ''
  });
  expect(() => parseConnectionUri('nonsense')).toThrow();
});

test.each([
  ['SYSTEM=h;UID = ann ;PWD=x', { system: 'h', uid: 'ann', pwd: 'x' }],
  ['PWD={a;b}}c=};UID=ann', { pwd: 'a;b}c=', uid: 'ann' }],
  ['; flag ;;Default Libraries=A B;UID=first;UID=second', { 'default libraries': 'A B', uid: 'first' }],
  ['PWD={never closed', { pwd: '{never closed' }],
  ['', {}]
])('an ODBC string is taken apart and can be written again: %s', (text, parts) => {
  const found = parseOdbcString(text);
  expect(Object.fromEntries(found)).toEqual(parts);
  expect(parseOdbcString(writeOdbcString(found))).toEqual(found);
});
