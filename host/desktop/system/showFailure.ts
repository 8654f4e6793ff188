import { spawn } from 'node:child_process';

const ALERT = 'on run {title, message}\ndisplay alert title message message as critical\nend run';

/** Programs that show a message; the first that is there will do. On Windows we run in a terminal of our own. */
function programs(title: string, message: string): string[][] {
  if (process.platform === 'darwin') return [['osascript', '-e', ALERT, title, message]];
  if (process.platform !== 'linux') return [];
  return [
    ['zenity', '--error', '--no-markup', `--title=${title}`, `--text=${message}`],
    ['kdialog', '--title', title, '--error', message],
    ['notify-send', title, message]
  ];
}

/** Shows why the application can't start, in a small window that outlives this process. */
export function showFailure(title: string, message: string): void {
  programs(title, message).some(([command, ...args]) => {
    const program = spawn(command, args, { detached: true, stdio: 'ignore' }).on('error', () => {});
    program.unref();
    // The event of a missing one comes too late for a process that ends.
    return program.pid !== undefined;
  });
}
