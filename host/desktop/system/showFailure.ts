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
  const left = programs(title, message);
  const showNext = () => {
    const [command, ...args] = left.shift() ?? [];
    if (command) spawn(command, args, { detached: true, stdio: 'ignore' }).once('error', showNext).unref();
  };
  showNext();
}
