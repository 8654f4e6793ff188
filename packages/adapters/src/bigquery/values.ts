/** A value as the client hands it over: plain, a list, a record by its fields, or in a type of its own. */
export type Cell = unknown;

/** A row for the agent. */
export const normalizeRow = (row: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(row).map(([name, cell]) => [name, unwrapCell(cell)]));

export function unwrapCell(cell: Cell): unknown {
  if (typeof cell !== 'object' || cell === null) return cell;
  if (Array.isArray(cell)) return cell.map(unwrapCell);
  // A record may have a field called `value` too.
  return isRecord(cell) ? normalizeRow(cell) : scalarOf(cell);
}

/** A value as one text, as the columns of a file hold it that have no better type. */
export function toStringCell(cell: Cell): string | null {
  if (cell === null || cell === undefined) return null;
  if (typeof cell !== 'object') return String(cell);
  const scalar = isRecord(cell) || Array.isArray(cell) ? cell : scalarOf(cell);
  return typeof scalar === 'object' ? JSON.stringify(scalar) : String(scalar);
}

const isRecord = (cell: object) => Object.getPrototypeOf(cell) === Object.prototype;

/**
 * What a typed value stands for: dates and whole numbers carry their text in `value`, bytes become Base64, and
 * exact decimals all their digits. Anything else stays as it is.
 */
function scalarOf(cell: object): unknown {
  if (Buffer.isBuffer(cell)) return cell.toString('base64');
  if ('value' in cell && typeof cell.value !== 'object') return cell.value;
  return 'toFixed' in cell ? (cell as { toFixed(): string }).toFixed() : cell;
}
