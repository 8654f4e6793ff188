/** Compiles `messages/*.json` into one module of typed message functions. */
import { compile } from '@inlang/paraglide-js';

// Which locale holds is decided by messages/locale.ts; the compiler's own rules for it stay unused.
await compile({
  project: './messages/project.inlang',
  outdir: './messages/compiled',
  strategy: ['baseLocale'],
  messageModuleSize: 1000,
  isDevelopment: 'false',
  emitReadme: false
});
