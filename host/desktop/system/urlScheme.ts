import { execFile } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

const run = promisify(execFile);

export interface SchemeHandler {
  /** The application's name, as the system shows it. */
  name: string;
  scheme: string;
  /** What starts the application; the address is added at the end. */
  command: string[];
}

/** Makes the application the user's handler of `scheme` addresses. */
export async function registerUrlScheme(handler: SchemeHandler): Promise<void> {
  if (process.platform === 'win32') await registerOnWindows(handler);
  else if (process.platform === 'darwin') await registerOnMac(handler);
  else await registerOnLinux(handler);
}

async function registerOnLinux({ name, scheme, command }: SchemeHandler): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'applications');
  const file = `${scheme}-url-handler.desktop`;
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, file), desktopEntry({ name, scheme, command }));
  // Unlike `xdg-mime`, most desktops don't find a new entry by themselves, so it isn't asked whether this is needed.
  await setDefault(file, scheme);
}

const typeOf = (scheme: string) => `x-scheme-handler/${scheme}`;

const setDefault = (desktopFile: string, scheme: string) =>
  run('xdg-mime', ['default', desktopFile, typeOf(scheme)]);

/**
 * Gives `scheme` addresses to the application of a desktop entry that is already there. Where it gets them anyway,
 * nothing is noted in the user's home: that would outlive an installed package.
 */
export async function makeDefault(desktopFile: string, scheme: string): Promise<void> {
  const asked = run('xdg-mime', ['query', 'default', typeOf(scheme)]);
  const { stdout } = await asked.catch(() => ({ stdout: '' }));
  if (stdout.trim() !== desktopFile) await setDefault(desktopFile, scheme);
}

export function desktopEntry({ name, scheme, command }: SchemeHandler): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${name}`,
    `Exec=${command.map(quoteArgument).join(' ')} %u`,
    `Path=${process.cwd().replaceAll('\\', '\\\\')}`,
    'Terminal=false',
    'NoDisplay=true',
    `MimeType=x-scheme-handler/${scheme};`,
    ''
  ].join('\n');
}

/** Desktops that open addresses by themselves; elsewhere `xdg-open` does, which can't run a quoted command. */
const DESKTOPS = /GNOME|KDE|XFCE|MATE|Cinnamon|Deepin|Unity/i;

/** Whether an entry with a quoted command gets the addresses that it names. */
export const runsQuotedCommands = (desktop = process.env.XDG_CURRENT_DESKTOP): boolean =>
  desktop !== undefined && DESKTOPS.test(desktop);

/** Plain arguments stay bare, as `runsQuotedCommands` isn't true everywhere. */
function quoteArgument(argument: string): string {
  const text = argument.replaceAll('%', '%%');
  if (/^[\w./:=@%+,-]+$/.test(text)) return text;
  // Escaped once for the quotes and once more as the text of an entry.
  return `"${text.replace(/["`$\\]/g, '\\$&').replaceAll('\\', '\\\\')}"`;
}

async function registerOnWindows({ name, scheme, command }: SchemeHandler): Promise<void> {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const open = [...command.map((part) => `"${part}"`), '"%1"'].join(' ');
  await run('reg', ['add', key, '/ve', '/d', `URL:${name}`, '/f']);
  await run('reg', ['add', key, '/v', 'URL Protocol', '/d', '', '/f']);
  await run('reg', ['add', `${key}\\shell\\open\\command`, '/ve', '/d', open, '/f']);
}

/** macOS hands addresses to application bundles only, so a small one passes them on as a launch of ours. */
async function registerOnMac({ name, scheme, command }: SchemeHandler): Promise<void> {
  const folder = join(homedir(), 'Library', 'Application Support', name);
  const bundle = join(folder, `${name} links.app`);
  const info = join(bundle, 'Contents', 'Info.plist');
  const launch = command.map((part) => `'${part.replaceAll("'", `'\\''`)}'`).join(' ');
  const script = `on open location address
    do shell script ${JSON.stringify(`${launch} `)} & quoted form of address & " > /dev/null 2>&1 &"
  end open location`;
  const types = [{ CFBundleURLName: name, CFBundleURLSchemes: [scheme] }];
  mkdirSync(folder, { recursive: true });
  await run('osacompile', ['-o', bundle, '-e', script]);
  await run('plutil', ['-replace', 'CFBundleIdentifier', '-string', `app.${scheme}.links`, info]);
  await run('plutil', ['-replace', 'CFBundleURLTypes', '-json', JSON.stringify(types), info]);
  await run('open', ['-g', bundle]);
}
