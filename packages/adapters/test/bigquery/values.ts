import {
  DuckDBTypeId as Type,
  type DuckDBDecimalType,
  type DuckDBListType,
  type DuckDBStructType,
  type DuckDBType
} from '@duckdb/node-api';

export interface Field {
  name: string;
  type: string;
  mode: 'NULLABLE' | 'REQUIRED' | 'REPEATED';
  fields?: Field[];
}

const TYPES: Partial<Record<Type, string>> = {
  [Type.TINYINT]: 'INTEGER',
  [Type.SMALLINT]: 'INTEGER',
  [Type.INTEGER]: 'INTEGER',
  [Type.BIGINT]: 'INTEGER',
  [Type.HUGEINT]: 'INTEGER',
  [Type.FLOAT]: 'FLOAT',
  [Type.DOUBLE]: 'FLOAT',
  [Type.BOOLEAN]: 'BOOLEAN',
  [Type.DATE]: 'DATE',
  [Type.TIME]: 'TIME',
  [Type.TIMESTAMP]: 'DATETIME',
  [Type.TIMESTAMP_TZ]: 'TIMESTAMP',
  [Type.BLOB]: 'BYTES'
};

export function fieldOf(name: string, type: DuckDBType, mode: Field['mode'] = 'NULLABLE'): Field {
  if (type.alias === 'JSON') return { name, type: 'JSON', mode };
  switch (type.typeId) {
    case Type.LIST:
      return fieldOf(name, (type as DuckDBListType).valueType, 'REPEATED');
    case Type.STRUCT: {
      const { entryNames, entryTypes } = type as DuckDBStructType;
      return {
        name,
        type: 'RECORD',
        mode,
        fields: entryNames.map((each, i) => fieldOf(each, entryTypes[i]))
      };
    }
    case Type.DECIMAL:
      return { name, type: (type as DuckDBDecimalType).scale > 9 ? 'BIGNUMERIC' : 'NUMERIC', mode };
    default:
      return { name, type: TYPES[type.typeId] ?? 'STRING', mode };
  }
}

/** A value as it travels: as text, whatever its type. */
export function cellOf(value: any, { type, mode, fields }: Field): { v: unknown } {
  if (mode === 'REPEATED')
    return { v: (value?.items ?? []).map((item: any) => cellOf(item, { type, fields } as Field)) };
  if (value === null || value === undefined) return { v: null };
  if (type === 'RECORD')
    return {
      v: rowOf(
        fields!.map(({ name }) => value.entries[name]),
        fields!
      )
    };
  if (type === 'TIMESTAMP') return { v: String(value.micros) };
  if (type === 'DATETIME') return { v: String(value).replace(' ', 'T') };
  if (type === 'BYTES') return { v: Buffer.from(value.bytes).toString('base64') };
  return { v: String(value) };
}

export const rowOf = (values: readonly unknown[], fields: readonly Field[]) => ({
  f: fields.map((field, index) => cellOf(values[index], field))
});
