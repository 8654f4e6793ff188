import { findAppFolder } from './desktop/appFolder.ts';
import { createDesktopShell } from './desktop/index.ts';
import { startHost } from './startHost.ts';

// Half of the threads at most look names up, and a name server that says nothing holds each for many seconds.
process.env.UV_THREADPOOL_SIZE ??= '40';

// The terminal may close before the application does. Each line for it would then count as an uncaught failure.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

// The address that a browser starts us with carries a session, and every user can read our command line.
process.title = 'halcyr';

void startHost(createDesktopShell(), { appFolder: findAppFolder() });
