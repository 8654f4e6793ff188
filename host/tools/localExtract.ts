import { rm } from 'node:fs/promises';
import type { ColumnDescriptor, DbAdapter, ToolInput } from '@halcyr/adapters/shared';
import type { ConvexHttpClient } from 'convex/browser';
import { CONVEX } from '../base/dataService.ts';
import { createLog, errorMessage } from '../base/logs.ts';
import { removeAtExit } from '../base/removeAtExit.ts';
import type { ExtractUploader } from '../extracts/upload.ts';
import type { TracePhase } from './callRecord.ts';
import type { ConnectionCacheEntry } from './connectionCache.ts';

const log = createLog('tool');

export interface LocalExtract {
  entry: ConnectionCacheEntry;
  adapter: DbAdapter;
  input: ToolInput;
  conversationId: string;
  /** The tool call's id. */
  nonce?: string;
  /** The first extract of the line that this run continues. */
  lineageId?: string;
  trace?: TracePhase;
  /** Ends the query; what has been read is still stored. */
  signal?: AbortSignal;
}

/** What the agent learns of an extract; it never sees the rows. */
export interface ExtractToolResult {
  provider: string;
  database?: string;
  extractId: string;
  columns: ColumnDescriptor[];
  rowCount: number;
  storageKey: string;
  sizeBytes: number;
}

export interface LocalExtractServices {
  createDataClient(): Promise<Pick<ConvexHttpClient, 'mutation'>>;
  upload: ExtractUploader;
}

/** Stores a query's whole result in the extracts service, by way of a file that is gone afterwards. */
export async function runLocalExtract(
  { entry, adapter, input, conversationId, nonce, lineageId, trace = () => {}, signal }: LocalExtract,
  { createDataClient, upload }: LocalExtractServices
): Promise<ExtractToolResult> {
  const { connectionId } = input;
  log.info(`invoking extract connection=${connectionId} type=${entry.type} access=${entry.accessLevel}`);
  trace('adapter_start', { adapterOperation: 'extract' });
  const file = await adapter.extract(entry.uri, input, { signal });
  // The end of the application doesn't wait for the upload.
  const callOff = removeAtExit(file.parquetPath);
  try {
    const { provider, database, columnDescriptors: columns, rowCount, parquetPath: path } = file;
    const columnCount = columns.length;
    trace('adapter_complete', {
      adapterOperation: 'extract',
      rowCount,
      sizeBytes: file.sizeBytes,
      columnCount
    });

    const client = await createDataClient();
    const extractId = await client.mutation(CONVEX.extractsCreate, {
      conversationId,
      toolName: 'extract',
      ...(nonce && { nonce }),
      ...(lineageId && { lineageId }),
      columns,
      rowCount
    });
    trace('extract_row_created', { extractId, rowCount, columnCount });

    trace('extract_upload_start', { extractId, sizeBytes: file.sizeBytes });
    const source = { kind: 'file', path, sizeBytes: file.sizeBytes } as const;
    const uploaded = await upload({ extractId, source }, { allowFile: true });
    if (!uploaded.ok) {
      const { status, error } = uploaded;
      trace('extract_upload_failed', { extractId, status: status ?? null, error: error || null });
      try {
        // The upload may have outlived the first client's token.
        const renewed = await createDataClient();
        await renewed.mutation(CONVEX.extractsMarkFailed, {
          id: extractId,
          error: error.slice(0, 200) || 'upload_failed'
        });
      } catch (failure) {
        createLog('tool:extract').warn('markFailed swallowed:', errorMessage(failure));
      }
      throw new Error(`extract_upload_failed: ${error || `http_${status ?? 'unknown'}`}`);
    }
    const { storageKey, sizeBytes = file.sizeBytes } = uploaded;
    trace('extract_upload_complete', { extractId, storageKey, sizeBytes });
    log.info(
      `extract returned connection=${connectionId} extract=${extractId} rows=${rowCount} bytes=${sizeBytes}`
    );
    return { provider, database, extractId, columns, rowCount, storageKey, sizeBytes };
  } finally {
    await rm(file.parquetPath, { force: true }).catch((error) =>
      log.error('cannot delete the file of an extract:', errorMessage(error))
    );
    callOff();
  }
}
