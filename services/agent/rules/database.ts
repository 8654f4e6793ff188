import { isDeepStrictEqual } from 'node:util';
import type { Connection, Id } from '../../documents.ts';
import type { Store } from '../../store.ts';
import { lookUpTables, readSchema, type DatabaseInfo, type Schema } from '../catalogue.ts';
import type { Turn } from '../turn.ts';
import type { Mention, Place } from './mentions.ts';
import {
  findPeople,
  partsOfNames,
  recognizeParts,
  recognizeValues,
  unknownRuns,
  type StoredValue
} from './storedValues.ts';
import { decoded, readCodes } from './codes.ts';
import { findDays } from './days.ts';
import { isFreeText, isNameOf, nameOf } from './conventions/labels.ts';
import { createPipelineWriter } from './pipeline.ts';
import { spellOut } from './spelledOut.ts';
import { createWriter, MOST_SPELLED, type Statement, type StatementWriter } from './statement.ts';

export interface ReadResult {
  records: Record<string, unknown>[];
  hasMore: boolean;
}
type Outcome<Result> = Result | { error: string };

/** For how long what was learned of a database serves the same conversation. */
const MEMORY = 30 * 60_000;
/** Columns whose values are looked up for words that nothing else explains. */
const MOST_PLACES = 40;

/** A database as one answer gets to know it. */
export interface Database {
  schema: Schema;
  /** Null where its way of writing statements isn't known. */
  writer: StatementWriter | null;
  read(statement: Statement): Promise<Outcome<ReadResult>>;
  /** Looks in the data for what the question names and no table or column is called. */
  recognize(mentions: Mention[]): Promise<Mention[]>;
}

/** Of too many, what things are called, and then what the largest tables say. */
function mostUsed(places: Place[]): Place[] {
  const rank = ({ table, column }: Place) =>
    (column.name === nameOf(table) ? 1e12 : 0) + (table.rowCount ?? 0);
  return places.length > MOST_PLACES
    ? places.toSorted((a, b) => rank(b) - rank(a)).slice(0, MOST_PLACES)
    : places;
}

export async function openDatabase(
  turn: Turn,
  { store, clock }: { store: Store; clock: () => number },
  { _id: connectionId, type }: Connection
): Promise<Outcome<Database>> {
  const memory = createMemory(turn, store, clock() - MEMORY);
  const info =
    memory<DatabaseInfo>('get_database_info', (input) => input.connectionId === connectionId) ??
    (await lookUpTables(turn, store, connectionId));
  if ('error' in info) return info;
  const isMongodb = type === 'mongodb';
  const inputOf = ({ query, limit }: Statement) => ({ connectionId, ...query, limit });
  const read = (statement: Statement) => turn.callDesktop<ReadResult>('read', inputOf(statement));

  /** Once for all questions of a conversation. */
  const readOnce = async (statement: Statement) =>
    memory<ReadResult>('read', (input) => isDeepStrictEqual(input, inputOf(statement))) ??
    (await read(statement));

  const plain = isMongodb ? null : createWriter(type, readSchema(info));
  const { info: dated, known } = plain ? await findDays(info, plain, readOnce) : { info };
  const schema = withoutViews(readSchema(isMongodb ? info : spellOut(dated)));
  const writer = isMongodb ? createPipelineWriter(schema) : createWriter(type, schema);
  if (writer && !isMongodb) await readCodes(schema, writer, readOnce, known);
  const texts = schema.tables.flatMap((table) =>
    table.columns.filter(({ kind }) => kind === 'text').map((column) => ({ table, column }))
  );

  async function readValues(places: Place[], statement: Statement): Promise<StoredValue[]> {
    const result = await readOnce(statement);
    if ('error' in result) return [];
    const found = result.records.flatMap(({ place, value, total }) =>
      typeof value === 'string' ? { place: places[Number(place)], value, total: Number(total ?? 1) } : []
    );
    return found.sort((a, b) => (a.value < b.value ? -1 : 1));
  }

  return {
    schema,
    writer,
    read,

    async recognize(mentions) {
      const runs = unknownRuns(mentions);
      if (runs.length === 0) return mentions;
      const places = mostUsed(texts.filter((place) => !isFreeText(place)));
      const categories = places.length > 0 ? await readValues(places, writer!.categories(places)) : [];
      // Of a column with many values, not all are among the categories; each word is looked up everywhere.
      const named = mostUsed(texts);
      const said = [...new Set(runs.flatMap((run) => [run.said, run.raw]))].slice(0, 20);
      const spelled = named.length > 0 ? await readValues(named, writer!.spelledLike(named, said)) : [];
      const stored = [...spelled, ...decoded(texts), ...categories];
      const read = findPeople(recognizeValues(mentions, stored), schema);
      const parts = partsOfNames(read);
      const names = mostUsed(
        texts.filter((place) => isNameOf(place) || /\bmodel$/.test(place.column.meaning))
      );
      if (parts.length === 0 || names.length === 0) return read;
      const rarest = [...new Set(parts.flatMap((part) => part.rarest))];
      const alike = await readValues(names, writer!.spelledLike(names, rarest, true));
      // Where there are more, some would be missing.
      const isWhole = ({ place }: StoredValue) =>
        alike.filter((each) => each.place === place).length < MOST_SPELLED;
      return recognizeParts(read, parts, alike.filter(isWhole), schema);
    }
  };
}

/** They only repeat what the tables hold, often summed up. */
function withoutViews({ tables, references }: Schema): Schema {
  const own = tables.filter(({ isView }) => !isView);
  if (own.length === 0) return { tables, references };
  return { tables: own, references: references.filter(({ from, to }) => !from.isView && !to.isView) };
}

/** Finds what the same call gave earlier in the conversation, while that is fresh. */
function createMemory(turn: Turn, store: Store, since: number) {
  const isRecent = (row: { _id: Id; conversationId: Id; _creationTime: number }) =>
    row.conversationId === turn.conversation._id && row._id !== turn.messageId && row._creationTime > since;
  const earlier = store.list('conversationMessages', isRecent).flatMap(({ blocks = [] }) => blocks);

  return function recall<Result>(toolName: string, fits: (input: any) => boolean): Result | null {
    const blocks = [...earlier, ...turn.said];
    const { toolCallId } =
      blocks.findLast(
        (block) => block.type === 'tool_use' && block.toolName === toolName && fits(JSON.parse(block.text))
      ) ?? {};
    const result = blocks.find((block) => block.type === 'tool_result' && block.toolCallId === toolCallId);
    const known = result && toolCallId ? JSON.parse(result.text) : null;
    return known && !known.error ? known : null;
  };
}
