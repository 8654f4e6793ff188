import type { DashboardNestedTab, DashboardTab } from '@halcyr/shared/python-dashboards';

/** "GRID-001" */
export const numbered = (kind: string, number: number): string =>
  `${kind}-${String(number).padStart(3, '0')}`;
export const figureLabel = (fig: number): string => numbered('FIG', fig);

interface TabGroup {
  id: string;
  tabs: readonly (DashboardTab | DashboardNestedTab)[];
}

/** The tabs at the top and those of each box that has some. */
export function tabGroups(tabs: readonly DashboardTab[]): TabGroup[] {
  if (tabs.length === 0) return [];
  const boxes = tabs.flatMap(({ grids }) => grids.flatMap((grid) => grid.boxes));
  const nested = boxes.flatMap((box) => ('tabs' in box ? { id: `nested:${box.id}`, tabs: box.tabs } : []));
  return [{ id: 'top', tabs }, ...nested];
}

/** Where a key leads from the tab at `index`; null for a key that means nothing here. */
export function targetOfKey(key: string, index: number, count: number, isRtl: boolean): number | null {
  const forwards = isRtl ? 'ArrowLeft' : 'ArrowRight';
  const backwards = isRtl ? 'ArrowRight' : 'ArrowLeft';
  if (key === 'Home') return 0;
  if (key === 'End') return count - 1;
  if (key === forwards) return (index + 1) % count;
  return key === backwards ? (index - 1 + count) % count : null;
}
