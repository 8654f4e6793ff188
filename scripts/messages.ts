/** Compiles `messages/*.json` into one module of typed message functions. */
import { compile } from '@inlang/paraglide-js';

await compile({
  project: './messages/project.inlang',
  outdir: './messages/compiled',
  strategy: ['cookie', 'localStorage', 'baseLocale'],
  cookieName: 'halcyr_locale',
  localStorageKey: 'halcyr_locale',
  messageModuleSize: 1000,
  isDevelopment: 'false',
  emitReadme: false
});
