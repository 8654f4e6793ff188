import type { BodyRow } from '../../rows/bodyRows';
import { arrayEquals } from '../../utils/lists';

export interface RowIndex {
  ids: string[];
  indexOf: Map<string, number>;
}

/** The rows' ids and places. The list of ids stays the same object while they are the same. */
export function indexRows(rows: readonly BodyRow[], previous: string[]): RowIndex {
  const ids: string[] = [];
  const indexOf = new Map<string, number>();
  for (const { id } of rows) indexOf.set(id, ids.push(id) - 1);
  return { ids: arrayEquals(ids, previous) ? previous : ids, indexOf };
}

/** The elements of the rows that are mounted. */
export class MountedRows {
  readonly #elements = new Map<string, Element>();

  add(rowId: string, element: Element): void {
    this.#elements.set(rowId, element);
  }
  /** Forgets the element unless another has taken its id. */
  remove(rowId: string, element: Element): void {
    if (this.#elements.get(rowId) === element) this.#elements.delete(rowId);
  }
  find(rowId: string | undefined): Element | undefined {
    return rowId === undefined ? undefined : this.#elements.get(rowId);
  }
}
