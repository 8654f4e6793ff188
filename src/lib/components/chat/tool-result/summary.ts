import { formatDuration, formatInteger } from '$lib/format';
import { m } from '$messages';

/** A member of a result, whatever the result is. */
const member = (parsed: unknown, name: string): unknown =>
  typeof parsed === 'object' && parsed !== null ? (parsed as Record<string, unknown>)[name] : undefined;

export function errorMessageOf(parsed: unknown): string | null {
  const error = member(parsed, 'error');
  return typeof error === 'string' ? error : null;
}

/** The stored table that the result names. */
export function extractIdOf(parsed: unknown): string | null {
  const id = member(parsed, 'extractId');
  return typeof id === 'string' && id ? id : null;
}

/** How many rows that table has, as far as the result tells. */
export function rowCountOf(parsed: unknown): number {
  const rows = member(parsed, 'rowCount');
  return typeof rows === 'number' ? rows : 0;
}

/** The agent got only a part of the rows that there are. */
export const hasMoreRows = (parsed: unknown): boolean => member(parsed, 'hasMore') === true;

export function durationOf(parsed: unknown): string {
  const duration = member(parsed, 'durationMs');
  return typeof duration === 'number' ? formatDuration(duration) : '';
}

/** The databases that answered. */
export function databaseOf(parsed: unknown): string {
  const databases = member(parsed, 'databases');
  const names = Array.isArray(databases)
    ? databases.map((database) => member(database, 'name'))
    : [member(parsed, 'database')];
  return names.filter((name) => typeof name === 'string' && name).join(', ');
}

/** What came back, in a few words; without the duration. */
export function summarizeResult(text: string, parsed: unknown, isError: boolean): string {
  const error = errorMessageOf(parsed);
  if (error !== null) return error;
  if (isError) return 'Failed';
  if (extractIdOf(parsed)) return summarizeExtract(parsed);
  return summarizeCatalogue(parsed) ?? `${formatInteger(text.length)} chars`;
}

function summarizeExtract(parsed: unknown): string {
  const rows = member(parsed, 'rowCount');
  const columns = member(parsed, 'columns');
  if (typeof rows !== 'number' || !Array.isArray(columns)) return m.chat_extract_summary_pending();
  return m.chat_extract_summary({ rows: formatInteger(rows), columns: formatInteger(columns.length) });
}

const lengthOf = (value: unknown): number => (Array.isArray(value) ? value.length : 0);
const countOf = (value: unknown): string => formatInteger(typeof value === 'number' ? value : 0);
const counted = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`;

/** A catalogue too large for the agent comes as a stub: its counts alone. */
function summarizeCatalogue(parsed: unknown): string | null {
  const isMongo = member(parsed, 'provider') === 'mongodb';
  const databases = member(parsed, 'databases');
  if (member(parsed, 'catalogStub') === true) {
    const databaseCount = formatInteger(lengthOf(databases));
    const collections = countOf(member(parsed, 'collectionCount'));
    const fields = countOf(member(parsed, 'columnsOmitted'));
    return isMongo
      ? m.chat_tool_result_catalog_stub_mongodb({ databases: databaseCount, collections, fields })
      : m.chat_tool_result_catalog_stub({ databases: databaseCount, tables: collections, columns: fields });
  }
  if (!isMongo || !Array.isArray(databases)) return null;
  const collections = databases.map((database) => lengthOf(member(database, 'collections')));
  const total = collections.reduce((sum, count) => sum + count, 0);
  return `${counted(databases.length, 'database')} · ${counted(total, 'collection')}`;
}
