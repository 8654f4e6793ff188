import { expect, it } from 'vitest';
import {
  alignPersistedAnswers,
  buildAnswers,
  canSubmit,
  parseAnswers,
  parseQuestions,
  type AskUserQuestion
} from './askUser';

const option = (label: string) => ({ label, description: '' });
const question = (changes: object = {}): AskUserQuestion => ({
  question: 'Which?',
  header: 'Which',
  options: ['a', 'b', 'c', 'd'].map(option),
  multiSelect: false,
  ...changes
});
const input = (...questions: unknown[]) => JSON.stringify({ questions });

it('reads well-formed questions, without what it doesn’t know', () => {
  const extended = { ...question({ allowOther: false }), colour: 'red' };
  expect(parseQuestions(input(question(), extended))).toEqual([question(), question({ allowOther: false })]);
});

it.each([
  ['nothing', undefined],
  ['broken JSON', '{'],
  ['a bare list', JSON.stringify([question()])],
  ['no question', input()],
  ['five questions', input(...Array(5).fill(question()))],
  ['one option', input(question({ options: [option('a')] }))],
  ['five options', input(question({ options: ['a', 'b', 'c', 'd', 'e'].map(option) }))],
  ['a label twice', input(question({ options: [option('a'), option('a')] }))],
  ['an empty label', input(question({ options: [option(''), option('b')] }))],
  ['a missing description', input(question({ options: [{ label: 'a' }, option('b')] }))],
  ['a long header', input(question({ header: 'x'.repeat(13) }))],
  ['one bad among good', input(question(), question({ multiSelect: 'no' }))]
])('refuses questions as a whole: %s', (_, text) => expect(parseQuestions(text)).toBeNull());

it.each([
  [{ header: 'A', selected: ['x'], other: '' }, true],
  [{ header: 'A', selected: [], otherText: 'sent, not stored' }, false],
  [{ header: 'A', selected: Array(5).fill('x') }, false],
  [{ header: 'A', selected: [], other: 'x'.repeat(501) }, false]
])('reads stored answers: %j', (answer, isValid) =>
  expect(parseAnswers(JSON.stringify({ answers: [answer] }))).toEqual(isValid ? [answer] : null)
);

it.each([
  ['a choice', question(), ['a'], '', [{ selected: ['a'] }]],
  ['own words', question(), [], '  mine ', [{ selected: [], otherText: 'mine' }]],
  ['long words', question(), [], 'x'.repeat(600), [{ selected: [], otherText: 'x'.repeat(500) }]],
  [
    'all of many',
    question({ multiSelect: true }),
    ['d', 'a', 'b', 'c'],
    '',
    [{ selected: ['d', 'a', 'b', 'c'] }]
  ],
  ['nothing', question(), [], ' ', null],
  ['two of one', question(), ['a', 'b'], '', null],
  ['what isn’t offered', question(), ['z'], '', null],
  ['words where none are wanted', question({ allowOther: false }), [], 'mine', null]
])('submits %s', (_, asked, selected, otherText, expected) => {
  const drafts = [{ selected, otherText }];
  expect(canSubmit([asked], drafts)).toBe(expected !== null);
  if (expected) expect(buildAnswers([asked], drafts)).toEqual(expected);
});

it('puts stored answers into the questions’ order', () => {
  const asked = ['A', 'B', 'B'].map((header) => question({ header }));
  const answer = (header: string, ...selected: string[]) => ({ header, selected });
  const stored = [answer('B', '1'), answer('B', '2'), answer('A')];
  expect(alignPersistedAnswers(asked, stored)).toEqual([answer('A'), answer('B', '2'), answer('B', '1')]);
  expect(alignPersistedAnswers(asked, [answer('A'), answer('B'), answer('C')])).toBeNull();
  expect(alignPersistedAnswers(asked, stored.slice(1))).toBeNull();
});
