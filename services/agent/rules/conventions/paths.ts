import type { Reference, Schema, Table } from '../../catalogue.ts';
import { isPayer, isPerson } from './people.ts';

/** The ways from rows to those that they belong to. */

type Paths = Map<Table, Reference[]>;

const paths = new WeakMap<Schema, Map<Table, Paths>>();

/** The shortest way from rows to each that they belong to, the closest first. Every reading asks for it anew. */
export function pathsFrom(schema: Schema, from: Table): Paths {
  const known = paths.get(schema) ?? new Map<Table, Paths>();
  paths.set(schema, known);
  const found: Paths = known.get(from) ?? new Map([[from, []]]);
  if (known.has(from)) return found;
  known.set(from, found);
  // Who sold something stands with the sale; who looks after its customer is another. Where a captain lives is no port of
  // the ship.
  const rank = ({ to }: Reference) => (isPayer(to) ? 2 : isPerson(to) ? 1 : 0);
  const references = schema.references.toSorted((a, b) => rank(a) - rank(b));
  for (const [end, path] of found)
    for (const reference of references)
      if (reference.from === end && !found.has(reference.to)) {
        const same = schema.references.filter((each) => each.from === end && each.to === reference.to);
        found.set(reference.to, [...path, same.find(isPlain) ?? reference]);
      }
  return found;
}

const isPlain = ({ role, to, column }: Reference): boolean =>
  role === to.meaning && !/^(from|to)(_|[A-Z])/.test(column);

/** A flight has two airports, and neither is just its airport. */
export const isOneOfTwo = (step: Reference, { references }: Schema): boolean =>
  !isPlain(step) &&
  references.some((each) => each !== step && each.from === step.from && each.to === step.to);

/** An airport as a flight's list names it: "origin" and "destination" are not the same one. */
export const namedApart = (step: Reference, schema: Schema): Table =>
  isOneOfTwo(step, schema) || step.to === step.from
    ? { ...step.to, label: step.column.replace(/_?id$/i, '') }
    : step.to;

/** Null when the rows belong to none of that table. */
export const findPath = (schema: Schema, from: Table, to: Table): Reference[] | null =>
  pathsFrom(schema, from).get(to) ?? null;

/** How many steps it takes from rows to all of these tables; infinite when one is out of reach. */
export const distance = (schema: Schema, from: Table, to: Table[]): number =>
  to.reduce((sum, table) => sum + (findPath(schema, from, table)?.length ?? Infinity), 0);
