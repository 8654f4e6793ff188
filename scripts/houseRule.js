import { dirname, relative, resolve } from 'node:path';

const ROOT = resolve(import.meta.dirname, '..');
const ALIASES = [
  ['$lib', 'src/lib'],
  ['$messages', 'messages'],
  ['$shell', 'shell'],
  ['$bridge', 'host/bridge'],
  ['@halcyr/shared', 'shared'],
  ['@halcyr', 'packages']
];

const HOST = ['host/base', 'host/bridge', 'packages', 'shared'];

/** What each room may import besides itself; the first matching folder counts. */
const ROOMS = [
  ['host/desktop', ['shared']],
  ['host/base', ['shared', 'packages']],
  ['host/bridge', ['shared']],
  ['host/account', [...HOST, 'host/desktop']],
  ['host/agent', [...HOST, 'host/account']],
  ['host/extracts', [...HOST, 'host/account', 'host/desktop']],
  ['host/tools', [...HOST, 'host/account', 'host/extracts']],
  ['host/mcp', [...HOST, 'host/agent', 'host/desktop', 'host/extracts', 'host/tools']],
  ['host/updates', [...HOST, 'host/desktop']],
  ['host/view', [...HOST, 'host/desktop']],
  ['host', ['host', 'packages', 'shared']],
  ['src/routes', ['src', 'shell', 'packages', 'shared', 'messages', 'host/bridge']],
  ['src', ['src', 'packages', 'shared', 'messages', 'host/bridge']],
  ['shell', ['src/lib', 'packages', 'shared', 'messages', 'host/bridge']],
  ['shared', []],
  ['packages/adapters/test', ['packages', 'services/database']],
  ['packages/adapters', ['packages', 'shared']],
  ['packages/result-visuals', ['packages', 'shared']],
  ['packages', ['packages']],
  ['messages', ['shared']],
  ['services', ['shared']],
  ['tests', ['']],
  ['bench', ['']],
  ['scripts', ['']]
];

/** The shelves of `src/lib`, lowest first: each may import itself and what stands before it. */
const SHELVES = [
  'types',
  'schemas',
  'assets',
  'utils',
  'format',
  'helpers',
  'contexts',
  '',
  'analytics',
  'auth',
  'data',
  'connections',
  'stores',
  'chat',
  'user',
  'server',
  'components/ui',
  'components/controls',
  'components/armed-action',
  'components/editable-text',
  'components/notice',
  'components/markdown',
  // A part of every table's frame, though it lives among the chat's components.
  'components/chat/TableScrollProgress.svelte',
  'components/table',
  'components/providers',
  'components/auth',
  'components/updates',
  'components/composer',
  'extracts',
  'components/chat',
  'components/share',
  'sharing',
  'components/connections',
  'components/environments',
  'environments',
  'components/home'
];

const inside = (path, folder) => folder === '' || path === folder || path.startsWith(`${folder}/`);

function targetOf(specifier, file) {
  if (specifier.startsWith('.'))
    return relative(ROOT, resolve(dirname(file), specifier)).replaceAll('\\', '/');
  const alias = ALIASES.find(([name]) => specifier === name || specifier.startsWith(`${name}/`));
  return alias ? `${alias[1]}${specifier.slice(alias[0].length)}` : null;
}

/** The place of a file of `src/lib` among the shelves; -1 for any other file. */
function shelfOf(path) {
  if (!path.startsWith('src/lib/')) return -1;
  const rest = path.slice('src/lib/'.length);
  const shelf = SHELVES.findIndex((name) => name !== '' && inside(rest, name));
  return shelf >= 0 ? shelf : SHELVES.indexOf('');
}

/** Keeps the imports between the rooms of the house pointing one way. */
const arrows = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const file = relative(ROOT, context.filename).replaceAll('\\', '/');
    const room = ROOMS.find(([folder]) => inside(file, folder));
    if (!room || /\.test\.ts$|\/testing\/|-fixture\.svelte$/.test(file)) return {};
    const shelf = shelfOf(file);
    const check = (node) => {
      if (typeof node.source?.value !== 'string') return;
      const target = targetOf(node.source.value, context.filename);
      if (target === null) return;
      if (![room[0], ...room[1]].some((folder) => inside(target, folder)))
        context.report({
          node,
          message: `${room[0]} may not import ${target}, only ${room[1].join(', ') || 'itself'}; see ROOMS in scripts/houseRule.js.`
        });
      else if (shelf >= 0 && shelfOf(target) > shelf)
        context.report({
          node,
          message: `${target} stands above this file's folder; see SHELVES in scripts/houseRule.js.`
        });
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check
    };
  }
};

export default { rules: { arrows } };
