import { chmodSync, cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join, resolve, sep } from 'node:path';
import type { PackageInfo } from '../../host/desktop/appFolder.ts';
import { HOST_EXTERNALS } from '../build.ts';
import { writeLicences } from './licences.ts';
import type { NodeRuntime } from './nodeRuntime.ts';

const root = resolve(import.meta.dirname, '../..');

/** Sources, types and notes, which serve only who develops with a package; its licence is owed to everybody. */
const FOR_DEVELOPERS = /(?<!licen[cs]e|notice)\.([cm]?ts|map|md|cc|hh?|inc|S|asm|def)$/i;

/** The folder of an installed package, as seen from another package's folder; null when it isn't installed. */
function packageFolder(name: string, from: string): string | null {
  for (const modules of createRequire(join(from, 'package.json')).resolve.paths(name) ?? []) {
    if (existsSync(join(modules, name, 'package.json'))) return join(modules, name);
  }
  return null;
}

/** Copies a package with all that it needs; what is made for another system is not installed, so not copied. */
function copyPackage(name: string, from: string, target: string, done: Set<string>): void {
  const folder = packageFolder(name, from);
  if (!folder || done.has(folder)) return;
  done.add(folder);
  const inside = folder.slice(folder.indexOf(`${sep}node_modules${sep}`) + 1);
  cpSync(folder, join(target, inside), {
    recursive: true,
    dereference: true,
    filter: (path) => !FOR_DEVELOPERS.test(path)
  });
  const { dependencies, optionalDependencies } = JSON.parse(
    readFileSync(join(folder, 'package.json'), 'utf8')
  );
  for (const needed of Object.keys({ ...dependencies, ...optionalDependencies }))
    copyPackage(needed, folder, target, done);
}

export function writePackageInfo(folder: string, info: PackageInfo): void {
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ name: 'halcyr', type: 'module', ...info }));
}

/** Makes `target` a folder with everything that the application built in `source` needs to run, Node.js included. */
export function collectApplication(
  source: string,
  target: string,
  info: PackageInfo,
  node: NodeRuntime
): void {
  rmSync(target, { recursive: true, force: true });
  mkdirSync(target, { recursive: true });
  for (const part of ['build', 'host', '.env'].filter((part) => existsSync(join(source, part))))
    cpSync(join(source, part), join(target, part), {
      recursive: true,
      // Nobody pays for the way from here to the window, so nothing need be small on it.
      filter: (path) => !/\.(map|gz|br)$/.test(path)
    });
  writePackageInfo(target, info);
  const copied = new Set<string>();
  // esbuild and pg-native serve only development, or nobody.
  for (const name of HOST_EXTERNALS.filter((name) => !['esbuild', 'pg-native'].includes(name)))
    copyPackage(name, join(root, 'packages/adapters'), target, copied);
  writeLicences(join(target, 'LICENSES.txt'), copied, node.licence);

  if (process.platform === 'win32') {
    cpSync(node.program, join(target, 'node.exe'));
    writeFileSync(join(target, 'halcyr.cmd'), '@"%~dp0node.exe" "%~dp0host\\main.cjs" %*\r\n');
    return;
  }
  cpSync(node.program, join(target, 'node'), { dereference: true });
  const launcher = join(target, 'halcyr');
  writeFileSync(
    launcher,
    '#!/bin/sh\nhere=$(dirname "$(readlink -f "$0")")\nexec "$here/node" "$here/host/main.cjs" "$@"\n'
  );
  chmodSync(launcher, 0o755);
}
