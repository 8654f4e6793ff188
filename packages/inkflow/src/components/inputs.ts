import type { Token } from '../tokens';

/** What a renderer receives, by name. */
export type Inputs = Readonly<Record<string, unknown>>;

export const NO_EXTRA_PROPS: Inputs = Object.freeze({});

/** What the tokens inside a list or a table don't inherit from it. */
export const LIST_CHILD_VOLATILE: ReadonlySet<string> = new Set(['items', 'raw', 'text', 'tokens', 'type']);
export const TABLE_CHILD_VOLATILE: ReadonlySet<string> = new Set([
  'align',
  'raw',
  'text',
  'header',
  'rows',
  'tokens',
  'type'
]);

/** The fields that say how a token is drawn. No renderer sees them, and nothing below inherits them. */
const STRUCTURE: ReadonlySet<string> = new Set(['type', 'tokens', 'header', 'rows', 'ordered']);

/** A token's own fields over what it inherits. */
export function mergeInputs(inherited: Inputs, token: Token, extra: Inputs = NO_EXTRA_PROPS): Inputs {
  const inputs: Record<string, unknown> = { ...inherited };
  for (const name of Object.keys(token)) if (!STRUCTURE.has(name)) inputs[name] = token[name];
  return Object.assign(inputs, extra);
}

/**
 * The inputs without the volatile ones. While their values stay, so does the object: whoever inherits it is then
 * left alone when the token around them grows.
 */
export function pickChildRest(source: Inputs, volatile: ReadonlySet<string>, previous?: Inputs): Inputs {
  const picked = Object.fromEntries(Object.entries(source).filter(([name]) => !volatile.has(name)));
  if (!previous) return picked;
  const names = Object.keys(picked);
  const isUnchanged =
    names.length === Object.keys(previous).length &&
    names.every((name) => Object.hasOwn(previous, name) && previous[name] === picked[name]);
  return isUnchanged ? previous : picked;
}

/** `pickChildRest` for one token, which remembers what it gave last. */
export function createChildRest(volatile: ReadonlySet<string>): (source: Inputs) => Inputs {
  let previous: Inputs | undefined;
  return (source) => (previous = pickChildRest(source, volatile, previous));
}

/** The value under a key of the map's own; names from a document must not reach what every object has. */
export function own<T>(map: Readonly<Record<string, T>> | undefined, key: string | undefined): T | undefined {
  return map && key !== undefined && Object.hasOwn(map, key) ? map[key] : undefined;
}
