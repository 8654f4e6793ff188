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
/** Folders are for the measurement that is given them. */
const isFolder = (argument: string) => /[/\\]/.test(argument);
const given = process.argv.slice(2);
const wanted = given.filter((argument) => !isFolder(argument));
const names = readdirSync(folder)
  .filter((file) => file.endsWith('.ts') && !file.startsWith('_'))
  .map((file) => basename(file, '.ts'));
const unknown = wanted.filter((name) => !names.includes(name));
if (unknown.length > 0) {
  console.error(`There is no ${unknown.join(' or ')} to measure, but ${names.join(', ')}.`);
  process.exit(1);
}

let failed = false;
for (const name of wanted.length > 0 ? wanted : names) {
  console.log(`\n${name}`);
  try {
    const { run } = (await import(pathToFileURL(resolve(folder, `${name}.ts`)).href)) as {
      run: (folders: string[]) => Promise<Row[]>;
    };
    for (const row of await run(given.filter(isFolder))) {
      const verdict = row.aim ? `  aim: ${row.aim}  ${row.holds ? 'holds' : 'DOES NOT HOLD'}` : '';
      console.log(`  ${row.name.padEnd(64)} ${row.value.padStart(14)}${verdict}`);
    }
  } catch (error) {
    failed = true;
    console.log(`  could not be measured: ${error instanceof Error ? error.message : error}`);
  }
}
process.exit(failed ? 1 : 0);
