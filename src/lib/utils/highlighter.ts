import type { HighlighterCore, LanguageRegistration } from 'shiki/core';

type Grammar = () => Promise<{ default: LanguageRegistration[] }>;

const bash: Grammar = () => import('shiki/langs/shellscript.mjs');
const javascript: Grammar = () => import('shiki/langs/javascript.mjs');
const typescript: Grammar = () => import('shiki/langs/typescript.mjs');
const python: Grammar = () => import('shiki/langs/python.mjs');

/** Each grammar is fetched when code in its language first shows. */
const GRAMMARS: ReadonlyMap<string, Grammar> = new Map<string, Grammar>([
  ['javascript', javascript],
  ['js', javascript],
  ['typescript', typescript],
  ['ts', typescript],
  ['python', python],
  ['py', python],
  ['bash', bash],
  ['shell', bash],
  ['sh', bash],
  ['json', () => import('shiki/langs/json.mjs')],
  ['html', () => import('shiki/langs/html.mjs')],
  ['css', () => import('shiki/langs/css.mjs')],
  ['sql', () => import('shiki/langs/sql.mjs')],
  ['markdown', () => import('shiki/langs/markdown.mjs')],
  ['yaml', () => import('shiki/langs/yaml.mjs')],
  ['toml', () => import('shiki/langs/toml.mjs')],
  ['xml', () => import('shiki/langs/xml.mjs')],
  ['java', () => import('shiki/langs/java.mjs')],
  ['go', () => import('shiki/langs/go.mjs')],
  ['rust', () => import('shiki/langs/rust.mjs')],
  ['c', () => import('shiki/langs/c.mjs')],
  ['cpp', () => import('shiki/langs/cpp.mjs')],
  ['ruby', () => import('shiki/langs/ruby.mjs')],
  ['php', () => import('shiki/langs/php.mjs')],
  ['swift', () => import('shiki/langs/swift.mjs')],
  ['kotlin', () => import('shiki/langs/kotlin.mjs')],
  ['dockerfile', () => import('shiki/langs/docker.mjs')],
  ['graphql', () => import('shiki/langs/graphql.mjs')],
  ['svelte', () => import('shiki/langs/svelte.mjs')]
]);

/** The themes' own colours are too faint to read on our surfaces. */
const READABLE = {
  'github-dark': { '#6a737d': '#959da5' },
  'github-light': { '#6a737d': '#5f6770', '#e36209': '#b84a00', '#d73a49': '#c72f3e', '#22863a': '#1f7a35' }
};

/** The grammars' rules take a hundred times as long for a line ten times as long, up to minutes. */
const LONGEST_LINE = 1000;
/**
 * Milliseconds for one line, after which the rest of it stays plain. The first one in a language takes the longest, as
 * its rules are made ready there.
 */
const LINE_LIMIT = 1000;

let highlighter: Promise<HighlighterCore> | null = null;

async function createHighlighter(): Promise<HighlighterCore> {
  const [{ createHighlighterCore }, { createOnigurumaEngine }] = await Promise.all([
    import('shiki/core'),
    import('shiki/engine/oniguruma')
  ]);
  return createHighlighterCore({
    themes: [import('shiki/themes/github-dark.mjs'), import('shiki/themes/github-light.mjs')],
    langs: [],
    engine: createOnigurumaEngine(import('shiki/wasm'))
  });
}

function getHighlighter(): Promise<HighlighterCore> {
  highlighter ??= createHighlighter().catch((error) => {
    highlighter = null;
    throw error;
  });
  return highlighter;
}

/** The code as safe markup, coloured; in a language that isn't known, as plain text. */
export async function highlightCode(code: string, language: string, dark: boolean): Promise<string> {
  const shiki = await getHighlighter();
  const grammar = GRAMMARS.get(language);
  if (grammar) await shiki.loadLanguage(grammar());
  const theme = dark ? 'github-dark' : 'github-light';
  return shiki.codeToHtml(code, {
    lang: grammar ? language : 'text',
    theme,
    colorReplacements: READABLE[theme],
    tokenizeMaxLineLength: LONGEST_LINE,
    tokenizeTimeLimit: LINE_LIMIT,
    tabindex: false
  });
}
