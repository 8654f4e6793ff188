import type { Component } from 'svelte';
import Bookmark from '@lucide/svelte/icons/bookmark';
import Database from '@lucide/svelte/icons/database';
import House from '@lucide/svelte/icons/house';
import Share2 from '@lucide/svelte/icons/share-2';
import { m } from '$messages';

export type AreaId = 'home' | 'saved' | 'shared' | 'connections';

/** A top-level part of the application. */
export interface NavArea {
  id: AreaId;
  label(): string;
  href: string;
  icon: Component<{ class?: string }>;
  /** Its colour in the theme. */
  hue: string;
  /** Only for administrators of the organization. */
  adminOnly?: true;
  match(url: URL): boolean;
}

const isBelow = (path: string, folder: string) => path === folder || path.startsWith(`${folder}/`);
const isConnectionsPath = ({ pathname }: URL) => pathname.startsWith('/connections');

export function isSharedPath({ pathname }: URL): boolean {
  return isBelow(pathname, '/shared');
}

const showsSaved = (url: URL) => url.searchParams.get('scope') === 'saved';

/** In the order of the rail. */
export const NAV_AREAS: NavArea[] = [
  {
    id: 'home',
    label: m.breadcrumb_home,
    href: '/',
    icon: House,
    hue: 'var(--area-home)',
    match: (url) => !isSharedPath(url) && !isConnectionsPath(url)
  },
  {
    id: 'saved',
    label: m.shared_saved,
    href: '/shared?scope=saved',
    icon: Bookmark,
    hue: 'var(--area-saved)',
    match: (url) => isSharedPath(url) && showsSaved(url)
  },
  {
    id: 'shared',
    label: m.shared_with_me,
    href: '/shared',
    icon: Share2,
    hue: 'var(--area-shared)',
    match: (url) => isSharedPath(url) && !showsSaved(url)
  },
  {
    id: 'connections',
    label: m.breadcrumb_connections,
    href: '/connections',
    icon: Database,
    hue: 'var(--area-connections)',
    adminOnly: true,
    match: isConnectionsPath
  }
];

/** The area that an address belongs to; the only place where that is decided. */
export function parseActiveArea(url: URL): AreaId {
  return NAV_AREAS.find(({ match }) => match(url))?.id ?? 'home';
}
