import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { RotatingFileSink } from './base/rotatingFile.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'halcyr-full-disk-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Runs the code in `folder`, where each file takes the first kilobyte or two of what is written, and no more. */
function runOnFullDisk(code: string): void {
  const node = [process.execPath, '--import', import.meta.resolve('tsx'), '--input-type=module', '-e', code];
  const { status, stderr } = spawnSync('sh', ['-c', 'ulimit -f 2 && exec "$0" "$@"', ...node], {
    cwd: folder,
    env: { ...process.env, TSX_DISABLE_CACHE: '1' },
    encoding: 'utf8'
  });
  expect(stderr).toBe('');
  expect(status).toBe(0);
}

const source = (path: string) => JSON.stringify(join(import.meta.dirname, path));

it.skipIf(process.platform === 'win32')('logs whole lines, as soon as there is room again', () => {
  const line = `${'x'.repeat(99)}\n`;
  runOnFullDisk(`
    import { RotatingFileSink } from ${source('base/rotatingFile.ts')};
    const sink = new RotatingFileSink('main.log');
    for (let n = 0; n < 50; n++) sink.write(${JSON.stringify(line)});
  `);
  new RotatingFileSink(join(folder, 'main.log')).write('next\n');
  expect(readFileSync(join(folder, 'main.log'), 'utf8')).toMatch(/^(x{99}\n){10,49}next\n$/);
});

it.skipIf(process.platform === 'win32')('keeps the old credential until the new one is whole', () => {
  writeFileSync(join(folder, 'credential'), 'old');
  runOnFullDisk(`
    import { createSession } from ${source('account/session.ts')};
    console.error = () => {};
    const session = createSession({
      credentialFile: 'credential',
      secrets: { isAvailable: async () => true, encrypt: async () => Buffer.alloc(5000) },
      invalidateAccountCaches() {}
    });
    await session.persistSessionId('new');
  `);
  expect(readFileSync(join(folder, 'credential'), 'utf8')).toBe('old');
  expect(readdirSync(folder)).toEqual(['credential']);
});
