import { fileURLToPath } from 'node:url';
import type { PageOptions } from './page/start.ts';

/** Filled in by the build of the host, which has neither the sources nor a bundler beside it. */
declare const WINDOW_SCRIPT: string | undefined;

/** JavaScript text of `start` in `page/start.ts`. */
export async function loadWindowScript(): Promise<string> {
  return typeof WINDOW_SCRIPT === 'string' ? WINDOW_SCRIPT : bundleWindowScript();
}

export async function bundleWindowScript(): Promise<string> {
  const { build } = await import('esbuild');
  const { outputFiles } = await build({
    entryPoints: [fileURLToPath(new URL('./page/start.ts', import.meta.url))],
    bundle: true,
    write: false,
    minify: true,
    format: 'iife',
    globalName: 'page',
    target: 'chrome110',
    // `tsconfig.json` extends a file that only the first start of the screens makes, after this.
    tsconfigRaw: {}
  });
  return `((options, createBridge) => { ${outputFiles[0].text} page.start(options, createBridge); })`;
}

/** The script that the browser runs at the start of every document. */
export function documentScript(windowScript: string, options: PageOptions, bridgeScript: string): string {
  return `${windowScript}(${JSON.stringify(options)}, ${bridgeScript});`;
}

/** Puts kept local-storage entries back, in place of what an earlier run left at the same port. */
export function restoreScript(
  origin: string,
  entries: [string, string][],
  sessionEntries: [string, string][] = []
): string {
  return `if (window === top && location.origin === ${JSON.stringify(origin)}) {
    localStorage.clear();
    for (const entry of ${JSON.stringify(entries)}) localStorage.setItem(...entry);
    for (const entry of ${JSON.stringify(sessionEntries)}) sessionStorage.setItem(...entry);
  }`;
}
