import { findBrowser } from '../host/desktop/browser/findBrowser.ts';
import { ensureProc, installDebian, installHint } from './setup.ts';

/** Debian's packages. Without the second the browser doesn't start in containers. */
const BROWSER_PACKAGES = ['chromium', 'chromium-sandbox'];

/**
 * Makes sure that a browser is there to show the window; throws with the command to run where it can't. Where packages
 * may be installed, the `others` are too.
 */
export function ensureBrowser(others: string[] = []): string {
  ensureProc();
  const missing = [...(findBrowser() ? [] : BROWSER_PACKAGES), ...others];
  if (missing.length > 0) installDebian(missing);
  const found = findBrowser();
  if (found) return found;
  const hint =
    process.platform === 'linux'
      ? installHint(missing)
      : 'Install Chrome, Edge, Chromium or Brave, or name one in HALCYR_BROWSER.';
  throw new Error(`Halcyr shows its window through an installed browser, and there is none. ${hint}`);
}
