export interface Box<T> {
  current: T;
}
export type ReadonlyBox<T> = Readonly<Box<T>>;
export type Getter<T> = () => T;

export function box<T>(initial: T): Box<T> {
  let value = $state.raw(initial);
  return {
    get current() {
      return value;
    },
    set current(next) {
      value = next;
    }
  };
}

export const readonlyBox = <T>(read: Getter<T>): ReadonlyBox<T> => ({
  get current() {
    return read();
  }
});

export const isStore = (value: unknown): boolean =>
  ((typeof value === 'object' && value !== null) || typeof value === 'function') &&
  typeof (value as { subscribe?: unknown }).subscribe === 'function';

export const isBox = (value: unknown): value is Box<unknown> =>
  typeof value === 'object' && value !== null && 'current' in value;

/** Reads a plain value, a getter and a box the same way. Anything else fails with `message`. */
export function toGetter<T>(
  value: unknown,
  isPlain: (value: unknown) => value is T,
  message: string
): Getter<T> {
  if (isStore(value)) throw new Error(message);
  if (isPlain(value)) return () => value;
  if (typeof value === 'function') return value as Getter<T>;
  if (isBox(value)) return () => value.current as T;
  throw new Error(message);
}

export type TableData<Item> = readonly Item[] | Getter<readonly Item[]> | ReadonlyBox<readonly Item[]>;

export const STORE_DATA_ERROR =
  'createTable: pass an array or a getter, e.g. createTable(() => items); Svelte stores are not accepted in version 7, see the migration guide.';

const isList = (value: unknown): value is readonly any[] => Array.isArray(value);

export const toDataGetter = <Item>(data: TableData<Item>): Getter<readonly Item[]> =>
  toGetter<readonly Item[]>(data, isList, STORE_DATA_ERROR);
