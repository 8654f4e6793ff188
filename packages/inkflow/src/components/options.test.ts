import type { MarkedExtension } from 'marked';
import { expect, test } from 'vitest';
import { buildParserOptions, defaultOptions } from './options';

const extension = (): MarkedExtension => ({
  extensions: [
    { name: 'note', level: 'inline', start: (src) => src.indexOf('!!'), tokenizer: () => undefined }
  ]
});

test('extensions are told apart by identity, which their text cannot do', () => {
  const first = extension();
  const signature = (list: MarkedExtension[]) =>
    JSON.stringify(buildParserOptions({}, list)._inkflowExtensionCacheSignature);
  expect(signature([first])).toBe(signature([first]));
  expect(signature([first])).not.toBe(signature([extension()]));
  expect(buildParserOptions({}, [])).toEqual(defaultOptions);
});

test("the caller's options win over the extensions', and these over the defaults", () => {
  const walkTokens = () => {};
  const options = buildParserOptions({ breaks: true }, [
    { ...extension(), gfm: false, breaks: false, walkTokens }
  ]);
  expect(options).toMatchObject({ breaks: true, gfm: false, headerIds: true });
  expect(options.extensions?.inline).toHaveLength(1);
  expect(options.walkTokens).toBeTypeOf('function');
  expect(buildParserOptions({ walkTokens: null }, [{ walkTokens }]).walkTokens).toBeNull();
});
