import { createContext } from 'svelte';
import { shortcutKey } from '$lib/utils/shortcutKey';

export const SIDEBAR_COOKIE = 'sidebar:state';
const COOKIE_MAX_AGE_S = 604_800;

export class SidebarState {
  open = $state(true);

  constructor(initiallyOpen: boolean) {
    this.open = initiallyOpen;
  }

  setOpen(open: boolean) {
    this.open = open;
    document.cookie = `${SIDEBAR_COOKIE}=${open}; path=/; max-age=${COOKIE_MAX_AGE_S}; samesite=lax`;
  }

  toggle() {
    this.setOpen(!this.open);
  }
}

export const [useSidebar, provideSidebar] = createContext<SidebarState>();

/** Ctrl+B or Cmd+B. */
export function isSidebarShortcut(event: KeyboardEvent): boolean {
  if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return false;
  return shortcutKey(event) === 'b';
}
