import type { WindowOptions } from '../types.ts';

export interface Surroundings {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  /** Zero for root, absent on Windows. */
  userId?: number;
  hasKeychain: boolean;
}

/**
 * On Linux a browser without a keychain encrypts its cookies with a publicly known key, and the session is one of
 * them; such a browser must leave nothing on the disk.
 */
export function keepsProfile({ platform, hasKeychain }: Surroundings): boolean {
  return platform !== 'linux' || hasKeychain;
}

export function browserFlags(options: WindowOptions, surroundings: Surroundings): string[] {
  const { title, width, height, hasDevTools, debuggingPort } = options;
  const { platform, env, userId } = surroundings;
  const isHeadless = env.HALCYR_HEADLESS === '1';
  return [
    // Before any page has a title, the window is called after host and path of this address. Without its one blank the
    // page would be white in dark surroundings too.
    `--app=data://${title}?,%20`,
    `--class=${title}`,
    `--window-size=${width},${height}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-background-mode',
    '--disable-sync',
    '--disable-component-update',
    '--disable-background-networking',
    // Those of the system or of a company's policy would reach the page, and through it the host.
    '--disable-extensions',
    // A page that comes back from the back-forward cache has lost its end of the bridge.
    '--disable-features=Translate,MediaRouter,OptimizationHints,BackForwardCache',
    // Any id will do: it makes the browser hide its own link addresses, menu entries and download bubble. Developer
    // tools go with them.
    ...(hasDevTools ? [] : ['--force-app-mode', `--app-id=${'a'.repeat(32)}`]),
    ...(debuggingPort ? [`--remote-debugging-port=${debuggingPort}`] : []),
    ...(isHeadless ? ['--headless=new'] : []),
    ...(!keepsProfile(surroundings) ? ['--incognito'] : []),
    // Left to itself, the browser asks once more to unlock the keychain that the user has just left locked.
    ...(platform === 'linux'
      ? [`--password-store=${keepsProfile(surroundings) ? 'gnome-libsecret' : 'basic'}`]
      : []),
    // Under Wayland the window would neither carry our name nor come to the front when asked.
    ...(platform === 'linux' && env.DISPLAY && !isHeadless ? ['--ozone-platform=x11'] : []),
    // The browser's sandbox refuses to run as root; the second flag hides the warning about that.
    ...(userId === 0 ? ['--no-sandbox', '--test-type'] : [])
  ];
}
