import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { cpSync, existsSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join, parse, resolve } from 'node:path';
import { build, stop, type BuildOptions, type Plugin } from 'esbuild';
import { bundleBridgeScript } from '../host/bridge/script.ts';
import { bundleWindowScript } from '../host/desktop/browser/pageScript.ts';
import { LOCAL_ADDRESSES, ownSettings } from './localSettings.ts';
import { forgetPackages, notePackages } from './packaging/licences.ts';

const root = resolve(import.meta.dirname, '..');

/** Packages that the host's bundle leaves out: they hold native binaries, workers or files of their own. */
export const HOST_EXTERNALS = [
  '@napi-rs/keyring',
  '@duckdb/node-api',
  'libpg-query',
  'koffi',
  'pg-native',
  'esbuild'
];

const SCREENS = ['src', 'shell', 'shared', 'packages', 'messages', 'host/bridge'];
const SCREENS_SETTINGS = ['package-lock.json', 'vite.config.ts', 'svelte.config.js', 'scripts/lightIcons.ts'];
const HOST = ['host', 'shared', 'packages', 'messages', 'package-lock.json'];

function filesOf(path: string): string[] {
  const stats = statSync(join(root, path), { throwIfNoEntry: false });
  if (!stats) return [];
  if (!stats.isDirectory()) return [path];
  return readdirSync(join(root, path))
    .filter((name) => !['node_modules', 'compiled'].includes(name) && !name.endsWith('.test.ts'))
    .flatMap((name) => filesOf(join(path, name)));
}

/** Changes with every source, and with the public settings that a build fixes. */
function fingerprint(sources: string[]): string {
  const hash = createHash('sha256');
  for (const file of [...sources, 'scripts/build.ts'].flatMap(filesOf).sort())
    hash.update(file).update(readFileSync(join(root, file)));
  const settings: NodeJS.Dict<string> = { ...ownSettings(), ...process.env };
  for (const name of Object.keys(settings).sort())
    if (name.startsWith('PUBLIC_')) hash.update(`${name}=${settings[name]}`);
  return hash.digest('hex');
}

/** Runs `make` unless `folder` was made from the very same sources; answers whether it ran. */
async function makeWhenStale(folder: string, sources: string[], make: () => Promise<void>): Promise<boolean> {
  const stamp = join(root, folder, '.made-from');
  const wanted = fingerprint(sources);
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return false;
  await make();
  writeFileSync(stamp, wanted);
  return true;
}

export const NODE_BUNDLE = {
  absWorkingDir: root,
  // The SQL Server driver would load them for logins that no connection string leads to.
  alias: { '@azure/identity': './scripts/emptyModule.ts', '@azure/core-auth': './scripts/emptyModule.ts' },
  bundle: true,
  splitting: true,
  format: 'esm',
  platform: 'node',
  target: 'node20',
  minifyWhitespace: true,
  minifySyntax: true,
  // CommonJS packages in a bundle still ask for Node's own modules by `require`.
  banner: {
    js: `import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);`
  }
} satisfies BuildOptions;

/** A single CommonJS script, which starts sooner than modules. It has no `import.meta`. */
const SCRIPT = {
  splitting: false,
  format: 'cjs',
  define: {
    'import.meta.url': 'scriptUrl',
    'import.meta.dirname': '__dirname',
    'import.meta.resolve': 'require.resolve'
  },
  banner: { js: `const scriptUrl = require('node:url').pathToFileURL(__filename).href;` }
} satisfies BuildOptions;

/** Bundles a part of the application. */
async function bundle(part: 'screens' | 'host', options: BuildOptions): Promise<void> {
  const { metafile } = await build({ ...options, metafile: true });
  notePackages(
    part,
    Object.values(metafile.outputs).flatMap(({ inputs }) => Object.keys(inputs))
  );
}

/** A script can't wait while it is loaded, so whoever serves with the handler waits until it is `ready`. */
const readyLater: Plugin = {
  name: 'ready-later',
  setup(build) {
    build.onLoad({ filter: /chunks[/\\]handler-[^/\\]*\.js$/ }, ({ path }) => {
      const code = readFileSync(path, 'utf8').replace(/^await (server\.init)/m, 'const ready = $1');
      return { contents: `${code}\nhandler.ready = ready;` };
    });
  }
};

/**
 * Makes one script of the app server and the packages that it imports: `build/` runs by itself then, and compiled code
 * can be kept of scripts only.
 */
async function bundleAppServer(): Promise<void> {
  await bundle('screens', {
    ...NODE_BUNDLE,
    ...SCRIPT,
    entryPoints: ['dist/build/handler.js'],
    outfile: 'dist/build/handler.cjs',
    minify: true,
    supported: { 'dynamic-import': false },
    plugins: [readyLater],
    logLevel: 'error'
  });
  for (const name of readdirSync(join(root, 'dist/build')))
    if (!['client', 'handler.cjs'].includes(name))
      rmSync(join(root, 'dist/build', name), { recursive: true });
}

