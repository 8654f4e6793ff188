import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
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

/** How this user may install Debian's packages; null when they may not. */
function installer(): string[] | null {
  if (process.platform !== 'linux' || !hasCommand('apt-get')) return null;
  if (process.getuid?.() === 0) return ['apt-get'];
  const sudo = hasCommand('sudo') && spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status === 0;
  return sudo ? ['sudo', '-n', 'apt-get'] : null;
}

/** Installs Debian's packages where that is allowed; false when it was not, or failed. */
export function installDebian(packages: string[]): boolean {
  const command = installer();
  if (!command) return false;
  console.log(`Installing ${packages.join(', ')} …`);
  const run = (...args: string[]) =>
    spawnSync(command[0], [...command.slice(1), ...args], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    }).status === 0;
  const install = () => run('install', '-y', '-qq', '--no-install-recommends', ...packages);
  // The package lists of a new machine are empty or old.
  return (run('update', '-qq') && install()) || install();
}

/** What to do where we may not install by ourselves. */
export function installHint(packages: string[]): string {
  const names = packages.join(' ');
  return hasCommand('apt-get') ? `To install: sudo apt-get install ${names}` : `Please install: ${names}`;
}
