import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parquetWriteBuffer } from 'hyparquet-writer';
import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import type { Artifact, Extract, Id } from '../documents.ts';
import type { ServiceContext } from '../service.ts';
import { writePdf, type Report } from './pdf.ts';

export type Row = Record<string, unknown>;
type Place = Pick<ServiceContext, 'store' | 'dataFolder'>;

const KEY = /^[0-9a-f]{32}\.(parquet|pdf)$/;

/** A storage key names its file in one flat folder and tells nothing else. */
export function newStorageKey(extension: 'parquet' | 'pdf'): string {
  return `${randomBytes(16).toString('hex')}.${extension}`;
}

export function storagePath(dataFolder: string, key: string): string {
  if (!KEY.test(key)) throw new Error('That is no storage key.');
  return join(storageFolder(dataFolder), key);
}

function storageFolder(dataFolder: string): string {
  const folder = join(dataFolder, 'storage');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return folder;
}

const FORMATS = {
  integer: ['INT64', (value: any) => BigInt(value)],
  number: ['DOUBLE', Number],
  boolean: ['BOOLEAN', Boolean],
  date: ['TIMESTAMP', (value: any) => new Date(value)],
  object: ['JSON', (value: any) => value],
  string: ['STRING', String],
  unknown: ['STRING', String]
} as const;

/** Stores rows that no desktop uploaded: those of the demonstration and of the agent's own analyses. */
export function storeExtract(
  { store, dataFolder }: Place,
  extract: {
    conversationId: Id;
    toolName: string;
    nonce?: string;
    lineageId?: Id;
    columns: ColumnDescriptor[];
  },
  rows: Row[]
): Extract {
  const file = parquetWriteBuffer({
    columnData: extract.columns.map(({ key, type }) => {
      const [format, write] = FORMATS[type];
      const data = rows.map((row) => (row[key] == null ? null : write(row[key])));
      return { name: key, type: format, nullable: true, data };
    })
  });
  const storageKey = newStorageKey('parquet');
  writeFileSync(storagePath(dataFolder, storageKey), Buffer.from(file), { mode: 0o600 });
  const stored = store.insert('extracts', {
    ...extract,
    status: 'uploaded',
    rowCount: rows.length,
    sizeBytes: file.byteLength,
    storageKey
  });
  return store.patch('extracts', stored._id, { uploadedAt: stored._creationTime });
}

/** Stores a report as a real PDF. */
export function storeReport(
  { store, dataFolder }: Place,
  conversationId: Id,
  report: Report
): Artifact & { pages: number } {
  const { file, pages } = writePdf(report);
  const storageKey = newStorageKey('pdf');
  writeFileSync(storagePath(dataFolder, storageKey), file, { mode: 0o600 });
  const filename = `${report.title}.pdf`;
  const fields = { conversationId, filename, storageKey, sizeBytes: file.byteLength };
  return { ...store.insert('artifacts', fields), pages };
}
