import { generateKeyPairSync } from 'node:crypto';
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { m } from '../messages/index.ts';
import { collectApplication } from '../scripts/packaging/applicationFolder.ts';
import { publicKeyOf, publish } from '../scripts/packaging/feed.ts';
import { makeSingleFile } from '../scripts/packaging/singleFile.ts';
import { startApplication, type Application } from './support/application.ts';
import { canHaveKeychain, startKeychain, type Keychain } from './support/keychain.ts';

/** Two whole applications are packed on a machine that may be busy. */
const PACKING_LIMIT = 400_000;

describe.runIf(process.platform === 'linux' && canHaveKeychain)('an application that is one file', () => {
  let keychain: Keychain;
  let app: Application;
  let releases: string;
  let installed: string;
  const server = createServer((request, response) =>
    response.end(readFileSync(join(releases, request.url!)))
  );

  /** Two versions of the same sources: one to start, the other in the feed. */
  function pack(application: string, folder: string): string {
    const { privateKey } = generateKeyPairSync('ed25519');
    const updateKey = publicKeyOf(privateKey);
    const unpacked = join(folder, 'unpacked');
    const node = { program: process.execPath, licence: import.meta.filename };
    collectApplication(application, unpacked, { version: '1.0.0', updateKey }, node);
    installed = join(folder, 'Applications', 'halcyr.run');
    makeSingleFile(unpacked, { version: '1.0.0', updateKey }, installed, 1);
    releases = join(folder, 'releases');
    const file = join(releases, '2.0.0', 'halcyr.run');
    makeSingleFile(unpacked, { version: '2.0.0', updateKey }, file, 1);
    publish(releases, privateKey, { version: '2.0.0', file });
    return installed;
  }

  beforeAll(async () => {
    keychain = await startKeychain();
    vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', keychain.address);
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    vi.stubEnv('HALCYR_UPDATE_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}`);
    app = await startApplication({ pack, sampleDatabase: false });
  }, PACKING_LIMIT);
  afterAll(async () => {
    await app?.stop();
    server.close();
    keychain?.stop();
    vi.unstubAllEnvs();
  });

  it('renews itself when the agent wants another version, and goes on where the user was', async () => {
    await app.openConversation('Our best customers');
    const path = new URL(app.page.url()).pathname;
    const composer = () => app.page.getByPlaceholder(m.chat_placeholder({}, { locale: 'en' }));
    await composer().fill('And the best month of each');

    app.services.switches.agent.expectedClientVersion = '2.0.0';
    await (
      await app.services.kill('agent')
    )();
    const restart = app.page.getByRole('button', { name: 'Restart Now' });
    await restart.waitFor();
    await app.followTo(() => restart.click());

    await app.page.getByRole('contentinfo').waitFor();
    expect(new URL(app.page.url()).pathname).toBe(path);
    const draft = expect.poll(() => composer().inputValue());
    await draft.toBe('And the best month of each');
    const state = await app.page.evaluate('hostBridge.update.getState()');
    expect(state).toMatchObject({ currentVersion: '2.0.0' });
    await expect(app.page.getByRole('alertdialog').count()).resolves.toBe(0);
  });
});

it.runIf(canHaveKeychain)(
  'starts anew when a page needs files that another version has replaced',
  async () => {
    const keychain = await startKeychain();
    vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', keychain.address);
    const app = await startApplication({ sampleDatabase: false });
    try {
      const folder = join(dirname(app.dataFolder), 'app');
      const change = (file: string, from: RegExp, to: string) => {
        const path = join(folder, file);
        writeFileSync(path, readFileSync(path, 'utf8').replace(from, to));
      };
      // As the system's package manager does it, whoever runs the application.
      change('package.json', /"version":"[^"]+"/, '"version":"99.0.0"');
      change('build/client/_app/version.json', /\d{3}"/, '000"');
      // Each version names its scripts anew.
      change('build/handler.cjs', /_app\/immutable\//g, '_app/renewed/');
      renameSync(join(folder, 'build/client/_app/immutable'), join(folder, 'build/client/_app/renewed'));
      await app.followTo(() => app.page.getByRole('link', { name: 'Connections' }).click());

      await app.page.getByRole('contentinfo').waitFor();
      expect(new URL(app.page.url()).pathname).toBe('/connections');
      const state = await app.page.evaluate('hostBridge.update.getState()');
      expect(state).toMatchObject({ currentVersion: '99.0.0' });
    } finally {
      await app.stop();
      keychain.stop();
      vi.unstubAllEnvs();
    }
  }
);
