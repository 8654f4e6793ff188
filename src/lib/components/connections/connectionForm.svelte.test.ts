/*
 * Drives the connection form without a component: the tests set fields, call `test` or `save`, and
 * read the derived state back. Client, host and callbacks are mocks, so what leaves the form can
 * be checked exactly. `filledForm` gives a PostgreSQL connection that is ready to be tested and
 * saved.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createConnectionForm, type ConnectionFormOptions } from './connectionForm.svelte';

const URI = 'postgres://reader:secret@db/sales';
const client = { action: vi.fn(), mutation: vi.fn(), onUpdate: vi.fn() };
const host = { encrypt: vi.fn(), test: vi.fn() };
const onTested = vi.fn();
const create = vi.fn();
const onSaved = vi.fn();
/**
 * At the fixed time 2000, `awake` was seen a second ago and counts as online; `asleep` has never
 * been seen.
 */
const workers = [
  { _id: 'awake', name: 'Office', status: 'active' as const, lastSeenAt: 1000 },
  { _id: 'asleep', name: 'Cellar', status: 'active' as const, lastSeenAt: null },
  { _id: 'gone', name: 'Attic', status: 'revoked' as const, lastSeenAt: 1000 }
];

const newForm = (options: Partial<ConnectionFormOptions> = {}) =>
  createConnectionForm({
    client,
    host,
    clerkOrgId: () => 'clerk-org',
    organizationId: () => 'org',
    workers: () => workers,
    as400: () => ({ available: false, reason: 'no driver' }),
    now: () => 2000,
    onTested,
    create,
    onSaved,
    ...options
  });

/**
 * The spaces around name and URI are deliberate: what is tested and saved must come without them.
 */
function filledForm(options?: Partial<ConnectionFormOptions>) {
  const form = newForm(options);
  form.name = ' Sales ';
  form.chooseType('postgres');
  form.edit({ uri: ` ${URI} ` });
  return form;
}

// The reset also drops the mocks' answers, so the usual ones are set again before each test.
beforeEach(() => {
  vi.resetAllMocks();
  client.action.mockResolvedValue('key');
  // Shows in its output both the key and the text, so a test can tell what was encrypted with
  // what.
  host.encrypt.mockImplementation(async ({ plaintext, key }) => `${key}(${plaintext})`);
  host.test.mockResolvedValue({ ok: true, testedAt: 1 });
});

// The comparison covers the whole object: a local connection carries neither a runtime nor a
// worker.
it('saves the secret encrypted and nothing else of it', async () => {
  const form = filledForm();
  await form.save();
  expect(client.action).toHaveBeenCalledExactlyOnceWith(expect.anything(), { clerkOrgId: 'clerk-org' });
  expect(create).toHaveBeenCalledExactlyOnceWith({
    name: 'Sales',
    type: 'postgres',
    encryptedUri: `key(${URI})`,
    accessLevel: 'readWrite',
    organizationId: 'org'
  });
  expect(onSaved).toHaveBeenCalledOnce();
});

it('stores no empty secret, and tells why a saving failed', async () => {
  host.encrypt.mockResolvedValue('');
  const form = filledForm();
  await form.save();
  expect(create).not.toHaveBeenCalled();
  expect(form.result).toEqual({ ok: false, error: 'This needs the Halcyr desktop application.' });

  host.encrypt.mockResolvedValue('sealed');
  // Only the sentence meant for the user may remain of the backend's message, without its prefix
  // and the trailing line.
  create.mockRejectedValue(
    new Error('[CONVEX M(connections:create)] [Request ID: 1f] Only administrators.\n  Called by client')
  );
  await form.save();
  expect(form.result?.error).toBe('Only administrators.');
  // The failure ends the saving, so it can be tried again.
  expect(form.canSave).toBe(true);
  expect(onSaved).not.toHaveBeenCalled();
});

// `undefined` means still loading and blocks the saving. `null` is a final answer: saving is
// allowed, and then fails with the reason.
it('waits until the organization is known, and tells when there is none', async () => {
  expect(filledForm({ organizationId: () => undefined }).canSave).toBe(false);
  const form = filledForm({ organizationId: () => null });
  await form.save();
  expect(form.result?.error).toBe('No organization selected');
});

