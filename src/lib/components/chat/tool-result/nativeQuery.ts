import { formatDialect, sql } from 'sql-formatter';
import { RUN_CODE_TOOL_NAME } from '$lib/chat/resultPresentation';
import { isRecord } from '$lib/utils/json';
import { toJson } from '$lib/utils/json';

export interface QueryText {
  language: 'sql' | 'javascript' | 'python' | 'json';
  text: string;
}

/** Beyond it, laying a statement out would hold up the window. */
const LONGEST_SQL = 50_000;

const indented = (value: unknown): string => toJson(value, 2);

/** A find of a document database, as one would write it in its shell. */
function findCommand(collection: string, { filter, projection, sort, skip, limit }: Record<string, unknown>) {
  const fields = projection === undefined || projection === null || projection === '' ? [] : [projection];
  const steps = [
    `db.${collection}.find(${[filter ?? {}, ...fields].map(indented).join(', ')})`,
    typeof sort === 'object' && sort !== null && `.sort(${toJson(sort)})`,
    typeof skip === 'number' && skip > 0 && `.skip(${skip})`,
    typeof limit === 'number' && `.limit(${limit})`
  ];
  return steps.filter(Boolean).join('');
}

/** The tool's input as a command of the language it was meant for; null when there is none. */
export function buildNativeQuery(
  input: unknown,
  toolName: string | undefined,
  prettifySql: (sql: string) => string
): QueryText | null {
  if (!isRecord(input)) return null;
  const { operation, code, sql, collection, pipeline } = input;
  if (toolName === RUN_CODE_TOOL_NAME && typeof code === 'string') return { language: 'python', text: code };
  if (operation === 'query' && typeof sql === 'string') return { language: 'sql', text: prettifySql(sql) };
  if (typeof collection !== 'string' || !collection) return null;
  if (operation === 'aggregate' && Array.isArray(pipeline)) {
    return { language: 'javascript', text: `db.${collection}.aggregate(${indented(pipeline)})` };
  }
  if (!operation || operation === 'find') {
    return { language: 'javascript', text: findCommand(collection, input) };
  }
  return null;
}

/** The tool's input as shown and copied. */
export function describeQuery(
  input: unknown,
  text: string,
  toolName: string | undefined,
  prettifySql: (sql: string) => string
): QueryText {
  const native = buildNativeQuery(input, toolName, prettifySql);
  if (native) return native;
  return { language: 'json', text: typeof input === 'object' && input !== null ? indented(input) : text };
}

/** Enough for any line, and for the columns before the tables. */
const PREVIEW_LENGTH = 4000;
/** A long list of columns, with calls and texts in it, up to the tables that it is taken from. */
const COLUMN_LIST = /^(select )(?:[^()']|\([^()]*\)|'[^']*'){36,}?( from )/i;

/** The command in one line that says early on what it asks; empty for other inputs. */
export function queryPreview(input: unknown, toolName: string | undefined): string {
  const native = buildNativeQuery(input, toolName, (statement) => statement);
  if (!native || native.language === 'python') return '';
  const line = native.text.trimStart().slice(0, PREVIEW_LENGTH).replace(/\s+/g, ' ');
  return line.replace(COLUMN_LIST, '$1…$2');
}

/** Lays SQL out over lines. It remembers the last statement, which a card asks for again and again. */
export function createSqlPrettifier(): (statement: string) => string {
  let input = '';
  let output = '';
  return (statement) => {
    const trimmed = statement.trim();
    if (trimmed === input) return output;
    input = trimmed;
    output = trimmed.length > LONGEST_SQL ? trimmed : layOut(trimmed);
    return output;
  };
}

/** A sign at the end belongs to the number behind it. */
const OPERATOR = /[-+*/<>=|]*[*/<>=|]/g;
/** Texts that standard SQL ends elsewhere, or doesn't know. */
const PECULIAR_TEXT = /\\['"]|\$\w*\$/;
/** Nothing can be called so without quotes; other words that the layout takes for keywords may be names. */
const KEYWORDS = new Set(
  `all and as asc between by case cross delete desc distinct else end except exists from full group having in inner
  insert intersect into is join left like limit not null offset on or order outer over partition recursive right
  select set then union update using values when where with`.split(/\s+/)
);

/** What is peculiar to one database may not parse, or come out in pieces; such a statement stays as it was written. */
function layOut(statement: string): string {
  if (PECULIAR_TEXT.test(statement)) return statement;
  try {
    const laidOut = formatDialect(statement, { dialect: sql, keywordCase: 'upper', tabWidth: 2 });
    const operators = new Set(statement.match(OPERATOR));
    const isWhole = [...operators].every((operator) => laidOut.includes(operator));
    return (isWhole && keepWording(statement, laidOut)) || statement;
  } catch {
    return statement;
  }
}

/**
 * Takes from the layout only its lines and its keywords. A name in capitals is another name to some databases, and
 * `now ()` or `E 'a'` mean nothing to them. Null when the layout has changed more than spaces and capitals.
 */
function keepWording(statement: string, laidOut: string): string | null {
  const own = statement.replace(/\s+/g, '');
  const parts = laidOut.match(/\s+|[\p{L}\p{N}_$]+|[^]/gu) ?? [];
  if (own.toLowerCase() !== laidOut.replace(/\s+/g, '').toLowerCase()) return null;
  /** Places in `own` that a space stands before. */
  const gaps = new Set<number>();
  let place = 0;
  for (const part of statement.split(/\s+/)) gaps.add((place += part.length));

  let output = '';
  let word = '';
  place = 0;
  for (const [index, part] of parts.entries()) {
    if (/^\s/.test(part)) {
      const isCall =
        /^[('"]/.test(parts[index + 1] ?? '') && word !== '' && !KEYWORDS.has(word.toLowerCase());
      if (!isCall || gaps.has(place)) output += part;
      continue;
    }
    const written = own.slice(place, (place += part.length));
    output += KEYWORDS.has(part.toLowerCase()) ? part : written;
    word = /^[\p{L}\p{N}_$]/u.test(part) ? part : '';
  }
  return output;
}
