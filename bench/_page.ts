import { svelte } from '@sveltejs/vite-plugin-svelte';
import tailwindcss from '@tailwindcss/vite';
import { resolve } from 'node:path';
import { chromium, type Page } from 'playwright';
import { build, type Rolldown } from 'vite';
import { ensureBrowser } from '../scripts/browser.ts';

const ROOT = resolve(import.meta.dirname, '..');
const ORIGIN = 'http://bench.localhost';

/** Modules that the framework makes when it builds the application. */
const PROVIDED: Record<string, string> = {
  '$env/static/public': 'export {}',
  '$app/environment': 'export const dev = false; export const browser = true'
};

/** Builds one module as the application is built and opens it in a window of its own. */
export async function openPage(entry: string): Promise<{ page: Page; close: () => Promise<void> }> {
  const result = (await build({
    configFile: false,
    root: ROOT,
    logLevel: 'error',
    plugins: [
      tailwindcss(),
      svelte({ compilerOptions: { runes: true } }),
      {
        name: 'provided',
        resolveId: (id) => (id in PROVIDED ? `\0${id}` : undefined),
        load: (id) => PROVIDED[id.slice(1)]
      }
    ],
    resolve: {
      alias: {
        $lib: resolve(ROOT, 'src/lib'),
        $messages: resolve(ROOT, 'messages'),
        $bridge: resolve(ROOT, 'host/bridge')
      }
    },
    build: { write: false, rolldownOptions: { input: resolve(ROOT, entry), preserveEntrySignatures: false } }
  })) as Rolldown.RolldownOutput;
  const files = new Map(result.output.map((file) => [`/${file.fileName}`, file]));
  const head = [...files.entries()].map(([path, file]) => {
    if (path.endsWith('.css')) return `<link rel="stylesheet" href="${path}">`;
    return file.type === 'chunk' && file.isEntry ? `<script type="module" src="${path}"></script>` : '';
  });

  const browser = await chromium.launch({ executablePath: ensureBrowser() });
  const page = await browser.newPage({ viewport: { width: 1280, height: 820 } });
  await page.route(`${ORIGIN}/**`, (route) => {
    const { pathname } = new URL(route.request().url());
    const file = files.get(pathname);
    if (pathname === '/')
      return route.fulfill({ contentType: 'text/html', body: `<!doctype html>${head.join('')}` });
    if (!file) return route.fulfill({ status: 404 });
    const contentType = pathname.endsWith('.js')
      ? 'text/javascript'
      : pathname.endsWith('.css')
        ? 'text/css'
        : '';
    const body = Buffer.from(file.type === 'chunk' ? file.code : file.source);
    return route.fulfill({ contentType: contentType || 'application/octet-stream', body });
  });
  await page.goto(`${ORIGIN}/`);
  return { page, close: () => browser.close() };
}
