import type {
  ExtractDiffResult,
  ExtractRow,
  ExtractRowChange,
  ExtractRowsPage,
  WorkerFailure
} from '../bridge/types.ts';
import { isFilled, type WorkerRequest } from './workerRequest.ts';

/** From the window or an outside agent, so nothing of it is certain. */
type Untrusted<T> = { [Field in keyof T]?: unknown };
export type PageRequest = Untrusted<{ extractId: string; offset: number; limit: number }>;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
/** Changes are read by the window without a further look. */
const isChange = (value: unknown): boolean =>
  isRecord(value) && (value.changedColumns === undefined || Array.isArray(value.changedColumns));
const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);

function rowsPath(kind: string, id: string, { offset, limit }: PageRequest): string {
  const query = new URLSearchParams();
  if (typeof offset === 'number') query.set('offset', String(offset));
  if (typeof limit === 'number') query.set('limit', String(limit));
  return `/${kind}/${encodeURIComponent(id)}/rows${query.size > 0 ? `?${query}` : ''}`;
}

/** The rows of extracts and what differs between two versions of one; nothing here fails but by its answer. */
export function createExtractRows(request: WorkerRequest) {
  return {
    async fetchExtractRows(page: PageRequest): Promise<ExtractRowsPage | WorkerFailure> {
      const { extractId } = page ?? {};
      if (!isFilled(extractId)) return { ok: false, error: 'missing_extract_id' };
      const answer = await request(rowsPath('extracts', extractId, page));
      if (!answer.ok) return answer;
      const { rows, offset, limit, total } = isRecord(answer.data) ? answer.data : {};
      return {
        ok: true,
        rows: listOf<ExtractRow>(rows),
        offset: Number(offset ?? 0),
        limit: Number(limit ?? 0),
        total: Number(total ?? 0)
      };
    },

    async fetchSharedExtractRows(
      page: Untrusted<{ sharedExtractId: string; offset: number; limit: number }>
    ): Promise<ExtractRowsPage | WorkerFailure> {
      const { sharedExtractId } = page ?? {};
      if (!isFilled(sharedExtractId)) return { ok: false, error: 'missing_shared_extract_id' };
      const answer = await request(rowsPath('shared-extracts', sharedExtractId, page));
      return answer.ok ? parseRowsWorkerResponse(answer.data) : answer;
    },

    /** `aId` is the older version. */
    async fetchExtractDiff(
      versions: Untrusted<{ aId: string; bId: string; keyColumns: string[] }>
    ): Promise<ExtractDiffResult | WorkerFailure> {
      const { aId, bId, keyColumns } = versions ?? {};
      if (!isFilled(aId) || !isFilled(bId)) return { ok: false, error: 'missing_extract_id' };
      const query = new URLSearchParams(listOf(keyColumns).map((column) => ['key', String(column)]));
      const path = `/extracts/${encodeURIComponent(aId)}/diff/${encodeURIComponent(bId)}`;
      const answer = await request(query.size > 0 ? `${path}?${query}` : path);
      if (!answer.ok) return answer;
      const data = isRecord(answer.data) ? answer.data : {};
      const counts = isRecord(data.counts) ? data.counts : {};
      return {
        ok: true,
        strategy: data.strategy === 'key' ? 'key' : 'whole-row',
        keyColumns: listOf(data.keyColumns),
        counts: {
          added: Number(counts.added ?? 0),
          removed: Number(counts.removed ?? 0),
          changed: Number(counts.changed ?? 0)
        },
        changes: listOf<ExtractRowChange>(data.changes).filter(isChange),
        truncated: data.truncated === true
      };
    }
  };
}

/** Shared extracts come from colleagues, so their pages are checked instead of made to fit. */
export function parseRowsWorkerResponse(data: unknown): ExtractRowsPage | WorkerFailure {
  if (!isRecord(data)) return { ok: false, error: 'invalid_rows_response' };
  if (!Array.isArray(data.rows)) return { ok: false, error: 'invalid_rows' };
  for (const name of ['offset', 'limit', 'total'])
    if (!Number.isInteger(data[name]) || Number(data[name]) < 0)
      return { ok: false, error: `invalid_${name}` };
  const { rows, offset, limit, total } = data;
  return { ok: true, rows, offset: Number(offset), limit: Number(limit), total: Number(total) };
}
