import * as kinds from '../sql/columns.ts';
import type { ColumnKind, RawValue, ResultColumn } from '../sql/columns.ts';
import type { OdbcColumn } from './odbc.ts';

/** Columns of a fixed length are filled up with blanks. */
const filledText: ColumnKind = {
  ...kinds.text,
  toJson: withoutFill,
  toText: withoutFill
};

function decimal(): ColumnKind {
  const kind = kinds.decimal({ mayBeQuotient: true });
  // ".50" is what the database makes of 0.50.
  const complete = (raw: RawValue) => (raw as string).replace(/^(-?)\./, '$10.');
  return {
    ...kind,
    toJson: (raw) => kind.toJson(complete(raw)),
    toText: (raw) => kind.toText!(complete(raw))
  };
}

const boolean: ColumnKind = { ...kinds.boolean, toJson: (raw) => raw === '1' };

/** By the type's number in ODBC; what is missing reads as text. */
const KINDS = new Map<number, () => ColumnKind>([
  ...[4, 5, -5, -6].map((type) => [type, () => kinds.integer] as const),
  ...[6, 7, 8].map((type) => [type, () => kinds.double] as const),
  ...[2, 3].map((type) => [type, decimal] as const),
  ...[-2, -3, -4, -98].map((type) => [type, () => kinds.bytes] as const),
  ...[1, -8, -95].map((type) => [type, () => filledText] as const),
  [-7, () => boolean],
  [91, () => kinds.date],
  [93, () => kinds.timestamp]
]);

export function resultColumns(columns: OdbcColumn[]): ResultColumn[] {
  const names = kinds.distinctNames(columns.map((column) => column.name));
  return columns.map(({ type }, index) => ({ ...(KINDS.get(type)?.() ?? kinds.text), name: names[index] }));
}

export const isBytes = ({ type }: OdbcColumn): boolean => KINDS.get(type)?.() === kinds.bytes;

function withoutFill(raw: RawValue): string {
  return (raw as string).replace(/(?<! ) +$/, '');
}
