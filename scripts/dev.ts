/** `npm run dev`: the application from its sources; screens and texts follow each change while it runs. */
import { watch } from 'node:fs';
import { resolve } from 'node:path';
import { DEV_PORT, DEV_URL, expectFreePort, startDevServer } from '../host/base/devServer.ts';
import { runApplication } from './application.ts';
import { localSettings } from './localSettings.ts';

/** Each time it is loaded it compiles the texts. */
const compileTexts = () => import(`./messages.ts?${Date.now()}`);

function followTexts(): void {
  let waiting: NodeJS.Timeout | undefined;
  watch('messages', (_event, file) => {
    if (!file?.endsWith('.json')) return;
    clearTimeout(waiting);
    // A half-written file is heard of too.
    waiting = setTimeout(() => void compileTexts().catch((error) => console.error(error.message)), 100);
  });
}

/** The screens outlive the host: what they have read of the sources takes longest to read again. */
async function startScreens(): Promise<void> {
  await compileTexts();
  followTexts();
  await expectFreePort(DEV_PORT);
  const { HALCYR_WEB_URL } = localSettings();
  const { ready, stop } = startDevServer(resolve(import.meta.dirname, '..'), { HALCYR_WEB_URL });
  process.once('exit', stop);
  // The host would take whoever has the port.
  await ready;
  process.env.HALCYR_KEPT_SCREENS = '1';
  // The first page is made while the host starts.
  fetch(DEV_URL).catch(() => {});
}

// Every user of the computer may speak to a debugger's port, and by it have the host do anything.
const inspector = process.env.HALCYR_DEBUGGING_PORT ? ['--inspect'] : [];
await runApplication({
  name: 'dev',
  prepare: startScreens,
  host: [...inspector, '--import', 'tsx', 'host/main.ts'],
  verbose: true
});
