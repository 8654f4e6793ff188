import { expect, it } from 'vitest';
import { explainFailure } from './explainFailure';

const URI = 'postgres://reader:secret@db.example.com/sales';

const explain = (error: string, { uri = URI, type = 'postgres', isOnline = true } = {}) =>
  explainFailure(error, { type, secret: uri }, isOnline)?.replace(/[\u2068\u2069]/g, '') ?? null;

it.each([
  ['getaddrinfo ENOTFOUND db.example.com', /no server named db\.example\.com/],
  ['getaddrinfo EAI_AGAIN db.example.com', /^No network connection/],
  [
    'connect ECONNREFUSED 10.0.0.7:5432',
    /db\.example\.com was reached, but no database answers on port 5432/
  ],
  ['timeout expired', /doesn't answer on port 5432/],
  ['password authentication failed for user "reader"', /refuses the username reader or its password/],
  ['database "sales" does not exist', /no database named sales/],
  ['Connection terminated unexpectedly', /not the way PostgreSQL does/],
  ['received invalid response: 4a', /not the way PostgreSQL does/],
  ['There was an error establishing an SSL connection', /not the way PostgreSQL does/],
  ['invalid_postgres_uri', /should look like postgres:\/\//]
])('explains "%s"', (error, words) => {
  expect(explain(error)).toMatch(words);
  expect(explain(error)).not.toContain('secret');
});

it.each([
  ['pa/ss', 'invalid_postgres_uri'],
  ['12/34', 'getaddrinfo ENOTFOUND ann']
])('tells how to write the password %s', (password, error) => {
  const uri = `postgres://ann:${password}@db/sales`;
  expect(explain(error, { uri })).toMatch(/slash .* is written as %2F/);
});

it('tells wrong rights from a wrong password', () => {
  const mysql = { uri: 'mysql://ana:x@db/sales', type: 'mysql' };
  expect(explain("Access denied for user 'ana'@'%' to database 'sales'", mysql)).toMatch(/open the database/);
  expect(explain("Access denied for user 'ana'@'%' (using password: YES)", mysql)).toMatch(/or its password/);
});

it.each([
  ['Failed to connect to db:1433 - self-signed certificate', /add \?trustServerCertificate=true/],
  ['Failed to connect to db:1433 - SSL routines:unsupported protocol', /add \?trustServerCertificate=true/],
  ['encryption_not_offered: The server does not support encrypted connections.', /add \?encrypt=false/],
  ["Server requires encryption, set 'encrypt' config option to true.", /Add \?encrypt=true/],
  ['Cannot open database "sales" requested by the login. The login failed.', /no database named sales/],
  [
    "Cannot open server 'db' requested by the login. Client with IP address '1.2.3.4' is not allowed to access the server.",
    /let ana in/
  ],
  ["Login failed for user 'ana'.", /or its password/],
  ['Connection lost - socket hang up', /not the way SQL Server does/]
])('explains what SQL Server says: %s', (error, words) => {
  expect(explain(error, { uri: 'mssql://ana:x@db/sales', type: 'mssql' })).toMatch(words);
});

it.each([
  [
    'comm rc=8002 - CWBSY0002 - Password for user ANA on system ledger is not correct',
    /refuses the username ana/
  ],
  ['comm rc=11001 - CWBCO1004 - Remote address could not be resolved', /no server named ledger/],
  ['comm rc=10061 - CWBCO1003 - Sockets error, function returned 10061', /no database answers on port 8471/],
  [
    'comm rc=10060 - CWBCO1003 - Sockets error, function returned 10060',
    /ledger doesn't answer on port 8471/
  ],
  ['invalid_as400_uri', /should look like SYSTEM=/]
])('explains what the driver for IBM i says: %s', (error, words) => {
  expect(explain(error, { uri: 'SYSTEM=ledger;UID=ana;PWD={a;b}', type: 'as400' })).toMatch(words);
});

it.each([
  ['getaddrinfo ENOTFOUND a', /no server named a\b/],
  ['connect ECONNREFUSED 10.0.0.7:1', /a was reached, but no database answers on port 1\b/],
  ['Server selection timed out after 8000 ms', /a doesn't answer on port 1\b/],
  ['Authentication failed.', /refuses the username ana/],
  ['connection <monitor> to 10.0.0.7:1 closed', /not the way MongoDB does/],
  ['error:0A00010B:SSL routines:ssl3_get_record:wrong version number', /which a doesn't offer/],
  ['error:0A000438:SSL routines:ssl3_read_bytes:tlsv1 alert internal error', /let ana in/]
])('explains what MongoDB says: %s', (error, words) => {
  expect(explain(error, { uri: 'mongodb://ana:x@a:1,b:2/sales', type: 'mongodb' })).toMatch(words);
});

it.each([
  ['querySrv ENOTFOUND _mongodb._tcp.cluster.example', /no server named cluster\.example/],
  ['dns_srv_timeout:cluster.example', /^No network/]
])('explains why a cluster is not found: %s', (error, words) => {
  expect(explain(error, { uri: 'mongodb+srv://ana:x@cluster.example', type: 'mongodb' })).toMatch(words);
});

it.each([
  ['Request had invalid authentication credentials.', /key of bot@example\.com/],
  ['invalid_grant: Invalid JWT Signature.', /key of bot@example\.com/],
  ['error:1E08010C:DECODER routines::unsupported', /private key/],
  ['Access Denied: Project shop: User does not have bigquery.jobs.create permission', /in the project shop/],
  ['bigquery_test_timeout', /^BigQuery doesn't answer/]
])('explains what BigQuery says: %s', (error, words) => {
  const uri = JSON.stringify({ projectId: 'shop', credentials: { client_email: 'bot@example.com' } });
  expect(explain(error, { uri, type: 'bigquery' })).toMatch(words);
});

it('blames the network, not the name, while the computer is offline', () => {
  expect(explain('getaddrinfo ENOTFOUND db.example.com', { isOnline: false })).toMatch(/^No network/);
});

it("leaves what it doesn't know to the driver's words", () => {
  expect(explain('the moon is in the way')).toBeNull();
});
