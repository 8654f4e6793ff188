import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import { signIn } from '../agent/scriptedDesktop.ts';
import type { Conversation, Id } from '../documents.ts';
import { createServices, type Services } from '../index.ts';
import { diffRows } from './diff.ts';
import { storagePath, storeExtract, storeReport } from './storage.ts';

const COLUMNS: ColumnDescriptor[] = [
  { key: 'id', type: 'integer' },
  { key: 'name', type: 'string' },
  { key: 'total', type: 'number' }
];
const OLD = [
  { id: 1, name: 'ليلى', total: 10 },
  { id: '9007199254740993', name: 'Ben', total: 2.5 },
  { id: 3, name: 'Clara', total: 7 }
];
const NEW = [OLD[0], { ...OLD[1], total: 3 }, { id: 4, name: 'David', total: 1 }];

let services: Services;
let conversation: Conversation;
let token: string;
let later = 0;

beforeAll(async () => {
  services = createServices({
    ports: { web: 0, agent: 0, extracts: 0, data: 0 },
    sampleDatabase: false,
    clock: () => Date.now() + later
  });
  await services.start();
  conversation = services.store.list('conversations')[0];
  token = await signIn(services, conversation.userId);
});
afterAll(() => services.stop());

async function call(path: string, body?: object, as = token): Promise<{ status: number; body: any }> {
  const response = await fetch(`http://127.0.0.1:${services.ports.extracts}${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { Authorization: `Bearer ${as}` },
    body: body && JSON.stringify(body)
  });
  const text = await response.text();
  return { status: response.status, body: response.ok ? JSON.parse(text) : text };
}

const store = (rows: object[], columns = COLUMNS): Id =>
  storeExtract(
    services,
    { conversationId: conversation._id, toolName: 'extract', columns },
    rows as Record<string, unknown>[]
  )._id;

it('takes an upload, then pages its rows and gives the file back', async () => {
  const file = readFileSync(
    storagePath(services.dataFolder, services.store.get('extracts', store(OLD))!.storageKey!)
  );
  const { _id } = services.store.insert('extracts', {
    conversationId: conversation._id,
    toolName: 'extract',
    status: 'pending',
    columns: COLUMNS,
    rowCount: 3
  });
  expect((await call(`/extracts/${_id}/rows`)).status).toBe(409);

  const upload = await call(`/extracts/${_id}/upload-url`, { sizeBytes: file.length });
  expect((await call(`/extracts/${_id}/upload-complete`, {})).status).toBe(422);
  expect((await fetch(upload.body.url, { method: 'PUT', body: file })).status).toBe(200);
  const complete = await call(`/extracts/${_id}/upload-complete`, {});
  expect(complete.body).toEqual({ storageKey: upload.body.storageKey, sizeBytes: file.length });
  expect(services.store.get('extracts', _id)).toMatchObject({ status: 'uploaded' });
  expect((await call(`/extracts/${_id}/upload-url`, { sizeBytes: 1 })).status).toBe(409);

  const page = await call(`/extracts/${_id}/rows?offset=1&limit=1`);
  expect(page.body).toEqual({ rows: [OLD[1]], offset: 1, limit: 1, total: 3 });
  const row = { place: { city: 'Oslo', at: [59.9, 10.7] }, isOpen: true, since: '2024-01-02T03:04:05' };
  const kinds = Object.keys(row).map((key, index) => ({
    key,
    type: (['object', 'boolean', 'date'] as const)[index]
  }));
  expect((await call(`/extracts/${store([row], kinds)}/rows`)).body.rows).toEqual([row]);

  const { url } = (await call(`/extracts/${_id}/download-url`)).body;
  expect(Buffer.from(await (await fetch(url)).arrayBuffer()).equals(file)).toBe(true);
  expect((await fetch(url, { method: 'PUT', body: 'x' })).status).toBe(403);
  expect((await fetch(url.replace('expires=', 'expires=9'))).status).toBe(403);
  later = 6 * 60_000;
  expect((await fetch(url)).status).toBe(403);
  later = 0;
});

it('compares two versions by a key that it finds or is given', async () => {
  const [a, b] = [store(OLD), store(NEW)];
  const found = await call(`/extracts/${a}/diff/${b}`);
  expect(found.body).toEqual({
    strategy: 'key',
    keyColumns: ['id'],
    counts: { added: 1, removed: 1, changed: 1 },
    changes: [
      { kind: 'changed', before: OLD[1], after: NEW[1], changedColumns: ['total'] },
      { kind: 'added', after: NEW[2] },
      { kind: 'removed', before: OLD[2] }
    ],
    truncated: false
  });
  expect((await call(`/extracts/${a}/diff/${b}?key=name&key=total`)).body.counts).toEqual({
    added: 2,
    removed: 2,
    changed: 0
  });
  expect((await call(`/extracts/${a}/diff/${b}?key=colour`)).status).toBe(400);

  const twins = [OLD[0], OLD[0]];
  const whole = await call(`/extracts/${store(twins)}/diff/${store([...twins, OLD[0]])}`);
  expect(whole.body).toMatchObject({ strategy: 'whole-row', counts: { added: 1, removed: 0, changed: 0 } });

  const sales = [
    { total: 5, region: 'North' },
    { total: 6, region: 'South' }
  ];
  const grown = sales.map((row) => ({ ...row, total: row.total * 2 }));
  const counts = { added: 0, removed: 0, changed: 2 };
  expect(diffRows(sales, grown, ['total', 'region'], [])).toMatchObject({ keyColumns: ['region'], counts });
  const [first, second] = [{ ...sales[0] }, { ...sales[1], region: 'North' }];
  expect(diffRows([first, second], [second], ['total', 'region'], ['region']).changes).toEqual([
    { kind: 'removed', before: first }
  ]);

  const lists = [{ tags: ['a'] }, { tags: ['a'] }];
  expect(diffRows(lists, lists, ['tags'], []).strategy).toBe('whole-row');

  const large = store(Array.from({ length: 10_001 }, (_, id) => ({ id, name: '', total: 0 })));
  expect((await call(`/extracts/${large}/diff/${b}`)).status).toBe(413);
});

it('opens shared copies to their recipient, and nothing else to anyone', async () => {
  const colleague = services.store.list('users')[1];
  const [stranger] = services.store
    .list('users')
    .filter(
      (user) => !services.store.list('memberships').some((membership) => membership.userId === user._id)
    );
  const theirs = await signIn(services, colleague._id);
  const [extractId, sourceExtractId] = [store(OLD), store(NEW)];
  const report = storeReport(services, conversation._id, { title: 'Sales', lead: 'Grew.', sections: [] });
  const answer = services.store.insert('conversationMessages', {
    conversationId: conversation._id,
    role: 'assistant',
    content: 'Here.',
    nonce: 'n',
    status: 'complete',
    blocks: [
      { type: 'tool_result', text: JSON.stringify({ extractId, sourceExtractId, artifactId: report._id }) }
    ]
  });

  const shared = await call('/shares', {
    conversationId: conversation._id,
    messageId: answer._id,
    recipientIds: [colleague._id, stranger._id]
  });
  expect(shared.body).toMatchObject({ sharedCount: 1, failedRecipientIds: [stranger._id] });
  const copy = services.store.get('shares', shared.body.shareIds[0])!;
  const ids = JSON.parse(copy.answerBlocks[0].text);

  expect((await call(`/extracts/${extractId}/rows`, undefined, theirs)).status).toBe(404);
  // What the answer shows was worked out from it, and that is all that was shared.
  expect((await call(`/shared-extracts/${ids.sourceExtractId}/rows`, undefined, theirs)).status).toBe(404);
  expect((await call(`/artifacts/${report._id}/download-url`, undefined, theirs)).status).toBe(404);
  expect((await call(`/shared-extracts/${ids.extractId}/rows`, undefined, theirs)).body.rows).toEqual(OLD);
  const { url } = (await call(`/shared-artifacts/${ids.artifactId}/download-url`, undefined, theirs)).body;
  const file = await fetch(url);
  expect(file.headers.get('content-type')).toBe('application/pdf');
  expect(await file.text()).toMatch(/^%PDF-[\s\S]+%%EOF\n?$/);
  expect((await call(`/extracts/${extractId}/rows`, undefined, 'forged.token.x')).status).toBe(401);
});
