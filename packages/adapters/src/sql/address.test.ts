import { expect, test } from 'vitest';
import { parseServerAddress } from './address.ts';

const parse = (uri: string) =>
  parseServerAddress(uri, { provider: 'mysql', schemes: ['mysql:'], defaultPort: 3306 });

test.each([
  ['10.0.0.1', { tls: { rejectUnauthorized: false, verifyIdentity: false }, tlsOptional: true }],
  ['localhost', { tls: undefined }],
  ['host/db?sslmode=disable', { tls: undefined }],
  ['localhost?ssl-mode=REQUIRED', { tls: { rejectUnauthorized: false }, tlsOptional: false }],
  ['host?ssl=true', { tls: { rejectUnauthorized: false }, tlsOptional: false }],
  ['host?sslmode=verify-ca', { tls: { rejectUnauthorized: true, verifyIdentity: false } }],
  ['host?sslmode=verify-full', { tls: { rejectUnauthorized: true, verifyIdentity: true } }],
  ['host?ssl-mode=VERIFY_IDENTITY', { tls: { rejectUnauthorized: true, verifyIdentity: true } }],
  ['host?ssl={"rejectUnauthorized":true}', { tls: { rejectUnauthorized: true, verifyIdentity: true } }]
])('encryption for %s', (address, expected) => expect(parse(`mysql://${address}`)).toMatchObject(expected));

test('the parts of an address', () => {
  expect(parse('mysql://ann:p@ss@[::1]:33/shop')).toMatchObject({
    host: '::1',
    port: 33,
    user: 'ann',
    password: 'p@ss',
    database: 'shop'
  });
  expect(parse('mysql://ann@%2Frun%2Fmysql.sock/shop')).toMatchObject({
    host: '/run/mysql.sock',
    port: 3306
  });
});
