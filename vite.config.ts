import { sveltekit } from '@sveltejs/kit/vite';
import tailwindcss from '@tailwindcss/vite';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { PAGE_POLICY } from './host/base/pagePolicy.ts';
import { findBrowser } from './host/desktop/browser/findBrowser.ts';
import { renderOnServer } from './packages/inkflow/testing/renderOnServer.ts';
import { lightIcons } from './scripts/lightIcons.ts';
import { noteScreens } from './scripts/packaging/licences.ts';

// `*.svelte.test.ts` runs in a real browser window, everything else in Node.
const WINDOW_TESTS = '**/*.svelte.test.ts';

// A loaded machine must not fail a test: what is awaited may take its time.
const PATIENCE = {
  testTimeout: 180_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: 60_000 } },
  setupFiles: ['tests/support/patience.ts']
};

/** The pages of development hold to the built ones' policy. The runner of window tests needs frames. */
const pagePolicy: Plugin = {
  name: 'page-policy',
  configureServer({ middlewares }) {
    if (process.env.VITEST) return;
    middlewares.use((_request, response, next) => {
      for (const [name, value] of Object.entries(PAGE_POLICY)) response.setHeader(name, value);
      next();
    });
  }
};

/**
 * The first page's scripts in few files: asked for one by one, a hundred hold up its first click. What the framework
 * starts with stays by itself, since it comes while the page is painted.
 */
const fewScripts: Plugin = {
  name: 'few-scripts',
  config: (_config, { isSsrBuild }) =>
    isSsrBuild
      ? undefined
      : {
          build: {
            rolldownOptions: {
              output: {
                codeSplitting: {
                  // Each takes along what it imports.
                  groups: [
                    {
                      name: 'start',
                      test: /\/(runtime\/client\/entry|client-optimized\/app)\.js$/,
                      priority: 1
                    },
                    { name: 'frame', test: /\/src\/routes\/\+(layout|page)\.svelte$/ }
                  ]
                }
              }
            }
          }
        }
};

export default defineConfig({
  plugins: [fewScripts, pagePolicy, lightIcons, tailwindcss(), sveltekit(), noteScreens()],
  server: {
    port: 5174,
    strictPort: true,
    host: '127.0.0.1',
    // Any user of this computer may ask it for files. All but the last two are the server's own.
    fs: { allow: ['.'], deny: ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '*.key', '**/.data/**'] }
  },
  // What colours code fetches the grammar of each language by itself.
  worker: { format: 'es', plugins: () => [noteScreens()] },
  // Read file by file, the hundreds of these hold up the first page of every start from the sources.
  ssr: { optimizeDeps: { include: ['bits-ui', 'convex-svelte', 'mode-watcher', 'runed'] } },
  test: {
    silent: 'passed-only',
    // A test that leans on another is a fault. Each run tells a seed, and `--sequence.seed` repeats its order.
    sequence: { shuffle: true },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          include: ['{src,shell,host,shared,packages,messages,services,scripts}/**/*.test.ts'],
          exclude: [WINDOW_TESTS, '**/node_modules/**'],
          ...PATIENCE
        }
      },
      {
        test: {
          name: 'app',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          // Each starts the whole application in a window of its own.
          fileParallelism: false,
          ...PATIENCE,
          setupFiles: [...PATIENCE.setupFiles, 'tests/support/tellFailure.ts']
        }
      },
      {
        extends: true,
        server: { strictPort: false, port: 0 },
        // Whatever a test imports is known before the first one runs: a library found later reloads the page.
        optimizeDeps: {
          entries: [
            '{src,shell,packages}/**/*.svelte',
            'src/**/*Thread.ts',
            `{src,shell,packages}/${WINDOW_TESTS}`
          ]
        },
        test: {
          name: 'window',
          include: [`{src,shell,packages}/${WINDOW_TESTS}`],
          exclude: ['**/node_modules/**'],
          ...PATIENCE,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            commands: { renderOnServer },
            provider: playwright({
              launchOptions: { executablePath: findBrowser() ?? undefined },
              // Larger than a test's own window: one that scrolls would move those that come after it.
              contextOptions: { viewport: { width: 1280, height: 900 } }
            }),
            instances: [{ browser: 'chromium', viewport: { width: 1280, height: 820 } }]
          }
        }
      }
    ]
  }
});
