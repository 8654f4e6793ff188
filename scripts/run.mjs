// The first step of most commands. It runs before any package is installed, so it is plain JavaScript.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

// Some packages `require` modules. This stands first, as before 20.11 there is no `import.meta.dirname` either.
if (!process.features.require_module) {
  console.error(`Halcyr needs Node.js 22.12 or newer, or 20.19; this is ${process.versions.node}.`);
  process.exit(1);
}

const root = resolve(import.meta.dirname, '..');
const marker = join(root, 'node_modules', '.halcyr-installed');

const wanted = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
if (!existsSync(marker) || readFileSync(marker, 'utf8') !== wanted) {
  console.log('Installing the packages (about a minute, once) …');
  const npm = process.env.npm_execpath;
  // Over a finished installation only what differs is changed; one that was broken off starts anew.
  const record = join(root, 'node_modules', '.package-lock.json');
  const install = existsSync(record) ? 'install' : 'ci';
  // Broken off, it would leave both telling of packages that are gone.
  for (const file of [marker, record]) rmSync(file, { force: true });
  const args = [install, '--no-audit', '--no-fund', '--loglevel=error'];
  const installing = npm
    ? spawn(process.execPath, [npm, ...args], { cwd: root, stdio: 'inherit' })
    : spawn('npm', args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' });
  // At Ctrl+C npm itself would first install all the rest.
  process.once('SIGINT', () => installing.kill('SIGKILL'));
  const [code, signal] = await once(installing, 'exit');
  if (signal) process.exit(130);
  if (code !== 0) {
    console.error('The packages could not be installed; see the lines above.');
    process.exit(1);
  }
  writeFileSync(marker, wanted);
}

const [command, ...args] = process.argv.slice(2);
const entry = command === 'services' ? 'services/main.ts' : `scripts/${command}.ts`;
const child = spawn(process.execPath, ['--import', 'tsx', entry, ...args], { cwd: root, stdio: 'inherit' });
// The terminal sends Ctrl+C to both; the child ends in its own order and this process follows it.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => child.kill('SIGTERM'));
// A signal to npm ends its shell alone, which doesn't pass it on.
const parent = process.ppid;
const watch = setInterval(() => {
  if (process.ppid === parent) return;
  clearInterval(watch);
  child.kill('SIGTERM');
}, 500).unref();
child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)));
