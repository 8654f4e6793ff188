import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import ar from './ar.json';
import en from './en.json';
import { m } from './index';

const INVISIBLE = /[\u00ad\u061c\u200b-\u200f\u2028-\u202e\u2060-\u2069\ufeff\t\r\n]/gu;
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort();

test('both languages say the same things, with nothing hidden in them', () => {
  const { $schema: _en, ...english } = en as Record<string, string>;
  const { $schema: _ar, ...arabic } = ar as Record<string, string>;
  const keys = Object.keys(english);

  expect(Object.keys(arabic)).toEqual(keys);
  expect(Object.keys(m).sort()).toEqual([...keys].sort());
  for (const key of keys) expect(placeholders(arabic[key]), key).toEqual(placeholders(english[key]));

  const texts = keys.flatMap((key) => [`${key} ${english[key]}`, `${key} ${arabic[key]}`]);
  expect(texts.filter((text) => INVISIBLE.test(text)).map((text) => text.split(' ')[0])).toEqual([
    'rules_get_model',
    'chat_report_pages'
  ]);
  // They keep a leading dot and a leading number on their side.
  expect(arabic.rules_get_model.match(INVISIBLE)).toEqual(['\u200e']);
  expect(arabic.chat_report_pages.match(INVISIBLE)).toEqual(['\u200f']);
  expect(keys.filter((key) => [english[key], arabic[key]].some((text) => text !== text.trim()))).toHaveLength(
    2
  );
});

test('every text is shown somewhere', () => {
  const sources = ['src', 'shell'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.(ts|svelte)$/.test(file))
      .map((file) => readFileSync(join(folder, file), 'utf8'))
  );
  const words = new Set(sources.join('\n').match(/\w+/g));
  expect(Object.keys(m).filter((key) => !words.has(key))).toEqual([]);
});

test('inputs are shown as they were typed', () => {
  expect(m.model_picker_empty_search({ query: '{query} $& <b>' })).toBe('No models match "{query} $& <b>".');
  expect(m.nav_unread({ count: 3 }, { locale: 'ar' })).toBe('3 غير مقروء');
});
