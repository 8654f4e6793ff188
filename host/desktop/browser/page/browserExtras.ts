/** With Ctrl or Cmd: new window, new tab, history, downloads, open file, page source, bookmark, save page. */
const BROWSER_KEYS = 'nthjouds';

const HAS_USEFUL_MENU = 'a[href], img, input, textarea, [contenteditable]';

/** Hides what belongs to a browser and not to an application: keys for its own pages, and its page menu. */
export function hideBrowserExtras(platform: string): void {
  const isMac = platform === 'darwin';

  function opensBrowserPage(event: KeyboardEvent): boolean {
    if (event.key === 'F1' || (event.key === 'Escape' && event.shiftKey)) return true;
    if (event.altKey || !(isMac ? event.metaKey : event.ctrlKey)) return false;
    // A keyboard with other letters (Arabic, say) still opens them by the key's place.
    const key = (/^[a-z]$/i.test(event.key) ? event.key : event.code.replace('Key', '')).toLowerCase();
    // Cmd+H hides the application.
    return key.length === 1 && BROWSER_KEYS.includes(key) && !(isMac && key === 'h');
  }

  window.addEventListener('keydown', (event) => opensBrowserPage(event) && event.preventDefault(), {
    capture: true
  });
  window.addEventListener('contextmenu', (event) => {
    const isUseful = event.target instanceof Element && event.target.closest(HAS_USEFUL_MENU);
    if (!isUseful && !getSelection()?.toString()) event.preventDefault();
  });
}
