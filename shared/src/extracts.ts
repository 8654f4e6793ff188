export const EXTRACT_COLUMN_TYPES = [
  'integer',
  'number',
  'string',
  'boolean',
  'date',
  'object',
  'unknown'
] as const;
export type ExtractColumnType = (typeof EXTRACT_COLUMN_TYPES)[number];

export interface ColumnDescriptor {
  key: string;
  type: ExtractColumnType;
}

/** Two versions are compared row by row only when neither has more rows. */
export const EXTRACT_COMPARE_ROW_CAP = 10_000;

export interface ExtractSchema {
  columns: ColumnDescriptor[];
  rowCount: number;
}

export interface ExtractSchemaDiff {
  addedColumns: ColumnDescriptor[];
  removedColumns: ColumnDescriptor[];
  retypedColumns: { key: string; from: ExtractColumnType; to: ExtractColumnType }[];
  rowCountDelta: number;
  identical: boolean;
}

/** By key; one that comes twice has its first place and its last type. */
const typesOf = ({ columns }: ExtractSchema) => new Map(columns.map(({ key, type }) => [key, type]));

/** What changed from `a`, the older version, to `b`. A column is known by its key. */
export function diffExtractSchemas(a: ExtractSchema, b: ExtractSchema): ExtractSchemaDiff {
  const [before, after] = [typesOf(a), typesOf(b)];
  const missingIn = (other: Map<string, unknown>, types: Map<string, ExtractColumnType>) =>
    [...types].filter(([key]) => !other.has(key)).map(([key, type]) => ({ key, type }));
  const addedColumns = missingIn(before, after);
  const removedColumns = missingIn(after, before);
  const retypedColumns = [...after].flatMap(([key, to]) => {
    const from = before.get(key);
    return from === undefined || from === to ? [] : [{ key, from, to }];
  });
  const rowCountDelta = b.rowCount - a.rowCount;
  const changes = addedColumns.length + removedColumns.length + retypedColumns.length;
  return {
    addedColumns,
    removedColumns,
    retypedColumns,
    rowCountDelta,
    identical: changes === 0 && rowCountDelta === 0
  };
}

/** Keys that both versions have, in the order of `a`. */
export function sharedColumnKeys(a: ColumnDescriptor[] = [], b: ColumnDescriptor[] = []): string[] {
  const keys = new Set(b.map((column) => column.key));
  return a.map((column) => column.key).filter((key) => keys.has(key));
}

/** Every key of both versions, those of `a` first. */
export function unionColumnKeys(a: ColumnDescriptor[] = [], b: ColumnDescriptor[] = []): string[] {
  return [...new Set([...a, ...b].map((column) => column.key))];
}
