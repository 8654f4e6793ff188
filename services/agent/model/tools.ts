import { PYTHON_RESULT_LIMITS as LIMITS } from '@halcyr/shared/python-visuals';
import { tool, type ToolSet } from 'ai';
import { z } from 'zod';
import type { Connection } from '../../documents.ts';
import type { Store } from '../../store.ts';
import { lookUpTables, type DatabaseInfo } from '../catalogue.ts';
import type { Turn } from '../turn.ts';
import { drawChart, numberOf, showVisuals } from '../visuals.ts';

type Row = Record<string, unknown>;
interface ReadResult {
  records: Row[];
  hasMore: boolean;
}

/** What one result may add to what the model reads, in characters. */
const LONGEST_RESULT = 30_000;

const statement = z.string().describe('One SQL statement that only reads.');
const documentQuery = {
  collection: z.string(),
  database: z.string().optional(),
  filter: z.looseObject({}).optional(),
  projection: z.looseObject({}).optional(),
  sort: z.looseObject({}).optional(),
  pipeline: z.array(z.looseObject({})).optional().describe('An aggregation, in place of a filter.')
};

/** The desktop's own arguments, as far as these databases know them. */
function queryOf(connections: Connection[]): z.ZodRawShape {
  const documents = connections.filter(({ type }) => type === 'mongodb').length;
  if (documents === 0) return { sql: statement };
  if (documents === connections.length) return documentQuery;
  return { sql: statement.optional(), ...documentQuery, collection: z.string().optional() };
}

function operationOf(input: Row): string {
  if (input.sql !== undefined) return 'query';
  return input.pipeline === undefined ? 'find' : 'aggregate';
}

const figures = z.object({
  charts: z
    .array(
      z.object({
        title: z.string(),
        result: z.int().describe('Number of the read result that holds the rows.'),
        x: z.string().describe('Column along the axis, in the order of the rows.'),
        y: z.array(z.string()).min(1).max(LIMITS.seriesMax).describe('Number columns to draw.'),
        type: z.enum(['bar', 'line', 'scatter']),
        xLabel: z.string().optional(),
        yLabel: z.string().optional(),
        colorBy: z
          .string()
          .optional()
          .describe(`Column of at most ${LIMITS.colorGroupsMax} values that parts the rows by color.`),
        isStacked: z.boolean().optional()
      })
    )
    .max(LIMITS.visualsMax)
    .optional(),
  keyFigures: z
    .array(
      z.object({
        title: z.string(),
        result: z.int().describe('Number of the read result that holds the value in its first row.'),
        column: z.string(),
        format: z.enum(['number', 'currency', 'percent']).describe('A percent value is a fraction.'),
        currency: z.string().optional().describe('ISO code, for a currency only.'),
        decimals: z.int().min(0).max(LIMITS.decimalsMax).optional(),
        comparedTo: z
          .object({
            column: z.string().describe('Earlier value in the same row.'),
            label: z.string(),
            isRiseGood: z.boolean()
          })
          .optional()
      })
    )
    .max(LIMITS.visualsMax)
    .optional()
});

const choice = z.object({
  label: z.string().min(1).max(200),
  description: z.string().max(300).describe('May be empty.')
});

export const questionsSchema = z.object({
  questions: z
    .array(
      z.object({
        question: z.string().min(1).max(300),
        header: z.string().min(1).max(12).describe('One short word.'),
        multiSelect: z.boolean(),
        options: z.array(choice).min(2).max(4)
      })
    )
    .min(1)
    .max(4)
});

export const ASK_USER = 'ask_user';

/** What the model may call. Nothing runs by itself: the answerer runs the calls, so that they stand in order. */
export function describeTools(connections: Connection[], canPromptUser: boolean): ToolSet {
  const asking: ToolSet = canPromptUser
    ? {
        [ASK_USER]: tool({
          description:
            'Ask the user to choose, when the answer depends on something that neither the data nor the conversation tells. Call it alone.',
          inputSchema: questionsSchema
        })
      }
    : {};
  if (connections.length === 0) return asking;
  const connectionId = z.enum(connections.map(({ _id }) => _id));
  const query = { connectionId, ...queryOf(connections) };
  return {
    get_database_info: tool({
      description: 'List the tables or collections of a database with their columns, types and keys.',
      inputSchema: z.object({
        connectionId,
        matching: z
          .string()
          .optional()
          .describe('Only tables whose name holds this text, in a large database.')
      })
    }),
    read: tool({
      description: 'Run a query and get its rows. The user sees them as a table too.',
      inputSchema: z.object({ ...query, limit: z.int().min(1).max(1000).describe('Rows at most.') })
    }),
    extract: tool({
      description:
        'Save all rows of a query as a table that the user can page through, refresh and download. You get no rows.',
      inputSchema: z.object(query)
    }),
    show_figures: tool({
      description: `Show charts and key figures, at most ${LIMITS.visualsMax} in all, drawn from the rows of earlier read results.`,
      inputSchema: figures
    }),
    ...asking
  };
}

