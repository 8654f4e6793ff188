import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { connect, createServer } from 'node:tls';
import { expect, test } from 'vitest';
import { selfSignedCertificate } from '../../test/sqlserver/certificate.ts';
import { connectWithTls, parseServerAddress } from './address.ts';

const parse = (uri: string) => parseServerAddress(uri, 'mysql');

const tls = (rejectUnauthorized: boolean, verifyIdentity: boolean) => ({
  rejectUnauthorized,
  verifyIdentity
});

test.each([
  ['10.0.0.1', [tls(false, false), undefined]],
  ['localhost', [undefined, tls(false, false)]],
  ['localhost?sslmode=prefer', [tls(false, false), undefined]],
  ['host/db?sslmode=disable', [undefined]],
  ['localhost?ssl-mode=REQUIRED', [tls(false, false)]],
  ['host?ssl=true', [tls(false, false)]],
  ['host?sslmode=verify-ca', [tls(true, false)]],
  ['host?sslmode=verify-full', [tls(true, true)]],
  ['host?ssl-mode=VERIFY_IDENTITY', [tls(true, true)]],
  ['host?ssl={"rejectUnauthorized":true}', [tls(true, true)]]
])('encryption for %s', (address, ways) => expect(parse(`mysql://${address}`).ways).toMatchObject(ways));

test('a server that knows only old encryption is reached, unless it has to prove itself', async () => {
  const options = { ...selfSignedCertificate(), maxVersion: 'TLSv1.1', minVersion: 'TLSv1' } as const;
  const old = createServer({ ...options, ciphers: 'DEFAULT@SECLEVEL=0' }).listen(0, '127.0.0.1');
  await once(old, 'listening');
  const greet = async (address: string) => {
    const client = connect({ port: (old.address() as AddressInfo).port, ...parse(address).ways[0] });
    await once(client, 'secureConnect');
    client.destroy();
  };
  await expect(greet('mysql://host')).resolves.toBeUndefined();
  await expect(greet('mysql://host?sslmode=verify-ca')).rejects.toThrow(/protocol/);
  old.close();
});

const LACKS = 'The server does not support SSL connections';
const DEMANDS = 'no pg_hba.conf entry for host "::1", no encryption';

test.each([
  ['host', { tls: LACKS }, 'plain'],
  ['host', { tls: LACKS, plain: DEMANDS }, DEMANDS],
  ['host', { tls: 'wrong password' }, 'wrong password'],
  ['host?sslmode=require', { tls: LACKS }, LACKS],
  ['localhost', { plain: DEMANDS }, 'tls'],
  ['localhost', { plain: DEMANDS, tls: LACKS }, DEMANDS],
  ['localhost?sslmode=disable', { plain: DEMANDS }, DEMANDS]
])('%s with %j ends in: %s', async (address, failures: { tls?: string; plain?: string }, outcome) => {
  const connecting = connectWithTls(parse(`mysql://${address}`), async (tls) => {
    const way = tls ? 'tls' : 'plain';
    if (failures[way]) throw new Error(failures[way]);
    return way;
  });
  expect(await connecting.catch((error) => error.message)).toBe(outcome);
});

test.each(['/dev/zero', '/', '\\\\evil\\share\\ca.pem', '//evil/share/ca.pem'])(
  'the certificate of an address is an ordinary file of this computer, not %s',
  (path) => {
    const address = `mysql://host?sslmode=verify-ca&sslrootcert=${encodeURIComponent(path)}`;
    expect(() => parse(address)).toThrow('unreadable_ca_file');
  }
);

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
