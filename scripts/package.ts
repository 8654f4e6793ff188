/** `npm run package`: a folder `dist-package/` with everything that the application needs to run, Node.js included. */
import { chmodSync, cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, join, resolve, sep } from 'node:path';
import { buildApplication, HOST_EXTERNALS } from './build.ts';
import { ownSettings, writeSettings } from './localSettings.ts';

const root = resolve(import.meta.dirname, '..');
const target = join(root, 'dist-package', `halcyr-${process.platform}-${process.arch}`);

/** The folder of an installed package, as seen from another package's folder; null when it isn't installed. */
function packageFolder(name: string, from: string): string | null {
  for (const modules of createRequire(join(from, 'package.json')).resolve.paths(name) ?? []) {
    if (existsSync(join(modules, name, 'package.json'))) return join(modules, name);
  }
  return null;
}

/** Copies a package with all that it needs; what is made for another system is not installed, so not copied. */
function copyPackage(name: string, from: string, done: Set<string>): void {
  const folder = packageFolder(name, from);
  if (!folder || done.has(folder)) return;
  done.add(folder);
  const inside = folder.slice(folder.indexOf(`${sep}node_modules${sep}`) + 1);
  cpSync(folder, join(target, inside), { recursive: true, dereference: true });
  const { dependencies, optionalDependencies } = JSON.parse(
    readFileSync(join(folder, 'package.json'), 'utf8')
  );
  for (const needed of Object.keys({ ...dependencies, ...optionalDependencies }))
    copyPackage(needed, folder, done);
}

await buildApplication(ownSettings());
rmSync(target, { recursive: true, force: true });
mkdirSync(target, { recursive: true });
for (const part of ['build', 'host', 'package.json'])
  cpSync(join(root, 'dist', part), join(target, part), {
    recursive: true,
    filter: (path) => !path.endsWith('.map')
  });
const copied = new Set<string>();
// esbuild and pg-native serve only development, or nobody.
for (const name of HOST_EXTERNALS.filter((name) => !['esbuild', 'pg-native'].includes(name)))
  copyPackage(name, join(root, 'packages/adapters'), copied);
writeSettings(target, ownSettings());

const node = process.platform === 'win32' ? 'node.exe' : 'node';
cpSync(process.execPath, join(target, node), { dereference: true });
if (process.platform === 'win32') {
  writeFileSync(join(target, 'halcyr.cmd'), '@"%~dp0node.exe" "%~dp0host\\main.js" %*\r\n');
} else {
  const launcher = join(target, 'halcyr');
  writeFileSync(
    launcher,
    '#!/bin/sh\nhere=$(dirname "$(readlink -f "$0")")\nexec "$here/node" "$here/host/main.js" "$@"\n'
  );
  chmodSync(launcher, 0o755);
}
console.log(`Packaged into dist-package/${basename(target)}. Its "halcyr" starts the application.`);
