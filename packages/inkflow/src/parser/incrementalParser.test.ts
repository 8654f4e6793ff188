import { expect, test, vi } from 'vitest';
import { IncrementalParser } from './incrementalParser';
import { lexAndClean } from './lexAndClean';
import { tailWindowSafeExtension } from './tailWindowSafe';
import type { ParseOptions } from './options';

const OPTIONS: ParseOptions = { gfm: true };

/** A parser that has been given each text in turn, and its last result. */
function stream(texts: readonly string[], options = OPTIONS) {
  const parser = new IncrementalParser(options);
  const results = texts.map((text) => parser.update(text));
  return { parser, results, last: results[results.length - 1] };
}

test.each([
  ['a following line may continue the paragraph', '# a\n\nb\n\nc\nd', 4],
  ['the blanks of the last line may become an indentation', '# a\nb\n# c\n ', 1],
  ['a list goes on after a blank line', '# a\n- b\n\n', 1],
  ['digits may become the next item of the list', '# a\n- b\n\n2', 1],
  ['a no-break space may begin a paragraph of the list', '# a\n- b\n\n  \u00a0', 1],
  ['a definition may yet get its title', '# a\n[b]: /b\n"c', 1],
  ['so may one below a line that is read as text', '# a\n[b]: OK\n[c]: /c (d\n\ne', 1],
  ['definitions in a row end one another', '# a\n[b]: /b\n[c]: /c\n[d]: /d', 3],
  ['the first block is always lexed again', 'a', 0],
  ['an open tag', '# a\n\n<div>\n\nb\n\nc', 0],
  ['raw text goes on into the next block', '# a\n\nb <code>\n\nc\n\nd', 0],
  ['a label that no bracket has closed', '# a\n\n[b\n\nc\n\nd', 2],
  ['line ends of two characters', '# a\r\n\r\nb\r\n\r\nc', 0]
])('the cut lies before everything that later text can change: %s', (_reason, source, prefixCount) => {
  const { parser, last } = stream([source]);
  const boundary = parser.getTailWindowBoundary();
  expect(boundary.prefixCount).toBe(prefixCount);
  const prefix = last.tokens.slice(0, prefixCount).map(({ raw }) => raw);
  expect(source.slice(0, boundary.reparseOffset)).toBe(prefix.join(''));
});

test('a growing text keeps its roots, a replaced one does not', () => {
  const { results, parser } = stream(['# a\n\nb\n\nc', '# a\n\nb\n\ncd', '# a\n\nb\n\ncd']);
  expect(results[0]).toMatchObject({ reuseMode: 'none', divergeAt: 0, usedTailWindow: false });
  expect(results[1]).toMatchObject({
    reuseMode: 'prefix',
    usedTailWindow: true,
    reusedPrefixCount: 4,
    divergeAt: 4,
    divergeOffset: 8
  });
  expect(results[2]).toMatchObject({ reuseMode: 'prefix', divergeAt: 5, divergeOffset: 10 });
  results[1].tokens.slice(0, 4).forEach((root, index) => expect(root).toBe(results[0].tokens[index]));
  expect(parser.update('# a\n\nx')).toMatchObject({ reuseMode: 'none', divergeAt: 2, usedTailWindow: false });
});

test('a definition that comes late changes only the roots that cite it', () => {
  const text = '# a\n\nSee [the\ndocs].\n\nb\n\n> [The Docs]: /docs\n\nend';
  const { results, last } = stream([text.slice(0, text.indexOf('>')), text]);
  expect(last).toMatchObject({ reuseMode: 'tree', usedTailWindow: true, divergeAt: 0 });
  expect(last.divergeOffset).toBeUndefined();
  expect(last.tokens).toEqual(lexAndClean(text, OPTIONS, false));
  const isKept = results[0].tokens.map((root, index) => root === last.tokens[index]);
  expect(isKept.slice(0, 4)).toEqual([true, true, false, true]);
});

test('a hook, a tokenizer or an extension that may look back makes every update lex the whole text', () => {
  const unmarked = { block: [() => undefined], startBlock: [] } as unknown as ParseOptions['extensions'];
  for (const options of [{ walkTokens: vi.fn() }, { extensions: unmarked }]) {
    const { last } = stream(['# a\n\nb\n\nc', '# a\n\nb\n\ncd'], { ...OPTIONS, ...options });
    expect(last).toMatchObject({ usedTailWindow: false, reuseMode: 'prefix', divergeAt: 4 });
  }
  const { extensions } = tailWindowSafeExtension({ extensions: [{ tokenizer: () => undefined }] });
  const marked = {
    block: extensions.map(({ tokenizer }) => tokenizer)
  } as unknown as ParseOptions['extensions'];
  expect(
    stream(['# a\n\nb\n\nc', '# a\n\nb\n\ncd'], { ...OPTIONS, extensions: marked }).last.usedTailWindow
  ).toBe(true);
});

test('an update that fails leaves the parser as it was', () => {
  const walkTokens = vi.fn();
  const parser = new IncrementalParser({ ...OPTIONS, walkTokens });
  parser.update('a\n\nb');
  walkTokens.mockImplementationOnce(() => {
    throw new Error('hook');
  });
  expect(() => parser.update('x')).toThrow('hook');
  expect(parser.update('a\n\nbc')).toMatchObject({ reuseMode: 'prefix', divergeAt: 2 });
});
