import { AdapterError } from '../shared/adapterError.ts';
import type { ResultColumn } from '../sql/columns.ts';
import type { OnRow } from '../sql/engine.ts';
import type { MssqlSession } from './session.ts';

/** The plan's tree and what each step is estimated to cost; the server tells more than that. */
const SHOWPLAN_COLUMNS = [
  'NodeId',
  'Parent',
  'StmtText',
  'PhysicalOp',
  'LogicalOp',
  'EstimateRows',
  'EstimateIO',
  'EstimateCPU',
  'TotalSubtreeCost'
];

/**
 * Has the server plan the statement instead of running it. The setting belongs to the session and must stand alone
 * in its batch. Should anything but a plan come back, the statement is running after all, and is ended.
 */
export async function explain(session: MssqlSession, sql: string, onRow: OnRow): Promise<ResultColumn[]> {
  const notApplied = () => new AdapterError('explain_showplan_not_applied');
  await session.read('SET SHOWPLAN_ALL ON', () => {});
  let shown: ResultColumn[] | undefined;
  let places: number[] = [];
  try {
    await session.read(
      sql,
      (row, columns) => {
        if (!shown) {
          places = SHOWPLAN_COLUMNS.map((name) => columns.findIndex((column) => column.name === name));
          shown = places.map((place, index) => ({ ...columns[place], name: SHOWPLAN_COLUMNS[index] }));
        }
        return onRow(
          places.map((place) => row[place] ?? null),
          shown
        );
      },
      (names) => {
        if (!names.includes('StmtText')) throw notApplied();
      }
    );
  } finally {
    await session.read('SET SHOWPLAN_ALL OFF', () => {}).catch(() => {});
  }
  // A plan has at least the statement's own row.
  if (!shown) throw notApplied();
  return shown;
}
