import { execFileSync, spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { launchedVersion } from './launch.ts';
import { acquireInstanceLock } from './system/singleInstance.ts';

const INDEX = JSON.stringify(new URL('./index.ts', import.meta.url).href);

const PROGRAM = `
  import { createDesktopShell } from ${INDEX};
  const shell = createDesktopShell();
  shell.on('window-all-closed', () => shell.quit());
  shell.on('before-quit', () => process.stdout.write('quitting'));
  process.on('SIGTERM', () => shell.quit());
  await shell.createWindow({
    title: 'Halcyr', width: 900, height: 700, background: { light: '#ffffff', dark: '#231f24' }, bridgeScript: ''
  });
  process.stdout.write('open');
`;

const isRunning = (pid: number) => {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

it.runIf(process.platform === 'linux')(
  'says why it ends by what is installed, and counts as failed',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'halcyr-desktop-'));
    const said = join(folder, 'said');
    writeFileSync(join(folder, 'kdialog'), `#!/bin/sh\necho "$@" > ${said}`, { mode: 0o755 });
    const program = `
    import { createDesktopShell } from ${INDEX};
    const shell = createDesktopShell();
    shell.tellFailure('No room');
    process.exitCode = 1;
    shell.quit();`;
    const host = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '--eval', program], {
      env: { PATH: folder }
    });
    expect(await once(host, 'exit')).toEqual([1, null]);
    await vi.waitFor(() => expect(readFileSync(said, 'utf8')).toContain('No room'), { timeout: 20_000 });
    rmSync(folder, { recursive: true });
  }
);

it('makes room for a newer version that the user starts beside it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-newer-'));
  const started = join(folder, 'started');
  const program = join(folder, 'program.mts');
  const code = `
    import { createDesktopShell } from ${INDEX};
    const shell = createDesktopShell();
    shell.on('second-instance', () => shell.isReplaced() && shell.startAnew());
    await shell.requestSingleInstanceLock();
    process.stdout.write('ready');
    setInterval(() => {}, 1000);`;
  writeFileSync(program, code);
  const host = spawn(process.execPath, ['--import', 'tsx', program], {
    env: { ...process.env, HALCYR_DATA_DIR: folder },
    stdio: ['ignore', 'pipe', 'inherit']
  });
  const note = (version: string, file: string) => launchedVersion(version, ['touch', file]);
  const launch = (...notes: string[]) => acquireInstanceLock(folder, notes, () => {});
  try {
    await once(host.stdout, 'data');
    const wrong = join(folder, 'wrong');
    // What a link may have slipped into the command line, then the launch's own.
    await launch(note('99.0.0', wrong), note('0.0.1', wrong));
    await launch(note('99.0.0', started));
    await vi.waitFor(() => expect(existsSync(started)).toBe(true), { timeout: 20_000 });
    expect(existsSync(wrong)).toBe(false);
  } finally {
    host.kill('SIGKILL');
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
});

describe.runIf(process.platform === 'linux')('the host and its browser', () => {
  let dataDirectory: string;
  let host: ChildProcess;
  let browser: number;

  beforeEach(async () => {
    dataDirectory = mkdtempSync(join(tmpdir(), 'halcyr-desktop-'));
    host = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '--eval', PROGRAM], {
      env: { ...process.env, HALCYR_HEADLESS: '1', HALCYR_DATA_DIR: dataDirectory },
      stdio: ['ignore', 'pipe', 'inherit']
    });
    expect(String(await once(host.stdout!, 'data'))).toBe('open');
    const children = execFileSync('ps', ['-o', 'pid=,args=', '--ppid', String(host.pid)], {
      encoding: 'utf8'
    });
    browser = Number(
      children
        .split('\n')
        .find((line) => line.includes(dataDirectory))!
        .trim()
        .split(' ')[0]
    );
  });

  afterEach(() => {
    host.kill('SIGKILL');
    rmSync(dataDirectory, { recursive: true, force: true, maxRetries: 10 });
  });

  it('end together when the host quits', async () => {
    host.kill('SIGTERM');
    expect(await once(host, 'exit')).toEqual([0, null]);
    expect(isRunning(browser)).toBe(false);
  });

  it('end together when the browser dies', async () => {
    process.kill(browser, 'SIGKILL');
    expect(await once(host, 'exit')).toEqual([0, null]);
  });

  it('end together when the host dies', async () => {
    host.kill('SIGKILL');
    await vi.waitFor(() => expect(isRunning(browser)).toBe(false), { timeout: 20_000 });
  });
});
