import { describe, expect, it, vi } from 'vitest';
import { postgresAdapter } from '@halcyr/adapters/postgres';
import { encrypt as encryptElsewhere } from '../../services/secrets.ts';
import { getAdapter, supportedConnectionTypes } from './adapters/index.ts';
import { decrypt, encrypt, secretHandlers } from './connectionSecrets.ts';
import { createConnectionChecks } from './connectionChecks.ts';
import { createTools, type ToolsOptions } from './index.ts';

describe('connection strings', () => {
  const key = secretHandlers['connections:generate-key']() as string;
  const flipLastDigit = (text: string) => text.replace(/.$/, (digit) => (digit === '0' ? '1' : '0'));

  it.each(['postgres://u:پ@h/db', ''])('come back as they were: %j', (text) => {
    const [first, second] = [encrypt(text, key), encrypt(text, key)];
    expect(first).toMatch(/^[0-9a-f]{24}:[0-9a-f]{32}:([0-9a-f]{2})*$/);
    expect(first).not.toBe(second);
    expect([decrypt(first, key), decrypt(`${second}:more`, key)]).toEqual([text, text]);
  });

  it('are readable when others have written them', () => {
    expect(decrypt(encryptElsewhere('secret', key), key)).toBe('secret');
  });

  it('cannot be read when anything of them or the key is changed', () => {
    const [iv, tag, ciphertext] = encrypt('secret', key).split(':');
    for (const [text, usedKey] of [
      [`${iv}:${flipLastDigit(tag)}:${ciphertext}`, key],
      [`${iv}:${tag.slice(0, 8)}:${ciphertext}`, key],
      [`${iv}:${tag}:${flipLastDigit(ciphertext)}`, key],
      [`${iv}:${tag}`, key],
      [`${iv}:${tag}:${ciphertext}`, flipLastDigit(key)]
    ])
      expect(() => decrypt(text, usedKey)).toThrow();
    expect(() => encrypt('secret', key.slice(2))).toThrow();
  });
});

it('has an adapter for what it can reach, and says so of the rest', async () => {
  expect(supportedConnectionTypes).toEqual([
    'mongodb',
    'postgres',
    'mysql',
    'mssql',
    'as400',
    'bigquery',
    'db2_luw'
  ]);
  expect(() => getAdapter('paper')).toThrow(/^unsupported_connection_type:paper$/);
  expect(() => getAdapter(undefined)).toThrow(/^unsupported_connection_type:undefined$/);
});

it('keeps the last result of each connection that was tested by its id', async () => {
  const tests = createConnectionChecks({ now: () => 5 });
  const test = tests['connections:test'];
  const unknown = { ok: false, error: 'unsupported_connection_type:paper', testedAt: 5 };
  await expect(test({ uri: 'u', type: 'paper' })).resolves.toEqual(unknown);
  expect(tests['connections:get-statuses']()).toEqual({});
  await expect(test({ uri: 'u', type: 'db2_luw', connectionId: 'a' })).resolves.toMatchObject({
    error: expect.stringMatching(/^connector_runtime_required: /)
  });
  await test({ uri: 'u', type: 'paper', connectionId: 'a' });
  expect(tests['connections:get-statuses']()).toEqual({ a: unknown });
});

it('looks for drivers at most every ten seconds, unless it is told to', async () => {
  let time = 0;
  const detectDriver = vi.fn(async () => ({ available: false, drivers: [], more: 1 }));
  const capabilities = createConnectionChecks({ now: () => time, detectDriver })[
    'connections:get-capabilities'
  ];
  await expect(capabilities()).resolves.toEqual({
    as400: { available: false, drivers: [], reason: undefined, error: undefined }
  });
  time = 9999;
  await capabilities({ refresh: false });
  expect(detectDriver).toHaveBeenCalledTimes(1);
  await capabilities({ refresh: true });
  time += 10_000;
  detectDriver.mockRejectedValueOnce(new Error('broken'));
  await expect(capabilities()).rejects.toThrow('broken');
  await capabilities();
  expect(detectDriver).toHaveBeenCalledTimes(4);
});

it('leaves the next account no open connection, whoever it was made for', () => {
  const closeResting = vi.spyOn(postgresAdapter, 'closeResting');
  const tools = createTools({ account: { tokens: {} } } as ToolsOptions);
  tools.resetConnections();
  expect(closeResting).toHaveBeenCalledWith(undefined);
  closeResting.mockRestore();
});
