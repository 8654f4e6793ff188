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
  ['host/desktop', ['host/desktop']],
  ['host/base', ['shared', 'packages']],
  ['host/bridge', ['shared']],
  ['host/account', [...HOST, 'host/desktop']],
  ['host/agent', [...HOST, 'host/account']],
  ['host/extracts', [...HOST, 'host/account', 'host/desktop']],
  ['host/tools', [...HOST, 'host/account', 'host/extracts']],
  ['host/mcp', [...HOST, 'host/account']],
  ['host/view', HOST],
  ['host', ['host', 'packages', 'shared']],
  ['src/routes', ['src', 'shell', 'packages', 'shared', 'messages', 'host/bridge']],
  ['src', ['src', 'packages', 'shared', 'messages', 'host/bridge']],
  ['shell', ['src/lib', 'packages', 'shared', 'messages', 'host/bridge']],
  ['shared', []],
  ['packages/adapters/test', ['packages', 'services/database']],
  ['packages/adapters', ['packages', 'shared']],
  ['packages', ['packages']],
  ['messages', []],
  ['services', ['shared']],
  ['tests', ['']],
  ['bench', ['']],
  ['scripts', ['']]
];

const inside = (path, folder) => folder === '' || path === folder || path.startsWith(`${folder}/`);

function targetOf(specifier, file) {
  if (specifier.startsWith('.'))
    return relative(ROOT, resolve(dirname(file), specifier)).replaceAll('\\', '/');
  const alias = ALIASES.find(([name]) => specifier === name || specifier.startsWith(`${name}/`));
  return alias ? `${alias[1]}${specifier.slice(alias[0].length)}` : null;
}

/** Keeps the imports between the rooms of the house pointing one way. */
const arrows = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const file = relative(ROOT, context.filename).replaceAll('\\', '/');
    const room = ROOMS.find(([folder]) => inside(file, folder));
    if (!room || /\.test\.ts$/.test(file)) return {};
    const check = (node) => {
      if (typeof node.source?.value !== 'string') return;
      const target = targetOf(node.source.value, context.filename);
      if (target === null || [room[0], ...room[1]].some((folder) => inside(target, folder))) return;
      context.report({ node, message: `${room[0]} may not import ${target}; see ARCHITECTURE.md.` });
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
