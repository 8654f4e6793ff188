const HERE = ['', '_self', '_top', '_parent'];

/**
 * Keeps the window on the application: what would leave it or open another window is handed to `open` when the
 * user asked for it, and dropped otherwise.
 */
export function guardLinks(open: (url: string) => void): void {
  window.navigation.addEventListener('navigate', (event) => {
    const { url } = event.destination;
    if (event.downloadRequest !== null || new URL(url).origin === location.origin) return;
    event.preventDefault();
    if (event.userInitiated) open(url);
  });

  const onClick = (event: MouseEvent) => {
    if (!event.isTrusted || event.defaultPrevented || event.button > 1) return;
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link?.href || link.hasAttribute('download')) return;
    const leavesPage =
      event.button === 1 ||
      event.ctrlKey ||
      event.metaKey ||
      event.shiftKey ||
      !HERE.includes(link.target) ||
      link.origin !== location.origin;
    if (!leavesPage) return;
    event.preventDefault();
    open(link.href);
  };
  // The body hears of a click before the root element, where the framework waits: after a link to elsewhere it would
  // believe itself to be gone and let the next one through.
  const listen = ({ type }: Event) => document.body.addEventListener(type as 'click', onClick);
  window.addEventListener('click', listen, { capture: true });
  window.addEventListener('auxclick', listen, { capture: true });

  window.open = (url) => {
    if (url && navigator.userActivation.isActive) open(new URL(url, document.baseURI).href);
    return null;
  };
}
