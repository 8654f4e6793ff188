/** Prints one table of every measurement with its aim: `npm run bench`, or `npm run bench adapters` for one. */
import { readdirSync } from 'node:fs';
import { basename, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

export interface Row {
  name: string;
  value: string;
  /** What it should be, in words; absent for a bare reference. */
  aim?: string;
  holds?: boolean;
}

const folder = resolve(import.meta.dirname, '../bench');
const wanted = process.argv.slice(2);
const files = readdirSync(folder)
  .filter((file) => file.endsWith('.ts') && !file.startsWith('_'))
  .filter((file) => wanted.length === 0 || wanted.includes(basename(file, '.ts')));

let failed = false;
for (const file of files) {
  console.log(`\n${basename(file, '.ts')}`);
  try {
    const { run } = (await import(pathToFileURL(resolve(folder, file)).href)) as {
      run: () => Promise<Row[]>;
    };
    for (const row of await run()) {
      const verdict = row.aim ? `  aim: ${row.aim}  ${row.holds ? 'holds' : 'DOES NOT HOLD'}` : '';
      console.log(`  ${row.name.padEnd(64)} ${row.value.padStart(14)}${verdict}`);
    }
  } catch (error) {
    failed = true;
    console.log(`  could not be measured: ${error instanceof Error ? error.message : error}`);
  }
}
process.exit(failed ? 1 : 0);
