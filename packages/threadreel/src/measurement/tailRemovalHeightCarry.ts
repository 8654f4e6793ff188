export interface TailRemovalCarryResult {
  /** Heights to store for messages that took the place of removed ones. */
  carriedHeights: { id: string; height: number }[];
  /** Room to keep in place of the messages that just went, in px. */
  reserveHeight: number;
  shouldClearReserve: boolean;
  shouldSnapAfterClear: boolean;
}

export interface TailObservation {
  currentIds: readonly string[];
  getHeight: (id: string) => number | undefined;
  estimatedHeight: number;
  canCarryTailRemoval: boolean;
}

const NOTHING: TailRemovalCarryResult = {
  carriedHeights: [],
  reserveHeight: 0,
  shouldClearReserve: false,
  shouldSnapAfterClear: false
};

const startsWith = (ids: readonly string[], other: readonly string[]) =>
  ids.length >= other.length && other.every((id, index) => id === ids[index]);

/**
 * Bridges the moment between a streamed message that leaves the end of the list and the stored one that follows:
 * the room of the first is kept, and the second takes it over.
 */
export class TailRemovalHeightCarry {
  private previousIds: readonly string[] = [];
  private remainingIds: readonly string[] = [];
  private removedHeights: number[] = [];

  observe(observation: TailObservation): TailRemovalCarryResult {
    const { currentIds, getHeight, estimatedHeight, canCarryTailRemoval } = observation;
    const result = this.settlePending(currentIds, getHeight);
    const { previousIds } = this;
    this.previousIds = [...currentIds];

    const lostTail = previousIds.length > currentIds.length && startsWith(previousIds, currentIds);
    if (!lostTail || !canCarryTailRemoval) return result;
    const heights = previousIds.slice(currentIds.length).map((id) => getHeight(id) ?? estimatedHeight);
    const reserveHeight = heights.reduce((sum, height) => sum + height, 0);
    if (reserveHeight <= 0) return result;
    this.remainingIds = this.previousIds;
    this.removedHeights = heights;
    return { ...NOTHING, reserveHeight };
  }

  /** Forgets a removal whose replacement no longer counts. */
  clear(): void {
    this.remainingIds = [];
    this.removedHeights = [];
  }

  private settlePending(
    currentIds: readonly string[],
    getHeight: TailObservation['getHeight']
  ): TailRemovalCarryResult {
    const { remainingIds, removedHeights } = this;
    if (removedHeights.length === 0) return NOTHING;
    if (!startsWith(currentIds, remainingIds)) {
      this.clear();
      return { ...NOTHING, shouldClearReserve: true, shouldSnapAfterClear: true };
    }
    if (currentIds.length === remainingIds.length) return NOTHING;
    this.clear();
    const carriedHeights = currentIds
      .slice(remainingIds.length, remainingIds.length + removedHeights.length)
      .map((id, index) => ({ id, height: removedHeights[index] }))
      .filter(({ id }) => getHeight(id) === undefined);
    return { ...NOTHING, carriedHeights, shouldClearReserve: true };
  }
}
