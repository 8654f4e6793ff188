import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { writePackageInfo } from './applicationFolder.ts';
import type { PackageInfo } from '../../host/desktop/appFolder.ts';

/**
 * Packs an application folder into one file that unpacks and starts itself. `effort` is that of xz, from 0, fast, to
 * 9, small.
 */
export function makeSingleFile(folder: string, info: PackageInfo, file: string, effort = 6): void {
  mkdirSync(dirname(file), { recursive: true });
  writePackageInfo(folder, { ...info, installedAs: 'file' });
  const packed = `${file}.tar.xz`;
  const { status } = spawnSync('tar', ['--owner=0', '--group=0', '-cJf', packed, '-C', folder, '.'], {
    env: { ...process.env, XZ_OPT: `-T0 -${effort}` },
    stdio: 'inherit'
  });
  if (status !== 0)
    throw new Error('The application could not be packed. That takes the programs tar and xz.');
  const content = readFileSync(packed);
  rmSync(packed);

  const id = `app-${createHash('sha256').update(content).digest('hex').slice(0, 16)}`;
  const start = readFileSync(join(import.meta.dirname, 'singleFile.sh'), 'utf8')
    .replace('@VERSION@', info.version)
    .replace('@ID@', id);
  // As long as the number that takes its place.
  const offset = String(Buffer.byteLength(start) + 1).padStart('@OFFSET@'.length, '0');
  writeFileSync(file, Buffer.concat([Buffer.from(start.replace('@OFFSET@', offset)), content]), {
    mode: 0o755
  });
}
