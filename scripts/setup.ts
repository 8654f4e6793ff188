import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** True when the program stands on the PATH, or beside the system's own daemons. */
export function hasCommand(name: string): boolean {
  const folders = [...(process.env.PATH ?? '').split(delimiter), '/usr/sbin', '/usr/local/sbin'];
  return folders.some((folder) => {
    try {
      accessSync(join(folder, name), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

/** What a command that needs root begins with; null when this user may not run it. */
function asRoot(): string[] | null {
  if (process.getuid?.() === 0) return [];
  if (!hasCommand('sudo')) return null;
  if (spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status === 0) return ['sudo', '-n'];
  // It asks for the password at the terminal, in vain where Debian's group for it doesn't hold the user.
  const mayAsk =
    process.stdin.isTTY && /\bsudo\b/.test(spawnSync('id', ['-Gn'], { encoding: 'utf8' }).stdout);
  return mayAsk ? ['sudo'] : null;
}

/** Installs Debian's packages where that is allowed; false when it was not, or failed. */
export function installDebian(packages: string[]): boolean {
  const root = process.platform === 'linux' && hasCommand('apt-get') ? asRoot() : null;
  if (!root) return false;
  console.log(`Installing ${packages.join(', ')} …`);
  let complaints = '';
  const run = (...args: string[]) => {
    // sudo keeps our environment from what it starts.
    const command = [...root, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', ...args];
    const { status, stderr } = spawnSync(command[0], command.slice(1), {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8'
    });
    complaints = stderr;
    return status === 0;
  };
  const install = () => run('install', '-y', '-qq', '--no-install-recommends', ...packages);
  // The package lists of a new machine are empty or old.
  const isDone = (run('update', '-qq') && install()) || install();
  // It writes as much there when all went well.
  if (!isDone) console.error(complaints.trim());
  return isDone;
}

/**
 * Gives a system that was unpacked by hand what others have: no browser starts without `/proc`, nor does the sample
 * database, and the host finds the local services by the name `localhost`.
 */
export function ensureBasics(): void {
  if (process.platform !== 'linux') return;
  ensure(() => existsSync('/proc/self'), 'mount -t proc proc /proc', 'Nothing is mounted at /proc.');
  ensure(
    () => existsSync('/etc/hosts') || spawnSync('getent', ['hosts', 'localhost']).status === 0,
    "sh -c 'echo 127.0.0.1 localhost > /etc/hosts'",
    'There is no /etc/hosts, and no address for localhost.'
  );
}

/** Runs the command as root where something is missing; throws with it where that didn't help. */
function ensure(isThere: () => boolean, command: string, complaint: string): void {
  if (isThere()) return;
  spawnSync([...(asRoot() ?? []), command].join(' '), { shell: true, stdio: 'ignore' });
  if (!isThere()) throw new Error(`${complaint} To mend that: sudo ${command}`);
}

/** What to do where we may not install by ourselves. */
export function installHint(packages: string[]): string {
  const names = packages.join(' ');
  return hasCommand('apt-get') ? `To install: sudo apt-get install ${names}` : `Please install: ${names}`;
}
