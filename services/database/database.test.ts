import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from 'pg';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createSampleDatabase } from './index.ts';

// Root's server is another user's, who can't enter the outer folder.
const closedFolder = mkdtempSync(join(tmpdir(), 'halcyr-database-'));
const dataFolder = join(closedFolder, 'data');
const database = createSampleDatabase({ dataFolder });

beforeAll(() => database.start());
afterAll(async () => {
  await database.stop();
  rmSync(closedFolder, { recursive: true });
});

async function query(sql: string, connectionString = database.uri) {
  const client = new Client({ connectionString });
  await client.connect();
  try {
    return (await client.query(sql)).rows;
  } finally {
    await client.end();
  }
}

it('can be read, but neither changed nor used to run programs', async () => {
  const sql = 'SELECT name, loyalty_number FROM customers ORDER BY id LIMIT 1';
  expect(await query(sql)).toEqual([{ name: 'Lantern Café', loyalty_number: '9007199254740993' }]);
  await expect(query('DELETE FROM orders')).rejects.toThrow('permission denied');
  await expect(query("COPY orders TO PROGRAM 'cat'")).rejects.toThrow('permission denied');
  await expect(query(sql, database.uri.replace(/:\w+@/, ':wrong@'))).rejects.toThrow('password');
});

it('is found again when an earlier run left it behind, and keeps its rows over a restart', async () => {
  const next = createSampleDatabase({ dataFolder });
  await next.start();
  expect(next.uri).toBe(database.uri);
  await next.stop();
  await database.stop();
  await database.start();
  expect(await query('SELECT count(*) > 3000 AS ok FROM orders')).toEqual([{ ok: true }]);
});
