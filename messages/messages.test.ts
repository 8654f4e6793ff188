import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { LANGUAGE_CODES } from '@halcyr/shared/languages';
import { expect, test } from 'vitest';
import { m } from './index';

const INVISIBLE = /[\u00ad\u061c\u200b-\u200f\u2028-\u202e\u2060-\u2069\ufeff\t\r\n]/gu;
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort();

test('all languages say the same things, with nothing hidden in them', () => {
  const texts = LANGUAGE_CODES.map((code) => {
    const { $schema: _schema, ...own } = JSON.parse(readFileSync(`messages/${code}.json`, 'utf8'));
    return Object.entries<string>(own);
  });
  const english = texts[0];
  expect(Object.keys(m).sort()).toEqual(english.map(([key]) => key).sort());
  for (const own of texts)
    expect(own.map(([key, text]) => [key, ...placeholders(text)])).toEqual(
      english.map(([key, text]) => [key, ...placeholders(text)])
    );

  const all = texts.flat();
  const hidden = all.map(([key, text]) => [key, text.match(INVISIBLE)]).filter(([, marks]) => marks);
  // They keep a leading dot and a leading number on their side.
  expect(hidden).toEqual([
    ['rules_get_model', ['\u200e']],
    ['chat_report_pages', ['\u200f']]
  ]);
  expect(new Set(all.filter(([, text]) => text !== text.trim()).map(([key]) => key)).size).toBe(2);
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
