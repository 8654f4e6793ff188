import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { acquireInstanceLock } from './singleInstance.ts';

// Twenty processes take their time on a busy machine.
const soon = { timeout: 60_000 };

const folder = mkdtempSync(join(tmpdir(), 'halcyr-lock-'));
const running = new Set<ReturnType<typeof launch>['child']>();

const PROGRAM = `
  import { acquireInstanceLock } from ${JSON.stringify(new URL('./singleInstance.ts', import.meta.url).href)};
  const say = (text) => process.stdout.write(text + '\\n');
  const lock = await acquireInstanceLock(${JSON.stringify(folder)}, process.argv.slice(1), (args) => say('launch ' + args));
  say(lock ? 'first' : 'handed over');
  if (lock) setInterval(() => {}, 1000);
`;

/** Starts the application's first step in a process of its own. */
function launch(args: string[] = [], env: NodeJS.ProcessEnv = {}) {
  const child = spawn(
    process.execPath,
    ['--import', 'tsx', '--input-type=module', '--eval', PROGRAM, '--', ...args],
    { env: { ...process.env, ...env }, stdio: ['ignore', 'pipe', 'inherit'] }
  );
  running.add(child);
  const said: string[] = [];
  child.stdout!.setEncoding('utf8').on('data', (text: string) => said.push(...text.trim().split('\n')));
  return { child, said };
}

const says = ({ said }: { said: string[] }, text: string) =>
  vi.waitFor(() => expect(said).toContain(text), soon);
const saysSomething = ({ said }: { said: string[] }) =>
  vi.waitFor(() => expect(said).not.toHaveLength(0), soon);

afterEach(() => {
  for (const child of running) child.kill('SIGKILL');
  running.clear();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
});

it('meets an instance that was started with another environment', async () => {
  const first = launch();
  await says(first, 'first');
  const elsewhere = launch(['halcyr://answer'], { XDG_RUNTIME_DIR: '/nowhere', TMPDIR: '/', HOME: '/' });
  await says(elsewhere, 'handed over');
  expect(first.said).toContain('launch halcyr://answer');
});

it('lets a launch wait for an instance that is ending, and then take its place', async () => {
  const onLaunch = vi.fn();
  const ending = await acquireInstanceLock(folder, [], onLaunch);
  ending!.retire();
  const next = acquireInstanceLock(folder, ['halcyr://answer'], onLaunch);
  // Connected after it, so that it has knocked by then.
  const probe = connect(readFileSync(join(folder, 'instance'), 'utf8'));
  await once(probe, 'connect');
  probe.on('error', () => {});
  await ending!.release();
  const lock = await next;
  expect(lock).not.toBeNull();
  expect(onLaunch).not.toHaveBeenCalled();
  await lock!.release();
});

it.runIf(process.getuid)(
  'hands nothing to another user who listens where an ended instance did',
  async () => {
    const onLaunch = vi.fn();
    const theirs = await acquireInstanceLock(folder, [], onLaunch);
    const getuid = vi.spyOn(process, 'getuid').mockReturnValue(process.getuid!() + 1);
    const own = await acquireInstanceLock(folder, ['halcyr://answer'], onLaunch);
    getuid.mockRestore();
    expect(own).not.toBeNull();
    expect(onLaunch).not.toHaveBeenCalled();
    await Promise.all([own!.release(), theirs!.release()]);
  }
);

it('leaves one of twenty launches, even after a crash, and gives it the arguments of the others', async () => {
  const crashed = launch();
  await saysSomething(crashed);
  crashed.child.kill('SIGKILL');
  await once(crashed.child, 'exit');

  const launches = Array.from({ length: 20 }, (_, index) => launch(['--opened', `halcyr://${index}`]));
  await Promise.all(launches.map(saysSomething));
  const first = launches.filter(({ said }) => said.includes('first'));
  expect(first).toHaveLength(1);
  await vi.waitFor(() => expect(first[0].said).toHaveLength(20), soon);
  expect(new Set(first[0].said).size).toBe(20);
  for (const other of launches) if (other !== first[0]) expect(other.said).toEqual(['handed over']);
});
