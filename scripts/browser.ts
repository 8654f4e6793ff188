import { findBrowser } from '../host/desktop/browser/findBrowser.ts';
import { installDebian, installHint } from './setup.ts';

/** Makes sure that a browser is there to show the window; throws with the command to run where it can't. */
export function ensureBrowser(): string {
  const found = findBrowser() ?? (installDebian(['chromium']) ? findBrowser() : null);
  if (found) return found;
  const hint =
    process.platform === 'linux'
      ? installHint(['chromium'])
      : 'Install Chrome, Edge, Chromium or Brave, or name one in HALCYR_BROWSER.';
  throw new Error(`Halcyr shows its window through an installed browser, and there is none. ${hint}`);
}
