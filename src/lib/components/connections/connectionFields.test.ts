/*
 * Runs secrets of each kind through `connectionFields` and compares only the values, so their
 * order matters: server, port, user and database, or project, service account and location for
 * BigQuery.
 */
import { expect, it } from 'vitest';
import { connectionFields } from './connectionFields';

const key = { client_email: 'bot@example.com', private_key: 'secret', project_id: 'from-key' };

// A dash marks a part that is absent, while `SYSTEM=` is present and stays empty. Unreadable
// secrets give no fields at all.
it.each([
  ['postgres', 'postgres://ann:p@ss#1@db.example/sales', ['db.example', '5432', 'ann', 'sales']],
  ['mssql', 'mssql://db', ['db', '1433', '—', '—']],
  ['mongodb', 'mongodb+srv://ann:x@cluster.example', ['cluster.example', '—', 'ann', '—']],
  ['as400', 'SYSTEM=host1; UID=user1; PWD={a;b}; DEFAULT LIBRARIES=LIB1', ['host1', '—', 'user1', 'LIB1']],
  ['as400', 'SYSTEM=;PORT=8471', ['', '8471', '—', '—']],
  ['bigquery', JSON.stringify({ projectId: 'shop', credentials: key }), ['shop', 'bot@example.com']],
  [
    'bigquery',
    JSON.stringify({ projectId: '', credentials: key, location: 'EU' }),
    ['from-key', 'bot@example.com', 'EU']
  ],
  ['bigquery', 'no JSON', []],
  ['postgres', 'nonsense', []],
  ['postgres', 'postgres://ann:1/secret@db.example/sales', []]
])('tells the parts of a secret without its password: %s %s', (type, secret, values) => {
  expect(connectionFields(type, secret).map(({ value }) => value)).toEqual(values);
});