/** Runs a call where it belongs and gives what the model is told of it. */
export async function runTool(turn: Turn, store: Store, toolName: string, input: any): Promise<string> {
  if (toolName === 'get_database_info') {
    const { matching = '', connectionId } = input;
    return tellTool(toolName, await lookUpTables(turn, store, connectionId), matching);
  }
  if (toolName === 'read' || toolName === 'extract') {
    const result = await turn.callDesktop(toolName, { ...input, operation: operationOf(input) });
    return toolName === 'read' && !('error' in result)
      ? `Result ${readResults(turn).length}\n${tellTool(toolName, result)}`
      : tellTool(toolName, result);
  }
  const result = drawFigures(input, readResults(turn));
  // Shown as the result of an analysis, which it is.
  if (!('error' in result)) await turn.showTool('run_code', input, result);
  return 'error' in result ? `Nothing was shown. ${result.error}` : 'The user sees them now.';
}

/** The rows that the answer has read so far, by their number less one. */
function readResults(turn: Turn): Row[][] {
  return turn.said
    .filter(({ type, toolName }) => type === 'tool_result' && toolName === 'read')
    .map(({ text }) => JSON.parse(text) as Partial<ReadResult>)
    .flatMap(({ records }) => (records ? [records] : []));
}

function drawFigures({ charts = [], keyFigures = [] }: z.infer<typeof figures>, results: Row[][]) {
  const missing = [...charts, ...keyFigures].find(({ result }) => !results[result - 1]);
  if (missing) return { error: `There is no read result ${missing.result} in this answer.` };
  return showVisuals([
    ...keyFigures.map(({ title, result, column, format, currency, decimals, comparedTo }) => {
      const [row = {}] = results[result - 1];
      const value = numberOf(row[column]);
      const before = comparedTo && numberOf(row[comparedTo.column]);
      const change = value !== null && before ? (value - before) / Math.abs(before) : null;
      const isGood = (change ?? 0) > 0 === comparedTo?.isRiseGood;
      return {
        kind: 'kpi',
        title,
        value,
        format,
        ...(format === 'currency' && { currency }),
        ...(decimals !== undefined && { decimals }),
        ...(comparedTo && {
          comparison: {
            value: change,
            format: 'percent',
            decimals: 1,
            label: comparedTo.label,
            sentiment: change ? (isGood ? 'positive' : 'negative') : 'neutral'
          }
        })
      };
    }),
    ...charts.map((chart) => drawChart(chart, results[chart.result - 1]))
  ]);
}

/** A result as the model reads it: as short as it can be without losing a value. */
export function tellTool(toolName: string, result: object, matching = '', longest = LONGEST_RESULT): string {
  if ('error' in result) return `Failed: ${result.error}`;
  if (toolName === 'get_database_info' && 'databases' in result)
    return tellTables(result as DatabaseInfo, matching, longest);
  if (toolName === 'read' && 'records' in result) return tellRows(result as ReadResult, longest);
  const text = JSON.stringify(result);
  return text.length > longest ? `${text.slice(0, longest)}… (cut)` : text;
}

function tellRows({ records, hasMore }: ReadResult, longest: number): string {
  if (records.length === 0) return 'No rows.';
  const columns = JSON.stringify(Object.keys(records[0]));
  // Documents may differ in what they hold.
  const isTable = records.every((row) => JSON.stringify(Object.keys(row)) === columns);
  const lines = [isTable ? columns : 'Documents:'];
  let length = columns.length;
  for (const row of records) {
    const line = JSON.stringify(isTable ? Object.values(row) : row);
    if ((length += line.length) > longest) break;
    lines.push(line);
  }
  const told = lines.length - 1;
  if (told < records.length) lines.push(`Only the first ${told} of ${records.length} rows fit here.`);
  if (hasMore) lines.push('The query has more rows than were asked for.');
  return lines.join('\n');
}

function tellTables({ databases, note }: DatabaseInfo, matching: string, longest: number): string {
  const wanted = matching.toLowerCase();
  const tables = databases.flatMap(({ name, collections }) =>
    collections
      .filter((table) => table.name.toLowerCase().includes(wanted))
      .map((table) => ({ ...table, place: databases.length > 1 ? `${name}.${table.name}` : table.name }))
  );
  const whole = tables.map(({ place, estimatedCount, schema }) => {
    const columns = (schema?.fields ?? []).map(({ name, types }) => `${name} ${types.join('|')}`);
    const keys = (schema?.foreignKeys ?? []).map(
      (key) => `${key.columns.join()} -> ${key.references}(${key.referencedColumns.join()})`
    );
    const count = estimatedCount === null || estimatedCount === undefined ? '' : ` ~${estimatedCount} rows`;
    return `${place}${count}: ${[...columns, ...keys].join(', ')}`;
  });
  if (note && tables.some(({ schema }) => !schema?.fields.length)) whole.push(note);
  if (whole.join('\n').length <= longest) return whole.join('\n') || 'No tables.';
  const names = `${tables.length} tables, too many for their columns. Call again with "matching".\n${tables
    .map(({ place }) => place)
    .join(', ')}`;
  return names.length > longest ? `${names.slice(0, longest)}… (cut)` : names;
}
