import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import gt from 'semver/functions/gt.js';
import valid from 'semver/functions/valid.js';

const DATA_DIRECTORY = '--data-dir=';
const LAUNCHED = '--launched=';

/** The data folder that this launch was told to use: by its command or, where that is silent, its environment. */
export function givenDataDirectory(): string | undefined {
  const argument = process.argv.findLast((text) => text.startsWith(DATA_DIRECTORY));
  const given = argument?.slice(DATA_DIRECTORY.length) || process.env.HALCYR_DATA_DIR;
  return given && resolve(given);
}

/** Where this system keeps the data of a user's applications. */
export function applicationData(env: NodeJS.ProcessEnv = process.env): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  if (process.platform === 'win32') return env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  return env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

/**
 * What starts this application again from any folder. A browser that was open before us has another environment, so
 * the command itself says where the data are: else its answer would reach another instance.
 */
export function ownCommand(dataDirectory: string): string[] {
  const directory = `${DATA_DIRECTORY}${dataDirectory}`;
  // What runs is an unpacked copy, which an update takes away.
  if (process.env.APPIMAGE) return [process.env.APPIMAGE, directory];
  // While developing, a loader reads the sources; it is found from our folder alone.
  const loader = process.execArgv[process.execArgv.indexOf('--import') + 1];
  const options = process.execArgv.includes('--import') ? ['--import', import.meta.resolve(loader)] : [];
  return [process.execPath, ...options, resolve(process.argv[1]), directory];
}

/** Tells the instance that already runs which version was launched, and what starts it. */
export const launchedVersion = (version: string, command: string[]): string =>
  LAUNCHED + JSON.stringify({ version, command });

/** What starts the version that another launch tells of, where that is newer than this one. */
export function newerVersion(args: string[], version: string): string[] | undefined {
  // The last one is the launch's own. Those before it may come from a link, and this names a program to run.
  const told = args.at(-1);
  if (!told?.startsWith(LAUNCHED)) return undefined;
  const launched: { version: string; command: string[] } = JSON.parse(told.slice(LAUNCHED.length));
  return valid(launched.version) && gt(launched.version, version) ? launched.command : undefined;
}
