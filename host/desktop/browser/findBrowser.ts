import { accessSync, constants, realpathSync } from 'node:fs';
import { basename, delimiter, join } from 'node:path';

const LINUX_COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'brave-browser'
];

const MAC_APPS = ['Google Chrome', 'Microsoft Edge', 'Chromium', 'Brave Browser'];

const WINDOWS_APPS = ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe'];

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Every place where an installed Chromium-family browser may stand, the preferred one first. */
function candidates(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): string[] {
  if (platform === 'darwin') {
    const folders = ['/Applications', join(env.HOME ?? '', 'Applications')];
    return MAC_APPS.flatMap((app) => folders.map((folder) => `${folder}/${app}.app/Contents/MacOS/${app}`));
  }
  if (platform === 'win32') {
    const folders = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA];
    return WINDOWS_APPS.flatMap((app) =>
      folders.filter((folder) => folder).map((folder) => `${folder}\\${app}`)
    );
  }
  const folders = (env.PATH ?? '').split(delimiter).filter((folder) => folder);
  return LINUX_COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
}

/** Whether a browser was installed by Snap, which starts all of its programs by one file. */
export const isSnap = (path: string): boolean => basename(realpathSync(path)) === 'snap';

/** Several names may lead to one browser. */
const programOf = (path: string): string => (isSnap(path) ? path : realpathSync(path));

/** Installed browsers that can show the window, in order of preference; `HALCYR_BROWSER` names one by hand. */
export function findBrowsers(platform = process.platform, env = process.env): string[] {
  const wanted = env.HALCYR_BROWSER ? [env.HALCYR_BROWSER] : [];
  const browsers = new Map<string, string>();
  for (const path of [...wanted, ...candidates(platform, env)].filter(isExecutable)) {
    const program = programOf(path);
    if (!browsers.has(program)) browsers.set(program, path);
  }
  return [...browsers.values()];
}

export function findBrowser(): string | null {
  return findBrowsers()[0] ?? null;
}
