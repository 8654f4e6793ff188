import { createHash } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { Script } from 'node:vm';

const DIGEST_LENGTH = 32;

/**
 * The engine also accepts code that is damaged, of another script of the same length, or made by another Node.js, even
 * by another build of the same version. Then it crashes.
 */
function digestOf(source: string, code: Buffer): Buffer {
  const { size, mtimeMs } = statSync(process.execPath);
  const program = `${process.version} ${size} ${mtimeMs}`;
  return createHash('sha256').update(program).update(source).update(code).digest();
}

function readCode(codeFile: string, source: string): Buffer | undefined {
  try {
    const kept = readFileSync(codeFile);
    const code = kept.subarray(DIGEST_LENGTH);
    if (digestOf(source, code).equals(kept.subarray(0, DIGEST_LENGTH))) return code;
  } catch {
    // The first start has none.
  }
  return undefined;
}

export interface RunningScript<Exports> {
  exports: Exports;
  /** Keeps what is compiled by now for the next start, unless this one had it already. */
  keepCode(): Promise<void>;
}

/** Runs a CommonJS script, compiled at an earlier start where `codeFile` has it from then. */
export function runScript<Exports>(file: string, codeFile: string): RunningScript<Exports> {
  const source = `(function (exports, require, module, __filename, __dirname) {${readFileSync(file, 'utf8')}\n})`;
  const cachedData = readCode(codeFile, source);
  const script = new Script(source, { filename: file, cachedData });
  const module = { exports: {} as Exports };
  script.runInThisContext()(module.exports, createRequire(file), module, file, dirname(file));
  return {
    exports: module.exports,
    async keepCode() {
      if (cachedData && !script.cachedDataRejected) return;
      const code = script.createCachedData();
      // Half a file is as good as none: the digest tells.
      await writeFile(codeFile, Buffer.concat([digestOf(source, code), code]));
    }
  };
}
