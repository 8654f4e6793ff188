/** Compiles `messages/*.json` into one module of typed message functions. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import { compile } from '@inlang/paraglide-js';
import { LANGUAGE_CODES } from '@halcyr/shared/languages';

const root = resolve(import.meta.dirname, '..');
const project = join(root, 'node_modules/.cache/texts.inlang');
/** The compiler reads its settings from a folder, and every path in them from the one around it. */
const fromProject = (path: string) => relative(join(project, '..'), join(root, path)).replaceAll('\\', '/');

mkdirSync(project, { recursive: true });
writeFileSync(
  join(project, 'settings.json'),
  JSON.stringify({
    baseLocale: 'en',
    locales: LANGUAGE_CODES,
    modules: [fromProject('node_modules/@inlang/plugin-message-format/dist/index.js')],
    'plugin.inlang.messageFormat': { pathPattern: fromProject('messages/{locale}.json') }
  })
);

// Which locale holds is decided by messages/locale.ts; the compiler's own rules for it stay unused.
await compile({
  project,
  outdir: join(root, 'messages/compiled'),
  strategy: ['baseLocale'],
  messageModuleSize: 1000,
  isDevelopment: 'false',
  emitReadme: false
});
