import { randomBytes } from 'node:crypto';
import type { Documents, DocumentType, Id, Stored } from './documents.ts';
import { openStoreFile, type Tables } from './storeFile.ts';

type Draft<D> = Omit<D, keyof Stored> & Partial<Stored>;
/** Fields to change; `undefined` removes one. */
export type Patch<D> = { [K in Exclude<keyof D, keyof Stored>]?: D[K] | undefined };
interface Change {
  touched: Set<DocumentType>;
  undo: (() => void)[];
}

/** Documents are never changed in place: a patch puts a new object where the old one was. */
export interface Store {
  get<T extends DocumentType>(type: T, id: Id): Documents[T] | null;
  /** Those that match, oldest first. */
  list<T extends DocumentType>(type: T, matches?: (document: Documents[T]) => boolean): Documents[T][];
  insert<T extends DocumentType>(type: T, draft: Draft<Documents[T]>): Documents[T];
  /** Throws when the document is gone. */
  patch<T extends DocumentType>(type: T, id: Id, fields: Patch<Documents[T]>): Documents[T];
  delete(type: DocumentType, id: Id): void;
  /** Runs the writes of `work` as one change: all of them or, when it throws, none. */
  transact<R>(work: () => R): R;
  /** Tells after each change which document types it touched, until the returned function is called. */
  onChange(listener: (types: ReadonlySet<DocumentType>) => void): () => void;
  /** Writes what is not on disk yet and stops writing. */
  close(): void;
}

export interface StoreOptions {
  /** Where the documents outlive the process; absent, they don't. */
  file?: string;
  clock?: () => number;
}

const SAVE_DELAY = 500;
const RETRY_DELAY = 5_000;

export function createStore({ file, clock = Date.now }: StoreOptions = {}): Store {
  const stored = file ? openStoreFile(file) : null;
  const tables: Tables = stored?.tables ?? {};
  /** Those that the disk doesn't have as they are. */
  const unsaved = new Map<Id, DocumentType>();
  const listeners = new Set<(types: ReadonlySet<DocumentType>) => void>();
  let running: Change | null = null;
  let saveTimer: NodeJS.Timeout | undefined;
  let lastCreation = 0;

  function table<T extends DocumentType>(type: T): Map<Id, Documents[T]> {
    return (tables[type] ??= new Map() as Tables[T]) as Map<Id, Documents[T]>;
  }

  function put<T extends DocumentType>(type: T, id: Id, document: Documents[T] | undefined): void {
    const rows = table(type);
    const before = rows.get(id);
    const set = (value: Documents[T] | undefined) => {
      if (value) rows.set(id, value);
      else rows.delete(id);
    };
    transact(() => {
      running!.touched.add(type);
      unsaved.set(id, type);
      running!.undo.push(() => set(before));
      set(document);
    });
  }

  function transact<R>(work: () => R): R {
    if (running) return work();
    const change: Change = { touched: new Set(), undo: [] };
    running = change;
    let result: R;
    try {
      result = work();
    } catch (error) {
      change.undo.reverse().forEach((undo) => undo());
      throw error;
    } finally {
      running = null;
    }
    if (change.touched.size > 0) {
      if (stored) saveTimer ??= setTimeout(save, SAVE_DELAY).unref();
      for (const listener of [...listeners]) listener(change.touched);
    }
    return result;
  }

  function save(): void {
    clearTimeout(saveTimer);
    saveTimer = undefined;
    try {
      stored!.save([...unsaved].map(([id, type]) => [type, id, table(type).get(id) ?? null]));
      unsaved.clear();
    } catch (error) {
      // A full disk may have room again; the services go on meanwhile.
      console.error('Documents could not be saved:', String(error));
      saveTimer = setTimeout(save, RETRY_DELAY).unref();
    }
  }

  return {
    get: (type, id) => table(type).get(id) ?? null,
    list<T extends DocumentType>(type: T, matches: (document: Documents[T]) => boolean = () => true) {
      const rows: Documents[T][] = [...table(type).values()];
      return rows.filter(matches).sort((a, b) => a._creationTime - b._creationTime);
    },
    insert(type, draft) {
      // Two documents of one millisecond keep their order.
      lastCreation = Math.max(clock(), lastCreation + 0.001);
      const document = {
        _id: randomBytes(16).toString('hex'),
        _creationTime: lastCreation,
        ...draft
      } as unknown as Documents[typeof type];
      put(type, document._id, document);
      return document;
    },
    patch(type, id, fields) {
      const before = table(type).get(id);
      if (!before) throw new Error(`No ${type} document has the id ${id}.`);
      const after = { ...before, ...fields };
      for (const key of Object.keys(fields) as (keyof typeof after)[])
        if (after[key] === undefined) delete after[key];
      put(type, id, after);
      return after;
    },
    delete(type, id) {
      if (table(type).has(id)) put(type, id, undefined);
    },
    transact,
    onChange(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    close() {
      if (saveTimer) save();
    }
  };
}
