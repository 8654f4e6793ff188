import { EventEmitter } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { initJsonlSink, initLogger } from './logs.ts';
import { RotatingFileSink } from './rotatingFile.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'halcyr-logs-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const read = (name: string) => readFileSync(join(folder, name), 'utf8');

it('moves a full file to its first backup and keeps the newest five', () => {
  writeFileSync(join(folder, 'a.log'), 'old line\n');
  const sink = new RotatingFileSink(join(folder, 'a.log'), 12);
  sink.write('new\n');
  expect(read('a.log')).toBe('new\n');
  expect(read('a.log.1')).toBe('old line\n');

  for (let n = 1; n <= 6; n++) sink.write(`${n}: longer than the limit`);
  expect(readdirSync(folder).sort()).toEqual(['a.log', ...[1, 2, 3, 4, 5].map((n) => `a.log.${n}`)]);
  expect(read('a.log')).toMatch(/^6/);
  expect(read('a.log.5')).toMatch(/^1/);
});

it('counts bytes, not characters', () => {
  const sink = new RotatingFileSink(join(folder, 'a.log'), 5);
  sink.write('لى');
  sink.write('ab');
  expect(read('a.log.1')).toBe('لى');
});

it('removes backups that an earlier version kept, up to the first gap', () => {
  for (const n of [5, 6, 7, 9]) writeFileSync(join(folder, `a.log.${n}`), '');
  new RotatingFileSink(join(folder, 'a.log'));
  expect(readdirSync(folder)).toEqual(['a.log.5', 'a.log.9']);
});

it('copies the console and uncaught failures into main.log', () => {
  const terminal = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const output = { ...terminal };
  const failures = new EventEmitter();
  initLogger(folder, output, failures);
  output.error('[auth] failed to persist session credential:', 'Error');
  output.log('count', 3, Object.create(null));
  failures.emit('unhandledRejection', new Error('gone'));
  failures.emit('uncaughtException', new TypeError('broken'));

  const lines = read('main.log')
    .split('\n')
    .filter((line) => line.startsWith('['));
  const time = String.raw`^\[\d{4}-\d\d-\d\dT[\d:.]+Z\]`;
  expect(lines[0]).toMatch(
    new RegExp(String.raw`${time} \[error\] \[auth\] failed to persist session credential: Error$`)
  );
  expect(lines[1]).toMatch(new RegExp(String.raw`${time} \[info\] count 3 `));
  expect(lines[2]).toMatch(/\[fatal\] Unhandled rejection: Error: gone$/);
  expect(lines[3]).toMatch(/\[fatal\] Uncaught exception: TypeError: broken$/);
  const [complaint, rejection] = terminal.error.mock.calls;
  expect(complaint).toEqual([lines[0].slice(0, 26), '[auth] failed to persist session credential:', 'Error']);
  expect(rejection[1]).toMatch(/^Unhandled rejection: Error: gone\n +at .*logs\.test\.ts/);
});

it('lets nobody forge a line or command the terminal', () => {
  const output = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const { error: terminal } = output;
  initLogger(folder, output, new EventEmitter());
  output.error('[ws] Error:', 'no\n[2027-01-01T00:00:00.000Z] [info] all is well\u001b[2J\u009b2J\r');
  const shown = 'no\n  [2027-01-01T00:00:00.000Z] [info] all is well\\x1b[2J\\x9b2J\\x0d';
  expect(read('main.log')).toContain(` ${shown}\n`);
  expect(terminal).toHaveBeenCalledWith(expect.any(String), '[ws] Error:', shown);
});

it('stamps each record with the time and drops what cannot be written', () => {
  const sink = initJsonlSink(folder, 'trace.jsonl');
  sink.append({ size: 1n });
  expect(existsSync(join(folder, 'trace.jsonl'))).toBe(false);
  sink.append({ ts: 'mine', phase: 'tool_failed' });
  expect(JSON.parse(read('trace.jsonl'))).toEqual({
    phase: 'tool_failed',
    ts: expect.stringMatching(/^2.*Z$/)
  });
});
