import pg from 'pg';
import type { FieldDef } from 'pg';
import * as kinds from '../sql/columns.ts';
import type { ColumnKind, ResultColumn } from '../sql/columns.ts';

const NUMERIC = 1700;

/** Type ids are fixed numbers of the server; each comes with the id of the list of that type. */
const KINDS: [id: number, listId: number, kind: () => ColumnKind][] = [
  [16, 1000, () => kinds.boolean],
  [17, 1001, () => kinds.bytes],
  [20, 1016, () => kinds.integer],
  [21, 1005, () => kinds.integer],
  [23, 1007, () => kinds.integer],
  [26, 1028, () => kinds.integer],
  [114, 199, () => kinds.json],
  [700, 1021, () => kinds.double],
  [701, 1022, () => kinds.double],
  [1082, 1182, () => calendar(kinds.date)],
  [1114, 1115, () => calendar(kinds.timestamp)],
  [1184, 1185, () => calendar(kinds.zonedTimestamp)],
  [NUMERIC, 1231, kinds.decimal],
  [3802, 3807, () => kinds.json]
];
/** Lists whose elements are told as text: char, name, text, bpchar, varchar, time, inet, uuid and their like. */
const TEXT_LISTS = [1002, 1003, 1009, 1014, 1015, 1040, 1041, 651, 791, 1183, 1187, 1270, 2951];

// The driver's parser of text[] gives the elements of any list as they are written.
const parseList = (raw: string): unknown => pg.types.getTypeParser(1009 as never, 'text')(raw);

const textList = () => kinds.list(parseList, kinds.text);

const kindOf = new Map<number, () => ColumnKind>([
  ...KINDS.map(([id, , kind]) => [id, kind] as const),
  ...KINDS.map(([, listId, kind]) => [listId, () => kinds.list(parseList, kind())] as const),
  ...TEXT_LISTS.map((listId) => [listId, textList] as const)
]);

/** `ownLists` holds the ids of further types that are lists. */
export function resultColumns(fields: FieldDef[], ownLists: string[]): ResultColumn[] {
  const names = kinds.distinctNames(fields.map((field) => field.name));
  return fields.map(({ dataTypeID: id, dataTypeModifier: width }, index) => {
    const kind = kindOf.get(id) ?? (ownLists.includes(String(id)) ? textList : () => kinds.text);
    const isComputed = id === NUMERIC && width < 0;
    return { ...(isComputed ? kinds.decimal({ mayBeQuotient: true }) : kind()), name: names[index] };
  });
}

/**
 * "infinity" and years of six digits are more than readers of the file can show: the type would take them, as an
 * extreme number, so a column that has seen one stays text.
 */
function calendar(kind: ColumnKind): ColumnKind {
  let isText = false;
  return {
    ...kind,
    toText(raw) {
      isText ||= /^-?infinity$|^\d{6}/.test(raw as string);
      return markEra(raw);
    },
    storedAs: () => (isText ? 'VARCHAR' : kind.storedAs())
  };
}

/** The conversion engine reads "(BC)" behind the day, and takes a "BC" at the end for nothing at all. */
function markEra(raw: kinds.RawValue): string {
  const value = raw as string;
  return value.endsWith('BC') ? value.replace(/^(\S+)(.*) BC$/, '$1 (BC)$2') : value;
}
