import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { openExternal } from './openExternal.ts';
import { showSaveDialog } from './saveDialog.ts';
import { createSecretStore, type KeychainEntry } from './secretStore.ts';
import { desktopEntry, makeDefault, registerUrlScheme } from './urlScheme.ts';

let folder: string;

/** Puts a program on the search path that notes its arguments, one a line, and then does as `script` says. */
function program(name: string, script = ''): void {
  const path = join(folder, name);
  writeFileSync(path, `#!/bin/sh\nprintf '%s\\n' "$@" > '${path}.args'\n${script}\n`);
  chmodSync(path, 0o755);
}

const argumentsOf = (name: string) =>
  readFileSync(join(folder, `${name}.args`), 'utf8')
    .trimEnd()
    .split('\n');

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'halcyr-system-'));
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
});

afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true });
});

describe('secrets', () => {
  function keychain(): KeychainEntry {
    let password: string | null = null;
    return {
      getPassword: async () => password,
      setPassword: async (text) => void (password = text)
    };
  }

  it('are read again by a later run with the same keychain, and by no other', async () => {
    const entry = keychain();
    const bytes = await createSecretStore(() => entry).encrypt('session ✓');
    expect(bytes.toString('latin1')).not.toContain('session');
    await expect(createSecretStore(() => entry).decrypt(bytes)).resolves.toBe('session ✓');

    await expect(createSecretStore(keychain).decrypt(bytes)).rejects.toThrow();
    bytes[bytes.length - 1] ^= 1;
    await expect(createSecretStore(() => entry).decrypt(bytes)).rejects.toThrow();
    await expect(createSecretStore(() => entry).decrypt(Buffer.alloc(3))).rejects.toThrow();
  });

  it('are unavailable without a keychain, which is asked once', async () => {
    const open = vi.fn(() => ({ ...keychain(), getPassword: () => Promise.reject(new Error('locked')) }));
    const secrets = createSecretStore(open);
    expect(await secrets.isAvailable()).toBe(false);
    await expect(secrets.encrypt('session')).rejects.toThrow('locked');
    expect(open).toHaveBeenCalledOnce();
  });

  it('are there with a keychain that is too slow for the first question', async () => {
    const open = vi.fn(keychain).mockImplementationOnce(() => {
      throw new Error('Platform failure: DBus error: Did not receive a reply. Possible causes include: …');
    });
    expect(await createSecretStore(open).isAvailable()).toBe(true);
  });
});

describe.runIf(process.platform === 'linux')('programs of the system', () => {
  it('open an address, and tell when none could', async () => {
    program('xdg-open');
    await openExternal('https://example.com/a b?q=$(id)');
    expect(argumentsOf('xdg-open')).toEqual(['https://example.com/a%20b?q=$(id)']);
    program('xdg-open', 'exit 3');
    await expect(openExternal('mailto:someone@example.com')).rejects.toThrow('No program opened mailto:');
  });

  it.each(['file:///etc/passwd', 'javascript:alert(1)', 'ssh://host', '--version', '/etc/passwd'])(
    'never get %s to open',
    async (address) => {
      await expect(openExternal(address)).rejects.toThrow();
    }
  );

  it('ask where to save a file', async () => {
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'GNOME');
    const ask = () =>
      showSaveDialog({
        title: 'Save "it"',
        defaultPath: '/tmp/a.pdf',
        filters: [{ name: 'PDF', extensions: ['pdf'] }]
      });
    program('zenity', `echo '/home/me/my file.pdf'`);
    expect(await ask()).toEqual({ canceled: false, filePath: '/home/me/my file.pdf' });
    expect(argumentsOf('zenity')).toEqual(
      expect.arrayContaining(['--title=Save "it"', '--filename=/tmp/a.pdf', '--file-filter=PDF | *.pdf'])
    );
    for (const name of ['my file', 'until 31.12.2026']) {
      program('zenity', `echo '/home/me/${name}'`);
      expect(await ask()).toEqual({ canceled: false, filePath: `/home/me/${name}.pdf` });
    }
    // A file that is there is asked about by its whole name.
    writeFileSync(join(folder, 'old.pdf'), '');
    program('zenity', `case "$*" in *old*) exit 1;; *) echo '${folder}/old';; esac`);
    expect(await ask()).toEqual({ canceled: true, filePath: '' });
    expect(argumentsOf('zenity')).toContain(`--filename=${folder}/old.pdf`);
    program('zenity', 'exit 1');
    expect(await ask()).toEqual({ canceled: true, filePath: '' });
    program('zenity', 'exit 5');
    await expect(ask()).rejects.toThrow();
  });

  it('ask no longer once the application ends', async () => {
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'GNOME');
    program('zenity', 'exec sleep 60');
    const before = process.listeners('exit');
    const asking = showSaveDialog({ defaultPath: '/tmp/a.pdf' });
    await vi.waitFor(() => argumentsOf('zenity'));
    const [end] = process.listeners('exit').filter((listener) => !before.includes(listener));
    end(0);
    await expect(asking).rejects.toMatchObject({ signal: 'SIGTERM' });
  });

  it('hand the addresses of our scheme to the application', async () => {
    vi.stubEnv('XDG_DATA_HOME', folder);
    // It takes the entry for the default one as soon as there is one, whatever the desktop knows of it.
    program('xdg-mime', 'echo halcyr-url-handler.desktop');
    await registerUrlScheme({ name: 'Halcyr', scheme: 'halcyr', command: ['/opt/halcyr/start'] });
    expect(argumentsOf('xdg-mime')).toEqual([
      'default',
      'halcyr-url-handler.desktop',
      'x-scheme-handler/halcyr'
    ]);
    const entry = readFileSync(join(folder, 'applications', 'halcyr-url-handler.desktop'), 'utf8');
    expect(entry).toContain('\nExec=/opt/halcyr/start %u\n');
    expect(entry).toContain('\nMimeType=x-scheme-handler/halcyr;\n');
  });

  it('leave alone whose addresses come to us anyway, and take them back from what was there before', async () => {
    program('xdg-mime', 'echo halcyr-system.desktop');
    await makeDefault('halcyr-system.desktop', 'halcyr');
    expect(argumentsOf('xdg-mime')[0]).toBe('query');
    program('xdg-mime', 'echo halcyr-url-handler.desktop');
    await makeDefault('halcyr-system.desktop', 'halcyr');
    expect(argumentsOf('xdg-mime').slice(0, 2)).toEqual(['default', 'halcyr-system.desktop']);
  });

  it('start the application from any folder', () => {
    const entry = desktopEntry({ name: 'Halcyr', scheme: 'halcyr', command: ['/my $apps/50%', 'main.js'] });
    expect(entry).toContain(String.raw`Exec="/my \\$apps/50%%" main.js %u`);
  });
});
