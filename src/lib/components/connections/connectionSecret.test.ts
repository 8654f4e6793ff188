import { describe, expect, it } from 'vitest';
import { buildSecret, type SecretFields } from './connectionSecret';

const KEY = { type: 'service_account', client_email: 'bot@example.com', private_key: 'key' };

const build = (fields: Partial<SecretFields>) =>
  buildSecret({ type: 'postgres', uri: '', bqProjectId: '', bqLocation: '', bqKeyJson: '', ...fields });

describe('a connection string', () => {
  it.each([
    ['postgres', '  POSTGRES://Ana:Pass@Host/Db  ', 'POSTGRES://Ana:Pass@Host/Db'],
    ['mysql', 'mysql://a:b;c@host/x', 'mysql://a:b;c@host/x'],
    ['db2_luw', 'db2://not a url;', 'db2://not a url;'],
    ['as400', 'SYSTEM=ledger;UID=a;PWD=b', 'SYSTEM=ledger;UID=a;PWD=b']
  ])('of %s is stored as it was typed', (type, uri, secret) => {
    expect(build({ type, uri })).toEqual({ ok: true, secret });
  });

  it.each([
    [null, 'postgres://host', 'Pick which database'],
    ['postgres', 'mysql://host', 'Expected it to start with postgres:// or postgresql://.'],
    ['db2_luw', 'db2://ana:a;b@host/x', 'containing a semicolon'],
    ['db2_luw', 'db2://ana:a%3Bb@host/x', 'containing a semicolon']
  ])('of %s is refused when it is %s', (type, uri, error) => {
    expect(build({ type, uri })).toEqual({ ok: false, error: expect.stringContaining(error) });
  });
});

describe('a service-account key', () => {
  const bigQuery = (key: unknown, fields: Partial<SecretFields> = {}) => {
    const bqKeyJson = typeof key === 'string' ? key : JSON.stringify(key);
    const built = build({ type: 'bigquery', bqKeyJson, ...fields });
    return built.ok ? JSON.parse(built.secret) : built.error;
  };

  it('is stored whole, with the project from the field or else from the key', () => {
    const key = { ...KEY, project_id: 'of-key' };
    expect(bigQuery(key, { bqLocation: '  ' })).toEqual({ projectId: 'of-key', credentials: key });
    expect(bigQuery(key, { bqProjectId: ' typed ', bqLocation: ' EU ' })).toEqual({
      projectId: 'typed',
      credentials: key,
      location: 'EU'
    });
  });

  it.each([
    [' ', 'Provide a service-account JSON key.'],
    ['{', "The service-account key isn't valid JSON."],
    ['null', "This doesn't look like a service-account key (missing client_email or private_key)."],
    [{ ...KEY, type: 'external_account' }, "This doesn't look like a service-account key"],
    [{ ...KEY, private_key: '' }, "This doesn't look like a service-account key"],
    [{ ...KEY, project_id: '' }, "This doesn't look like a service-account key"],
    [KEY, 'Enter a Project ID, or use a key that includes one.']
  ])('is refused: %j', (key, error) => {
    expect(bigQuery(key)).toContain(error);
  });
});
