import { findAppFolder } from './appFolder.ts';
import { createDesktopShell } from './desktop/index.ts';
import { startHost } from './startHost.ts';

// The terminal may close before the application does. Each line for it would then count as an uncaught failure.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

void startHost(createDesktopShell(), {
  appFolder: findAppFolder(import.meta.url),
  exit: (code) => process.exit(code)
});
