/**
 * Starts a process from a thread: the system copies the tables of the host's memory for it, and the more the
 * host holds, the longer that would hold up its event loop. Any message from the host tells the process to stop,
 * which then has a while to end its statement on the server. The thread ends after the process.
 *
 * The code is a text, since a thread can't be given a TypeScript file while developing.
 */
export const LAUNCHER = `
  const { fork } = require('node:child_process');
  const { parentPort, workerData } = require('node:worker_threads');

  const { entry, execArgv, job } = workerData;
  // Rows are soon forgotten: keeping little room for them takes no time and saves memory.
  const options = ['--max-semi-space-size=1', ...execArgv];
  const child = fork(entry, { execArgv: options, stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
  child.on('message', (message) => {
    parentPort.postMessage(message);
    // Once it has answered, letting it tidy up its memory would only take time.
    if (!message.level) child.kill('SIGKILL');
  });
  child.on('exit', () => parentPort.close());
  parentPort.once('message', () => {
    if (child.connected) child.disconnect();
    setTimeout(() => child.kill('SIGKILL'), 5000).unref();
  });
  child.send(job);
`;
