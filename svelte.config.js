import adapter from '@sveltejs/adapter-node';
import { vitePreprocess } from '@sveltejs/vite-plugin-svelte';

const ROOMS = [
  'src',
  'shell',
  'host',
  'shared',
  'packages',
  'messages',
  'services',
  'tests',
  'bench',
  'scripts'
];

/** @type {import('@sveltejs/kit').Config} */
export default {
  preprocess: vitePreprocess(),
  compilerOptions: { runes: true },
  // Nobody can mend what the framework has generated.
  onwarn: (warning, report) => {
    if (!warning.filename?.includes('.svelte-kit/generated')) report?.(warning);
  },
  vitePlugin: {
    dynamicCompileOptions: ({ filename }) =>
      filename.includes('node_modules') ? { runes: undefined } : undefined
  },
  kit: {
    // The window is on the same computer: packing would only take time.
    adapter: adapter({ out: 'dist/build', precompress: false }),
    // All of them: the first paint would wait for each.
    inlineStyleThreshold: Infinity,
    csp: {
      mode: 'nonce',
      directives: {
        'default-src': ['self', 'data:', 'blob:'],
        // Svelte's own mark on pictures that load before the page lives.
        'script-src': [
          'self',
          'wasm-unsafe-eval',
          'unsafe-hashes',
          'sha256-7dQwUgLau1NFCCGjfn9FsYptB6ZtWxJin6VohGIu20I='
        ],
        'style-src': ['self', 'unsafe-inline'],
        'connect-src': ['*', 'data:', 'blob:'],
        'img-src': ['self', 'data:', 'blob:'],
        'media-src': ['none'],
        'frame-src': ['none'],
        'object-src': ['none'],
        'base-uri': ['none'],
        'form-action': ['none']
      }
    },
    alias: { $messages: 'messages', $shell: 'shell', $bridge: 'host/bridge' },
    typescript: {
      config: (config) => {
        config.include = [
          'ambient.d.ts',
          'non-ambient.d.ts',
          './types/**/$types.d.ts',
          '../*.ts',
          '../*.js',
          ...ROOMS.map((room) => `../${room}/**/*.ts`),
          ...ROOMS.map((room) => `../${room}/**/*.svelte`)
        ];
        config.exclude = ['../node_modules/**', '../build/**', '../dist/**'];
      }
    }
  }
};
