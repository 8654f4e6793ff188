import { fileURLToPath } from 'node:url';

/** Filled in by the build of the host, which has neither the sources nor a bundler beside it. */
declare const BRIDGE_SCRIPT: string | undefined;

/** JavaScript text of a function that takes a `BridgeTransport` and returns the page's `hostBridge`. */
export async function loadBridgeScript(): Promise<string> {
  return typeof BRIDGE_SCRIPT === 'string' ? BRIDGE_SCRIPT : bundleBridgeScript();
}

export async function bundleBridgeScript(): Promise<string> {
  const { build } = await import('esbuild');
  const { outputFiles } = await build({
    stdin: {
      contents: `export { createHostBridge } from './hostBridge.ts';`,
      resolveDir: fileURLToPath(new URL('.', import.meta.url))
    },
    bundle: true,
    write: false,
    minify: true,
    format: 'iife',
    globalName: 'page',
    target: 'chrome110',
    // `tsconfig.json` extends a file that only the first start of the screens makes, after this.
    tsconfigRaw: {}
  });
  return `(transport => { ${outputFiles[0].text} return page.createHostBridge(transport); })`;
}
