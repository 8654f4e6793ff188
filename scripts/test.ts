/**
 * Everything that must hold before a change is delivered, in the order in which faults are cheapest to see. With
 * `--changed` only what is not committed yet is read, and of the modules' tests those run that it reaches.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism, loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureBrowser } from './browser.ts';
import { hasCommand, installHint } from './setup.ts';

/** Debian's packages by the command that shows that they are there. */
const PACKAGES = {
  mariadbd: 'mariadb-server',
  isql: 'unixodbc',
  odbcinst: 'odbc-postgresql',
  Xvfb: 'xvfb',
  openbox: 'openbox',
  xdotool: 'xdotool',
  wmctrl: 'wmctrl',
  'dbus-daemon': 'dbus',
  'gnome-keyring-daemon': 'gnome-keyring'
};

const missing = () =>
  process.platform === 'linux'
    ? Object.entries(PACKAGES).flatMap(([command, name]) => (hasCommand(command) ? [] : [name]))
    : [];
try {
  ensureBrowser(missing());
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}
if (missing().length > 0)
  console.log(`Some tests are skipped without ${missing().join(', ')}. ${installHint(missing())}`);

const isQuick = process.argv.includes('--changed');

function changedFiles(): string[] {
  const list = (...args: string[]) => execFileSync('git', args, { encoding: 'utf8' }).split('\n');
  const changed = list('diff', '--name-only', '--relative', '--diff-filter=d', 'HEAD');
  return [...changed, ...list('ls-files', '--others', '--exclude-standard')].filter(Boolean);
}

const files = isQuick ? changedFiles() : ['.'];
if (files.length === 0) {
  console.log('Nothing has changed since the last commit.');
  process.exit();
}

/** Of the order in which the tests run. */
const seed = String(Date.now());
const reports = mkdtempSync(join(tmpdir(), 'halcyr-test-'));
const counts = { passed: 0, failed: 0, skipped: 0 };

/** One that runs alone shows what it prints as it comes. */
type Check = (isAlone: boolean) => Promise<boolean>;

const check =
  (title: string, command: string, ...args: string[]): Check =>
  async (isAlone) => {
    const started = Date.now();
    console.log(isAlone ? `\n── ${title}` : `── ${title} …`);
    const child = spawn('npx', ['--no-install', command, ...args], {
      stdio: isAlone ? 'inherit' : ['ignore', 'pipe', 'pipe'],
      shell: process.platform === 'win32',
      // What is checked here decides over a delivery, wherever it runs.
      env: { CI: 'true', ...process.env }
    });
    const printed: Buffer[] = [];
    for (const output of [child.stdout, child.stderr]) output?.on('data', (piece) => printed.push(piece));
    const [status] = await once(child, 'close');
    if (!isAlone)
      console.log([`\n── ${title}`, Buffer.concat(printed).toString().trim()].filter(Boolean).join('\n'));
    console.log(
      `── ${title}: ${status === 0 ? 'done' : 'FAILED'} in ${Math.round((Date.now() - started) / 1000)} s`
    );
    return status === 0;
  };

/** Runs the tests of the given projects and adds what the runner counted. */
const tests =
  (title: string, ...projects: string[]): Check =>
  async (isAlone) => {
    const report = join(reports, `${projects.join('-')}.json`);
    const order = [...projects.flatMap((project) => ['--project', project]), `--sequence.seed=${seed}`];
    const isDone = await check(
      title,
      'vitest',
      'run',
      ...order,
      ...(isQuick ? ['--changed', '--passWithNoTests'] : []),
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${report}`
    )(isAlone);
    if (!isDone) console.log(`In the same order again: npx vitest run ${order.join(' ')}`);
    try {
      const result = JSON.parse(readFileSync(report, 'utf8'));
      counts.passed += result.numPassedTests;
      counts.failed += result.numFailedTests;
      counts.skipped += result.numPendingTests + result.numTodoTests;
    } catch {
      return false;
    }
    return isDone;
  };

/** How many processors wait for work. A container may be given fewer than it sees. */
function freeProcessors(): number {
  let given = availableParallelism();
  try {
    const [quota, period] = readFileSync('/sys/fs/cgroup/cpu.max', 'utf8').split(' ').map(Number);
    if (quota > 0) given = Math.min(given, quota / period);
  } catch {
    // Only some systems share them out so.
  }
  return given - loadavg()[0];
}

/** Each of these needs one processor, and the tests of the modules all that they get. */
const READING = 3;
const free = freeProcessors();
const code = files.filter((file) => /^\.$|\.(ts|js|svelte)$/.test(file));
const reading = [
  check('Format', 'prettier', '--check', '--log-level=warn', '--ignore-unknown', ...files),
  ...(code.length > 0 ? [check('Lint', 'eslint', '--max-warnings=0', ...code)] : []),
  check('Types', 'svelte-check', '--tsconfig', './tsconfig.json', '--fail-on-warnings')
];
const modules = tests('Tests of the modules', 'node', 'window');

/** What stands in one row runs side by side. */
const rows: Check[][] = [
  [check('Texts', 'tsx', 'scripts/messages.ts')],
  [check('Prepare types', 'svelte-kit', 'sync')],
  ...(free >= 2 * READING
    ? [[...reading, modules]]
    : [...(free >= READING ? [reading] : reading.map((one) => [one])), [modules]]),
  ...(isQuick
    ? []
    : [[check('Build', 'tsx', 'scripts/build.ts')], [tests('Tests of the whole application', 'app')]])
];
let ok = true;
// Each runs even after a failure, so that one run tells everything.
for (const row of rows) {
  const results = await Promise.all(row.map((run) => run(row.length === 1)));
  ok &&= results.every(Boolean);
}
rmSync(reports, { recursive: true, force: true });

console.log(ok ? '\nAll checks hold.' : '\nSome checks failed; see above.');
console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
process.exit(ok ? 0 : 1);
