export type Modifier = 'mod' | 'shift' | 'alt';

const APPLE: [Modifier, string][] = [
  ['alt', '⌥'],
  ['shift', '⇧'],
  ['mod', '⌘']
];
const OTHERS: [Modifier, string][] = [
  ['mod', 'Ctrl'],
  ['alt', 'Alt'],
  ['shift', 'Shift']
];

/** False during server rendering. */
export function isApplePlatform(): boolean {
  if (typeof document === 'undefined') return false;
  const { userAgentData, platform, userAgent } = navigator as Navigator & {
    userAgentData?: { platform?: string };
  };
  return /mac|iphone|ipad|ipod/i.test(userAgentData?.platform || platform || userAgent);
}

/** "Ctrl+Shift+L", or "⇧⌘L" where that is the custom. */
export function formatShortcut(modifiers: Modifier[], key: string): string {
  const isApple = isApplePlatform();
  const names = (isApple ? APPLE : OTHERS).filter(([modifier]) => modifiers.includes(modifier));
  return [...names.map(([, name]) => name), key].join(isApple ? '' : '+');
}
