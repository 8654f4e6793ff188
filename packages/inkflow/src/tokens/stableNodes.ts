import type { Token } from './token';

type Fields = Record<string, unknown>;
type Node = object;
type NodeList = (Node | NodeList)[];

/**
 * Whether two token values look the same to every renderer. What can't be judged (a function, an instance
 * of a class) counts as different unless it is the very same value.
 */
export function isSemanticallyEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    return (
      Array.isArray(a) &&
      Array.isArray(b) &&
      a.length === b.length &&
      a.every((element, index) => isSemanticallyEqual(element, b[index]))
    );
  }
  return (
    hasPlainPrototype(a) && hasPlainPrototype(b) && areRecordsSemanticallyEqual(a as Fields, b as Fields)
  );
}

export function areRecordsSemanticallyEqual(previous: Fields, next: Fields): boolean {
  if (previous.type !== next.type || previous.raw !== next.raw || previous.text !== next.text) return false;
  return getComparedKeys(previous, next).every((key) => {
    const before = previous[key];
    const after = next[key];
    return typeof before !== 'function' && typeof after !== 'function' && isSemanticallyEqual(before, after);
  });
}

function getComparedKeys(previous: Fields, next: Fields): string[] {
  const before = Object.keys(previous);
  const after = Object.keys(next);
  const sameNames = before.length === after.length && before.every((key, index) => key === after[index]);
  return sameNames ? before : [...new Set([...before, ...after])];
}

function hasPlainPrototype(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Whether the previous node may stay on screen in place of the next one. */
export function isSameStableNode(previous: unknown, next: unknown): boolean {
  return isSemanticallyEqual(previous, next);
}

/** The previous node where it equals the next one, else the next one with its unchanged children reused. */
export function reuseStableNode<T extends object>(previous: object, next: T): T {
  if (isSameStableNode(previous, next)) return previous as T;
  let merged: Fields | undefined;
  for (const [name, value] of Object.entries(next)) {
    const before = (previous as Fields)[name];
    if (!isReusableStreamingNodeArray(before) || !isReusableStreamingNodeArray(value)) continue;
    const reused = reuseStableNodeArray(before, value);
    if (reused === value) continue;
    merged ??= { ...next } as Fields;
    merged[name] = reused;
  }
  return (merged as T | undefined) ?? next;
}

/** As `reuseStableNode`, for each place of a list; gives `next` itself when nothing could be reused. */
export function reuseStableNodeArray<T extends object>(previous: readonly object[], next: T[]): T[] {
  let merged: T[] | undefined;
  const shared = Math.min(previous.length, next.length);
  for (let index = 0; index < shared; index++) {
    const reused = reuseStableElement(previous[index], next[index]);
    if (reused === next[index]) continue;
    merged ??= [...next];
    merged[index] = reused;
  }
  return merged ?? next;
}

function reuseStableElement<T extends object>(previous: object, next: T): T {
  if (Array.isArray(previous) && Array.isArray(next))
    return reuseStableNodeArray(previous, next) as object as T;
  if (isReusableStreamingNode(previous) && isReusableStreamingNode(next))
    return reuseStableNode(previous, next);
  return next;
}

function isReusableStreamingNode(value: unknown): value is Node {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function isReusableStreamingNodeArray(value: unknown): value is NodeList {
  return (
    Array.isArray(value) &&
    value.every((element) => isReusableStreamingNode(element) || isReusableStreamingNodeArray(element))
  );
}

/**
 * Puts the previous roots into the freshly parsed `next`, up to the first that changed, and merges that one.
 * The first `identicalPrefixCount` roots are known to be the previous objects already.
 */
export function reuseStableTokenArrayInPlace(
  previous: readonly Token[],
  next: Token[],
  divergeAt: number,
  identicalPrefixCount: number
): Token[] {
  const reuseCount = Math.min(divergeAt, previous.length, next.length);
  for (let index = Math.min(identicalPrefixCount, reuseCount); index < reuseCount; index++) {
    next[index] = previous[index];
  }
  if (reuseCount < previous.length && reuseCount < next.length) {
    next[reuseCount] = reuseStableNode(previous[reuseCount], next[reuseCount]);
  }
  return next;
}

/** Reuses every unchanged part of the previous tree, wherever the change was. */
export function reuseStableTokenTree(previous: readonly Token[], next: Token[]): Token[] {
  return reuseStableNodeArray(previous, next);
}