it('shows a result only beside the fields that it is about', async () => {
  const form = filledForm();
  await form.test();
  expect(host.test).toHaveBeenCalledExactlyOnceWith({ uri: URI, type: 'postgres' });
  expect(form.result).toEqual({ ok: true });
  form.name = 'Another name';
  expect(form.result).toEqual({ ok: true });
  // Each edit replaces the input object, and a result is shown only while its object is the
  // current one.
  form.edit({ uri: 'postgres://other' });
  expect(form.result).toBeNull();

  let answer = (_: unknown) => {};
  // The promise stays open until `answer` is called, which leaves time to edit while the test
  // runs.
  host.test.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const testing = form.test();
  expect([form.isTesting, form.canTest]).toEqual([true, false]);
  form.edit({ uri: URI });
  answer({ ok: true });
  await testing;
  // The late answer is about the earlier input, so it is dropped and not reported to `onTested`
  // either; the one call is from the first test. The form is still free for another test.
  expect(form.result).toBeNull();
  expect(form.canTest).toBe(true);
  expect(onTested).toHaveBeenCalledOnce();
});

// `secret` fails before the host is asked, `probe` is an answer that says no, and `exception` is a
// call that threw. A refused connection is put into plain words, while an unfamiliar error is
// passed on.
it.each([
  ['secret', 'mysql://db', null, /look like a PostgreSQL URI/],
  ['probe', URI, { ok: false, error: 'the moon is in the way' }, /^the moon/],
  ['probe', URI, { ok: false, error: 'connect ECONNREFUSED 10.0.0.7:5432' }, /no database answers on port/],
  ['exception', URI, new Error('the host is gone'), /^the host is gone/]
])('reports a test that failed at the stage "%s" of %s', async (stage, uri, answer, words) => {
  host.test.mockImplementation(async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const form = filledForm();
  form.edit({ uri });
  await form.test();
  expect(form.result?.error).toMatch(words);
  expect(onTested.mock.calls).toEqual([
    [{ type: 'postgres', isConnector: false, stage, result: form.result }]
  ]);
});

it('begins anew with another type, and keeps the name', () => {
  const form = filledForm();
  form.edit({ runtimeChoice: 'connector', workerId: 'awake' });
  // The same type again changes nothing, so the chosen worker stays.
  form.chooseType('postgres');
  expect(form.input.workerId).toBe('awake');
  form.chooseType('db2_luw');
  expect(form.input).toMatchObject({ uri: '', runtimeChoice: 'local', workerId: null });
  // This type runs only on a worker: `isConnector` is true although the choice is back at `local`,
  // and no choice is offered.
  expect([form.name, form.isConnector, form.offersRuntimes]).toEqual([' Sales ', true, false]);
});

it('lets a worker test and run it, which gets the secret only encrypted', async () => {
  client.mutation.mockResolvedValue('job');
  client.onUpdate.mockImplementation((_query, _args, listener) => {
    // Deferred, so that the subscription has returned its unsubscribe function before the listener
    // is called.
    queueMicrotask(() => listener({ status: 'completed' }));
    return () => {};
  });
  const form = filledForm();
  form.edit({ runtimeChoice: 'connector' });
  expect([form.canTest, form.canSave, form.blockedReason]).toEqual([
    false,
    false,
    'Select a connector worker to test this connection.'
  ]);
  // A worker that is offline blocks only the test; for saving it is enough that one is chosen.
  form.edit({ workerId: 'asleep' });
  expect([form.canTest, form.canSave]).toEqual([false, true]);
  expect(form.blockedReason).toContain('"Cellar" is offline');

  form.edit({ workerId: 'awake' });
  await form.test();
  expect(form.result).toEqual({ ok: true });
  expect(host.test).not.toHaveBeenCalled();
  // The job carries the encrypted secret, and the local host isn't asked to test.
  expect(client.mutation).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    targetWorkerId: 'awake',
    input: JSON.stringify({ type: 'postgres', encryptedUri: `key(${URI})` })
  });
  await form.save();
  expect(create.mock.lastCall?.[0]).toMatchObject({ runtime: 'connector', connectorWorkerId: 'awake' });
});

// The missing driver blocks only the test on this computer. Once an online worker is chosen, the
// local driver no longer counts.
it("saves what this computer can't test", () => {
  const form = newForm();
  form.name = 'Ledger';
  form.chooseType('as400');
  form.edit({ uri: 'SYSTEM=ledger' });
  expect([form.blockedReason, form.canTest, form.canSave]).toEqual(['no driver', false, true]);
  form.edit({ runtimeChoice: 'connector', workerId: 'awake' });
  expect([form.blockedReason, form.canTest]).toEqual([null, true]);
});
