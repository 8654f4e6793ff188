/** Everything that must hold before a change is delivered, in the order in which faults are cheapest to see. */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../host/desktop/browser/findBrowser.ts';
import { hasCommand, installDebian, installHint } from './setup.ts';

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

const missing = [
  ...(findBrowser() ? [] : ['chromium']),
  ...(process.platform === 'linux'
    ? Object.entries(PACKAGES).flatMap(([command, name]) => (hasCommand(command) ? [] : [name]))
    : [])
];
if (missing.length > 0 && !installDebian(missing)) {
  if (!findBrowser()) {
    console.error(`The tests need a Chromium-family browser. ${installHint(['chromium'])}`);
    process.exit(1);
  }
  console.log(`Some tests are skipped without ${missing.join(', ')}. ${installHint(missing)}`);
}

const reports = mkdtempSync(join(tmpdir(), 'halcyr-test-'));
const counts = { passed: 0, failed: 0, skipped: 0 };

function run(title: string, command: string, ...args: string[]): boolean {
  const started = Date.now();
  console.log(`\n── ${title}`);
  const { status } = spawnSync('npx', ['--no-install', command, ...args], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    // What is checked here decides over a delivery, wherever it runs.
    env: { CI: 'true', ...process.env }
  });
  console.log(
    `── ${title}: ${status === 0 ? 'done' : 'FAILED'} in ${Math.round((Date.now() - started) / 1000)} s`
  );
  return status === 0;
}

/** Runs the tests of the given projects and adds what the runner counted. */
function runTests(title: string, ...projects: string[]): boolean {
  const report = join(reports, `${projects.join('-')}.json`);
  const done = run(
    title,
    'vitest',
    'run',
    ...projects.flatMap((project) => ['--project', project]),
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${report}`
  );
  try {
    const result = JSON.parse(readFileSync(report, 'utf8'));
    counts.passed += result.numPassedTests;
    counts.failed += result.numFailedTests;
    counts.skipped += result.numPendingTests + result.numTodoTests;
  } catch {
    return false;
  }
  return done;
}

const steps = [
  () => run('Texts', 'tsx', 'scripts/messages.ts'),
  () => run('Format', 'prettier', '--check', '--log-level=warn', '.'),
  () => run('Lint', 'eslint', '--max-warnings=0', '.'),
  () => run('Prepare types', 'svelte-kit', 'sync'),
  () => run('Types', 'svelte-check', '--tsconfig', './tsconfig.json', '--fail-on-warnings'),
  () => runTests('Tests of the modules', 'node', 'window'),
  () => run('Build', 'tsx', 'scripts/build.ts'),
  () => runTests('Tests of the whole application', 'app')
];
// Each step runs even after a failure, so that one run tells everything.
const ok = steps.map((step) => step()).every(Boolean);
rmSync(reports, { recursive: true, force: true });

console.log(ok ? '\nAll checks hold.' : '\nSome checks failed; see above.');
console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
process.exit(ok ? 0 : 1);
