const NAMES: Record<string, string> = {
  svelte: 'Svelte',
  'ts typescript': 'TypeScript',
  'js javascript': 'JavaScript',
  'bash shell': 'Terminal',
  html: 'HTML',
  css: 'CSS',
  json: 'JSON',
  text: 'Text',
  python: 'Python',
  sql: 'SQL',
  markdown: 'Markdown',
  yaml: 'YAML',
  toml: 'TOML',
  xml: 'XML',
  java: 'Java',
  go: 'Go',
  rust: 'Rust',
  c: 'C',
  cpp: 'C++',
  ruby: 'Ruby',
  php: 'PHP',
  swift: 'Swift',
  kotlin: 'Kotlin',
  dockerfile: 'Dockerfile',
  graphql: 'GraphQL'
};

/** Languages of code as readers know them, by the id that stands behind the fence. */
export const LANG_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries(NAMES).flatMap(([ids, name]) => ids.split(' ').map((id): [string, string] => [id, name]))
);
