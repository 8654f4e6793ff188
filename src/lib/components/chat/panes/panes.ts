import type { ChatMessage } from '$lib/types/chat';
import { RETAINED_BUDGET } from '$lib/chat/conversationWorkspace.svelte';
import { createPaneHolds, type PaneHolds } from '$lib/chat/paneActivity';

/** What the page shows of one conversation. */
export interface PaneSnapshot {
  id: string;
  /** The workspace's. */
  epoch: number;
  title: string;
  messages: ChatMessage[];
  /** Of the question that is on its way, if any. */
  sentId?: string;
  organizationId: string;
  currentUserId?: string;
  /** By the stored message's id. */
  savedShareIds: Map<string, string>;
  followUpsDisabled: boolean;
}

export interface PaneSize {
  width: number;
  height: number;
}

export interface PaneEntry {
  /** The latest one; that of a hidden pane stays as it was. */
  snapshot: PaneSnapshot;
  /** Nothing went on in the conversation. */
  retainable: boolean;
  holds: PaneHolds;
  /** Set in a pane that waits for the user's return. */
  parkedSize?: PaneSize;
}

export interface PaneSources {
  activeId: string;
  epoch: number;
  /** The conversations that may keep a pane, the most wanted first. */
  allowedIds: string[];
  /** Of the conversation on screen, once there is something to show. */
  current: PaneSnapshot | null;
  retainable: boolean;
  /** The conversation on screen can't be shown any more. */
  dropActive: boolean;
}

/**
 * The panes after a change. `leftId` names the conversation that was on screen before, if it is another one now; its
 * pane stays only when `measure` gives its size.
 */
export function updatePanes(
  entries: PaneEntry[],
  { activeId, epoch, allowedIds, current, retainable, dropActive }: PaneSources,
  leftId: string | null,
  measure: (entry: PaneEntry) => PaneSize | null
): PaneEntry[] {
  const isShown = current?.id === activeId && current.epoch === epoch;
  const next = entries.flatMap((entry) => {
    const { id } = entry.snapshot;
    const isWanted = id === activeId ? !dropActive : allowedIds.includes(id);
    if (entry.snapshot.epoch !== epoch || !isWanted) return [];
    if (id === activeId) return isShown ? { snapshot: current, retainable, holds: entry.holds } : entry;
    if (id !== leftId) return entry;
    const parkedSize = entry.retainable && measure(entry);
    return parkedSize ? { ...entry, parkedSize } : [];
  });
  if (isShown && !next.some(({ snapshot }) => snapshot.id === activeId))
    next.push({ snapshot: current, retainable, holds: createPaneHolds() });

  if (next.length <= RETAINED_BUDGET) return next;
  const kept = [activeId, ...allowedIds.slice(0, RETAINED_BUDGET - 1)];
  return next.filter(({ snapshot }) => kept.includes(snapshot.id));
}
