import { findBrowser } from '../host/desktop/browser/findBrowser.ts';
import { ensureBasics, installDebian, installHint } from './setup.ts';

/** Debian's packages. Without the second the browser doesn't start in containers. */
const BROWSER_PACKAGES = ['chromium', 'chromium-sandbox'];

/**
 * Makes sure that a browser is there to show the window; throws with the command to run where it can't. Where packages
 * may be installed, the `others` are too.
 */
export function ensureBrowser(others: string[] = []): string {
  ensureBasics();
  const missing = [...(findBrowser() ? [] : BROWSER_PACKAGES), ...others];
  if (missing.length > 0) installDebian(missing);
  const found = findBrowser();
  if (found) return found;
  const hint =
    process.platform === 'linux'
      ? installHint(missing)
      : 'Install one, or name its program in HALCYR_BROWSER.';
  throw new Error(
    `Halcyr shows its window in Chrome, Edge, Chromium or Brave, and finds none of them. ${hint}`
  );
}
