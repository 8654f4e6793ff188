import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { runScript } from './keptCode.ts';

let folder: string;
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'halcyr-code-'))));
afterEach(() => rmSync(folder, { recursive: true }));

/** Runs a script that gives `answer`, and keeps its code. */
async function run(answer: string): Promise<string> {
  writeFileSync(join(folder, 'script.cjs'), `exports.give = () => '${answer}';`);
  const { exports, keepCode } = runScript<{ give(): string }>(join(folder, 'script.cjs'), codeFile());
  const given = exports.give();
  await keepCode();
  return given;
}
const codeFile = () => join(folder, 'code');

it('keeps compiled code for the very script that it was made from', async () => {
  expect(await run('old')).toBe('old');
  const kept = readFileSync(codeFile());
  expect(await run('old')).toBe('old');
  expect(readFileSync(codeFile())).toEqual(kept);
  // Of the same length, which is all that the engine looks at.
  expect(await run('new')).toBe('new');
  expect(readFileSync(codeFile())).not.toEqual(kept);
});

it('takes no code that another Node.js has compiled', async () => {
  await run('same');
  const kept = readFileSync(codeFile());
  vi.spyOn(process, 'execPath', 'get').mockReturnValue(import.meta.filename);
  expect(await run('same')).toBe('same');
  expect(readFileSync(codeFile())).not.toEqual(kept);
  vi.restoreAllMocks();
});

it('does without code that was damaged on the disk', async () => {
  await run('whole');
  const kept = readFileSync(codeFile());
  writeFileSync(codeFile(), kept.subarray(0, -100));
  expect(await run('whole')).toBe('whole');
  expect(readFileSync(codeFile())).toEqual(kept);
});
