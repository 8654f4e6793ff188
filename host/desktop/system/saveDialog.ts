import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, extname, isAbsolute, join } from 'node:path';
import { promisify } from 'node:util';
import type { SaveDialogOptions, SaveDialogResult } from '../types.ts';

const run = promisify(execFile);

type Filters = NonNullable<SaveDialogOptions['filters']>;

interface Dialog {
  title: string;
  path: string;
  filters: Filters;
}

/** A program that asks for a file name and prints it; exit code 1 means that the user cancelled. */
type Program = (dialog: Dialog) => { command: string; args: string[]; env?: Record<string, string> };

const patterns = ({ extensions }: Filters[number]) => extensions.map((extension) => `*.${extension}`);

const zenity: Program = ({ title, path, filters }) => ({
  command: 'zenity',
  args: [
    '--file-selection',
    '--save',
    '--confirm-overwrite',
    `--title=${title}`,
    `--filename=${path}`,
    ...filters.map((filter) => `--file-filter=${filter.name} | ${patterns(filter).join(' ')}`)
  ]
});

const kdialog: Program = ({ title, path, filters }) => ({
  command: 'kdialog',
  args: [
    '--title',
    title,
    '--getsavefilename',
    path,
    ...(filters.length > 0
      ? [filters.map((filter) => `${filter.name} (${patterns(filter).join(' ')})`).join('\n')]
      : [])
  ]
});

const appleScript: Program = ({ title, path }) => ({
  command: 'osascript',
  args: [
    '-e',
    `on run {prompt, fileName, folder}
      POSIX path of (choose file name with prompt prompt default name fileName default location (POSIX file folder))
    end run`,
    title,
    basename(path),
    dirname(path)
  ]
});

// The values travel in the environment: nothing in them can become a command.
const powerShell: Program = ({ title, path, filters }) => ({
  command: 'powershell',
  args: [
    '-NoProfile',
    '-STA',
    '-Command',
    `Add-Type -AssemblyName System.Windows.Forms
    [Console]::OutputEncoding = [Text.Encoding]::UTF8
    $dialog = New-Object System.Windows.Forms.SaveFileDialog
    $dialog.Title = $env:DIALOG_TITLE
    $dialog.InitialDirectory = $env:DIALOG_FOLDER
    $dialog.FileName = $env:DIALOG_FILE
    $dialog.Filter = $env:DIALOG_FILTER
    if ($dialog.ShowDialog() -ne 'OK') { exit 1 }
    $dialog.FileName`
  ],
  env: {
    DIALOG_TITLE: title,
    DIALOG_FOLDER: dirname(path),
    DIALOG_FILE: basename(path),
    DIALOG_FILTER: filters.map((filter) => `${filter.name}|${patterns(filter).join(';')}`).join('|')
  }
});

function programs(): Program[] {
  if (process.platform === 'darwin') return [appleScript];
  if (process.platform === 'win32') return [powerShell];
  return process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ? [kdialog, zenity] : [zenity, kdialog];
}

/** Without it, the file would open in no program; a dot in a name may as well stand in a date. */
function withEnding(path: string, [filter]: Filters): string {
  if (!path || !filter || filter.extensions.includes(extname(path).slice(1).toLowerCase())) return path;
  return `${path}.${filter.extensions[0]}`;
}

/** Asks the user where to save a file; rejects when this machine has no program for such a dialog. */
export async function showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogResult> {
  const { title = '', defaultPath = '', filters = [] } = options;
  const path = isAbsolute(defaultPath) ? defaultPath : join(await downloadsFolder(), defaultPath);
  for (const program of programs()) {
    const { command, args, env } = program({ title, path, filters });
    try {
      const { stdout } = await runWithHost(command, args, env);
      const named = stdout.replace(/\r?\n$/, '');
      const filePath = withEnding(named, filters);
      // Nobody was asked whether this one may be replaced.
      if (filePath !== named && existsSync(filePath))
        return showSaveDialog({ ...options, defaultPath: filePath });
      return { canceled: filePath === '', filePath };
    } catch (error) {
      const { code } = error as { code?: string | number };
      if (code === 1) return { canceled: true, filePath: '' };
      if (code !== 'ENOENT') throw error;
    }
  }
  throw new Error('Saving a file needs the program zenity or kdialog.');
}

/** A dialog that outlived the application would take a name, and save nothing. */
async function runWithHost(
  command: string,
  args: string[],
  env?: Record<string, string>
): Promise<{ stdout: string }> {
  const running = run(command, args, { env: { ...process.env, ...env } });
  const end = () => void running.child.kill();
  process.once('exit', end);
  return running.finally(() => process.off('exit', end));
}

async function downloadsFolder(): Promise<string> {
  if (process.platform === 'linux') {
    const named = await run('xdg-user-dir', ['DOWNLOAD']).catch(() => null);
    if (named?.stdout.trim()) return named.stdout.trim();
  }
  const usual = join(homedir(), 'Downloads');
  return existsSync(usual) ? usual : homedir();
}
