import { createContext } from 'svelte';

const COOKIE = 'sidebar:state';
const COOKIE_MAX_AGE_S = 604_800;

export class SidebarState {
  open = $state(true);
  /** The window never counts as narrow, so the sidebar never turns into a sheet. */
  readonly isMobile = false;

  setOpen(open: boolean) {
    this.open = open;
    document.cookie = `${COOKIE}=${open}; path=/; max-age=${COOKIE_MAX_AGE_S}; samesite=lax`;
  }

  toggle() {
    this.setOpen(!this.open);
  }

  /** Takes over the state that the last visit left in the cookie. */
  restore() {
    this.open = !document.cookie.split('; ').includes(`${COOKIE}=false`);
  }
}

export const [useSidebar, provideSidebar] = createContext<SidebarState>();

/** Ctrl+B or Cmd+B, by the key's place where the layout writes no Latin letters. */
export function isSidebarShortcut(event: KeyboardEvent): boolean {
  if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return false;
  return event.key.toLowerCase() === 'b' || (event.code === 'KeyB' && event.key > '\x7f');
}
