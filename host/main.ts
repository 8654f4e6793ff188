import { findAppFolder } from './appFolder.ts';
import { createDesktopShell } from './desktop/index.ts';
import { startHost } from './startHost.ts';

void startHost(createDesktopShell(), {
  appFolder: findAppFolder(import.meta.url),
  exit: (code) => process.exit(code)
});
