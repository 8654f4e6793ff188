import { spawn } from 'node:child_process';

const ALLOWED = ['http:', 'https:', 'mailto:', 'tel:'];
/** An opener that still runs by then has become the browser itself. */
const SETTLED_AFTER = 1_500;

const OPENERS: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler']
};

/** Opens an address in the user's default browser, or mail or telephone program; rejects when nothing opened. */
export async function openExternal(address: string): Promise<void> {
  const url = new URL(address);
  if (!ALLOWED.includes(url.protocol)) throw new Error(`${url.protocol} addresses are not opened.`);
  const [command, ...args] = OPENERS[process.platform] ?? ['xdg-open'];
  // Detached, as Ctrl+C in our terminal would otherwise end the user's browser too.
  const opener = spawn(command, [...args, url.href], { detached: true, stdio: 'ignore' });
  opener.unref();
  await new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, SETTLED_AFTER);
    opener.once('error', reject);
    opener.once('exit', (code) => {
      clearTimeout(timer);
      if (code === 0) resolve();
      else reject(new Error(`No program opened ${url.protocol} addresses (${command} ended with ${code}).`));
    });
  });
}
