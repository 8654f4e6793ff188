import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { integrateLinuxAppImage } from './linuxIntegration.ts';

describe.runIf(process.platform === 'linux')('an application that is one file', () => {
  let folder: string;
  const entry = () => readFileSync(join(folder, 'applications/halcyr.desktop'), 'utf8');
  const calls = () => (existsSync(join(folder, 'calls')) ? readFileSync(join(folder, 'calls'), 'utf8') : '');
  const start = () => integrateLinuxAppImage('halcyr', join(folder, 'icon'));

  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'halcyr-entry-'));
    writeFileSync(join(folder, 'icon'), 'picture');
    for (const name of ['xdg-mime', 'update-desktop-database'])
      writeFileSync(join(folder, name), `#!/bin/sh\necho "${name} $*" >> '${folder}/calls'\n`, {
        mode: 0o755
      });
    vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
    vi.stubEnv('XDG_DATA_HOME', folder);
    vi.spyOn(console, 'log').mockImplementation(() => {});
  });
  afterEach(() => {
    vi.unstubAllEnvs();
    vi.restoreAllMocks();
    rmSync(folder, { recursive: true });
  });

  it('enters itself among the applications, again when it was moved, and not otherwise', async () => {
    vi.stubEnv('APPIMAGE', '/home/maya/Halcyr.run');
    start();
    expect(entry()).toContain('\nExec="/home/maya/Halcyr.run" %U\n');
    expect(entry()).toContain(`\nIcon=${folder}/icons/halcyr.png\n`);
    expect(readFileSync(join(folder, 'icons/halcyr.png'), 'utf8')).toBe('picture');
    await vi.waitFor(() => {
      expect(calls()).toContain('xdg-mime default halcyr.desktop x-scheme-handler/halcyr\n');
      expect(calls()).toContain(`update-desktop-database ${folder}/applications\n`);
    });

    rmSync(join(folder, 'calls'));
    start();
    vi.stubEnv('APPIMAGE', '/home/maya/my $apps/Halcyr.run');
    start();
    expect(entry()).toContain(String.raw`Exec="/home/maya/my \$apps/Halcyr.run" %U`);
    await vi.waitFor(() => expect(calls().trim().split('\n')).toHaveLength(2));
  });

  it('touches nothing when it is anything else, and never fails', () => {
    vi.stubEnv('APPIMAGE', undefined);
    start();
    expect(existsSync(join(folder, 'applications'))).toBe(false);
    const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
    vi.stubEnv('APPIMAGE', '/halcyr.run');
    vi.stubEnv('XDG_DATA_HOME', join(folder, 'icon'));
    start();
    expect(warned).toHaveBeenCalledWith('[linux-integration] failed (non-fatal):', expect.any(String));
  });
});
