import Monitor from '@lucide/svelte/icons/monitor';
import Moon from '@lucide/svelte/icons/moon';
import Sun from '@lucide/svelte/icons/sun';
import { resetMode, setMode } from 'mode-watcher';
import { THEMES } from '$lib/types/chat';
import { m } from '$messages';

export const themeConfig = {
  light: { icon: Sun, label: m.theme_light },
  dark: { icon: Moon, label: m.theme_dark },
  system: { icon: Monitor, label: m.theme_system }
};

/** As the menus list them. */
export const themes = THEMES.map((code) => ({ code, ...themeConfig[code] }));

/** Shows this window in the theme; any but "light" and "dark" follows the operating system. */
export function applyTheme(theme: string): void {
  if (theme === 'light' || theme === 'dark') setMode(theme);
  else resetMode();
}
