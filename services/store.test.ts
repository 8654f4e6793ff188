import { appendFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { createStore } from './store.ts';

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
