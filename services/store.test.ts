import {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createStore, type Store } from './store.ts';

const preferences = { userId: 'u1' };

it('keeps its documents over a restart', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'store.json');
  const first = createStore({ file });
  const { _id } = first.insert('userPreferences', { ...preferences, theme: 'dark', language: 'ar' });
  first.patch('userPreferences', _id, { theme: undefined });
  const before = first.list('userPreferences');
  first.close();
  expect(createStore({ file }).list('userPreferences')).toEqual(before);
  expect(before[0]).not.toHaveProperty('theme');
});

it('loses only the change that was being written when the process ended', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'store.json');
  const add = (userId: string) => {
    const store = createStore({ file });
    store.insert('userPreferences', { userId });
    store.close();
  };
  add('before');
  appendFileSync(`${file}.changes`, '\n[["userPreferences","half","{"_id');
  add('after');
  expect(
    createStore({ file })
      .list('userPreferences')
      .map(({ userId }) => userId)
  ).toEqual(['before', 'after']);
});

it('has nothing on the disk of what was deleted, from the next run on', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const run = (work: (store: Store) => void) => {
    const store = createStore({ file: join(folder, 'store.json') });
    work(store);
    store.close();
  };
  run((store) => store.insert('userPreferences', { userId: 'secret' }));
  run((store) => store.delete('userPreferences', store.list('userPreferences')[0]._id));
  run((store) => store.insert('userPreferences', preferences));
  for (const name of readdirSync(folder))
    expect(readFileSync(join(folder, name), 'utf8')).not.toContain('secret');
});

it('goes on while the disk takes nothing, and saves it all as soon as it does', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'store.json');
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => complaint.mockRestore());
  const store = createStore({ file });
  mkdirSync(`${file}.changes`);
  store.insert('userPreferences', preferences);
  store.close();
  expect(complaint).toHaveBeenCalledOnce();
  rmSync(`${file}.changes`, { recursive: true });
  store.close();

  // Now for single changes, but not for everything anew.
  const next = createStore({ file });
  symlinkSync(join(folder, 'missing', 'file'), `${file}.new`);
  next.insert('userPreferences', preferences);
  next.close();
  expect(complaint).toHaveBeenCalledOnce();
  expect(createStore({ file }).list('userPreferences')).toHaveLength(2);
});

it('tells once of a change of several writes, and undoes all of them when it fails', () => {
  const store = createStore();
  const told: string[][] = [];
  store.onChange((types) => told.push([...types].sort()));
  const { _id } = store.insert('userPreferences', preferences);
  const failing = () =>
    store.transact(() => {
      store.patch('userPreferences', _id, { theme: 'dark' });
      store.insert('sessions', { userId: 'u1' });
      store.delete('userPreferences', _id);
      throw new Error('refused');
    });
  expect(failing).toThrow('refused');
  expect(store.list('userPreferences')).toEqual([expect.not.objectContaining({ theme: 'dark' })]);
  expect(store.list('sessions')).toEqual([]);

  store.transact(() => {
    store.insert('sessions', { userId: 'u1' });
    store.delete('userPreferences', _id);
  });
  expect(told).toEqual([['userPreferences'], ['sessions', 'userPreferences']]);
});
