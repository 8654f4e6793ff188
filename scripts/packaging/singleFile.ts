import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { writePackageInfo } from './applicationFolder.ts';
import type { PackageInfo } from '../../host/desktop/appFolder.ts';

/**
 * Packs an application folder into one file that unpacks and starts itself. `effort` is that of gzip, which every
 * system has, from 1, fast, to 9, small.
 */
export function makeSingleFile(folder: string, info: PackageInfo, file: string, effort = 6): void {
  mkdirSync(dirname(file), { recursive: true });
  writePackageInfo(folder, { ...info, installedAs: 'file' });
  const packed = `${file}.tar.gz`;
  const { status } = spawnSync(
    'tar',
    ['--owner=0', '--group=0', '-I', `gzip -${effort}`, '-cf', packed, '-C', folder, '.'],
    { stdio: 'inherit' }
  );
  if (status !== 0) throw new Error('The application could not be packed.');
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
