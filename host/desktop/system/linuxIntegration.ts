import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

export const DESKTOP_FILE_NAME = 'halcyr.desktop';

/** A path as the Exec line of a desktop entry wants it. */
export const quoteExecPath = (path: string): string => `"${path.replace(/[\\$`"]/g, '\\$&')}"`;

function desktopEntry(file: string, icon: string, scheme: string): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Halcyr',
    'Comment=Chat with your data',
    `Exec=${quoteExecPath(file)} %U`,
    `Icon=${icon}`,
    'Terminal=false',
    'Categories=Development;Utility;',
    `MimeType=x-scheme-handler/${scheme};`,
    'StartupWMClass=Halcyr',
    ''
  ].join('\n');
}

/**
 * Enters an application that is one file among the user's applications: else no menu shows it, and the browser
 * doesn't know who takes `scheme` addresses. A later start from the same place changes nothing. Never fails.
 */
export function integrateLinuxAppImage(scheme: string, iconSource: string): void {
  const file = process.env.APPIMAGE;
  if (process.platform !== 'linux' || !file) return;
  try {
    const dataHome = process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
    const [applications, icons] = ['applications', 'icons'].map((name) => join(dataHome, name));
    for (const folder of [applications, icons]) mkdirSync(folder, { recursive: true });
    const entry = join(applications, DESKTOP_FILE_NAME);
    const icon = join(icons, 'halcyr.png');

    const picture = readFileSync(iconSource);
    if (!existsSync(icon) || !readFileSync(icon).equals(picture)) writeFileSync(icon, picture);
    const text = desktopEntry(file, icon, scheme);
    if (existsSync(entry) && readFileSync(entry, 'utf8') === text) return;
    writeFileSync(entry, text);
    execFile('xdg-mime', ['default', DESKTOP_FILE_NAME, `x-scheme-handler/${scheme}`], (error) => {
      if (error) console.warn('[linux-integration] xdg-mime default failed:', error.message);
    });
    execFile('update-desktop-database', [applications], (error) => {
      if (error)
        console.warn('[linux-integration] update-desktop-database failed (non-fatal):', error.message);
    });
    console.log('[linux-integration] desktop entry registered at', entry);
  } catch (error) {
    console.warn('[linux-integration] failed (non-fatal):', (error as Error).message);
  }
}