/** Builds the screens into `dist/build/`. */
function buildScreens(): Promise<boolean> {
  return makeWhenStale('dist/build', [...SCREENS, ...SCREENS_SETTINGS], async () => {
    console.log('Building the application (about half a minute) …');
    forgetPackages('screens');
    await import('./messages.ts');
    const vite = join(root, 'node_modules', 'vite', 'bin', 'vite.js');
    const building = spawn(process.execPath, [vite, 'build'], {
      cwd: root,
      env: { ...process.env, NODE_ENV: 'production' },
      stdio: ['ignore', 'pipe', 'pipe']
    });
    const stop = () => building.kill();
    process.once('exit', stop);
    const told: Buffer[] = [];
    for (const output of [building.stdout, building.stderr]) output.on('data', (text) => told.push(text));
    const [status, signal] = await once(building, 'close');
    process.off('exit', stop);
    if (signal) throw new Error('The build was broken off.');
    if (status !== 0) {
      console.error(Buffer.concat(told).toString());
      throw new Error('The screens could not be built; see the lines above.');
    }
    await bundleAppServer();
  });
}

/**
 * What the host loads when its window opens already, by the module that asks for it. These are bundles of their own;
 * the first one is a single CommonJS script, which starts sooner.
 */
const LATER = { './rooms.ts': 'host/rooms.ts', '@sentry/node': '@sentry/node' };

const loadLater: Plugin = {
  name: 'load-later',
  setup(build) {
    build.onResolve({ filter: /./ }, ({ kind, path }) =>
      kind === 'dynamic-import' && path in LATER
        ? { path: `./${parse(path).name}.js`, external: true }
        : undefined
    );
  }
};

/** Bundles the host into `dist/host/`; it starts with `node dist/host/main.cjs`. */
function buildHost(): Promise<boolean> {
  return makeWhenStale('dist/host', HOST, async () => {
    rmSync(join(root, 'dist/host'), { recursive: true, force: true });
    forgetPackages('host');
    const options = {
      ...NODE_BUNDLE,
      outdir: 'dist/host',
      sourcemap: true,
      external: HOST_EXTERNALS,
      logLevel: 'warning'
    } satisfies BuildOptions;
    await bundle('host', {
      ...options,
      ...SCRIPT,
      // The app server and diagrams run in threads, which are looked for beside the host's code.
      entryPoints: ['host/main.ts', 'host/base/appServerThread.ts', 'host/view/erdPdfThread.ts'],
      entryNames: '[name]',
      outExtension: { '.js': '.cjs' },
      plugins: [loadLater],
      define: {
        ...SCRIPT.define,
        BRIDGE_SCRIPT: JSON.stringify(await bundleBridgeScript()),
        WINDOW_SCRIPT: JSON.stringify(await bundleWindowScript()),
        'process.env.PUBLIC_SENTRY_DSN': JSON.stringify(process.env.PUBLIC_SENTRY_DSN ?? '')
      }
    });
    await bundle('host', {
      ...options,
      // Extracts run in processes of their own, which are looked for there too.
      entryPoints: {
        ...Object.fromEntries(Object.entries(LATER).map(([path, file]) => [parse(path).name, file])),
        extractProcess: 'packages/adapters/src/extract/process.ts'
      }
    });
    const font = '@expo-google-fonts/noto-sans-arabic/400Regular/NotoSansArabic_400Regular.ttf';
    cpSync(join(root, 'node_modules', font), join(root, 'dist/host/fonts/NotoSansArabic.ttf'));
    // What the font's letters are; the PDF's library looks for it beside its code.
    cpSync(join(root, 'node_modules/unicode-properties/data.trie'), join(root, 'dist/host/data.trie'));
    cpSync(join(root, 'host/icon.png'), join(root, 'dist/host/icon.png'));
  });
}

/**
 * Builds the application folder `dist/` where its sources have changed; answers whether anything was built.
 * `settings` holds the public settings that are fixed in the screens.
 */
export async function buildApplication(settings: Record<string, string> = {}): Promise<boolean> {
  for (const name in settings) if (name.startsWith('PUBLIC_')) process.env[name] = settings[name];
  const built = [await buildScreens(), await buildHost()];
  // Its process would keep half a gigabyte as long as this one runs.
  await stop();
  const { name, version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  writeFileSync(join(root, 'dist/package.json'), JSON.stringify({ name, version, type: 'module' }));
  return built.includes(true);
}

if (process.argv[1] === import.meta.filename) await buildApplication(LOCAL_ADDRESSES);
