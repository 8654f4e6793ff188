import { expect, test } from 'vitest';
import { getFootnoteReferenceId, prepareFootnoteRenderMetadata } from './footnotes';
import type { Token } from './token';

const reference = (id: string): Token => ({ type: 'footnoteRef', raw: '', id });
const section = (...footnotes: unknown[]): Token => ({ type: 'footnoteSection', raw: '', footnotes });

test('the anchors of different labels never meet', () => {
  expect(getFootnoteReferenceId('a b~', 2)).toBe('fnref-a~0020b~007e:ref:2');
  expect(getFootnoteReferenceId('😀')).toBe('fnref-~d83d~de00');
});

test('a definition links back to every reference, those after it and those in tables among them', () => {
  const references = [reference('1'), reference('1'), reference('1')];
  const hidden = reference('1');
  const first = section({ id: '1' }, { id: '1', text: 'one' }, { id: '2', text: 'two' });
  const second = section({ id: '1', text: 'again' }, { id: '3', text: 'three' });
  const { referenceProps, sectionProps } = prepareFootnoteRenderMetadata([
    { type: 'paragraph', raw: '', tokens: [references[0], { type: 'image', raw: '', tokens: [hidden] }] },
    first,
    { type: 'table', raw: '', rows: [[{ text: '', tokens: [references[1]] }]] },
    second,
    references[2]
  ]);
  const backrefs = ['fnref-1', 'fnref-1:ref:2', 'fnref-1:ref:3'];
  expect(references.map((token) => referenceProps.get(token)?.referenceId)).toEqual(backrefs);
  expect(referenceProps.has(hidden)).toBe(false);
  expect(sectionProps.get(first)?.footnotes).toEqual([
    { id: '1', text: 'one', backrefs },
    { id: '2', text: 'two', backrefs: [] }
  ]);
  expect(sectionProps.get(second)?.footnotes).toEqual([{ id: '3', text: 'three', backrefs: [] }]);
});
