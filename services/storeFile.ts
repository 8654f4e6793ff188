import { appendFileSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Documents, DocumentType, Id, Stored } from './documents.ts';

export type Tables = { [T in DocumentType]?: Map<Id, Documents[T]> };
/** A document as it is now; null when it is gone. */
export type Change = [DocumentType, Id, Stored | null];

/** So many characters of changes are gathered before everything is written anew. */
const MANY_CHANGES = 20_000_000;

export interface StoreFile {
  /** What was stored; the caller goes on with them, and tells of each change. */
  tables: Tables;
  save(changes: Change[]): void;
}

/**
 * Documents on disk: all of them in one file, and in a second one what has changed since, so that a save takes no longer
 * where there are many.
 */
export function openStoreFile(file: string): StoreFile {
  const changesFile = `${file}.changes`;
  const tables = parseWhole(readText(file));
  const changes = readText(changesFile);
  for (const line of changes.split('\n')) parseChanges(line).forEach((change) => apply(tables, change));
  // The first save of a run writes everything anew: what was deleted, a password perhaps, leaves the disk with it.
  let changesSize = changes ? MANY_CHANGES : 0;

  function writeWhole(): void {
    const content = Object.entries(tables).map(([type, rows]) => [type, [...rows.values()]]);
    try {
      writeFileSync(`${file}.new`, JSON.stringify(Object.fromEntries(content)), { mode: 0o600 });
    } catch {
      // The disk has no room for all of it. Nothing is lost: the changes are stored, and go on being gathered.
      return rmSync(`${file}.new`, { force: true });
    }
    renameSync(`${file}.new`, file);
    // Should the process end before this, they are taken in a second time, which changes nothing.
    rmSync(changesFile, { force: true });
    changesSize = 0;
  }

  return {
    tables,
    save(changes) {
      mkdirSync(dirname(file), { recursive: true });
      // A line of its own even after one that was broken off.
      const line = `\n${JSON.stringify(changes)}`;
      appendFileSync(changesFile, line, { mode: 0o600 });
      changesSize += line.length;
      if (changesSize > MANY_CHANGES) writeWhole();
    }
  };
}

function readText(file: string): string {
  try {
    return readFileSync(file, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '';
    throw error;
  }
}

function parseWhole(text: string): Tables {
  const content = JSON.parse(text || '{}') as Record<string, Stored[]>;
  return Object.fromEntries(
    Object.entries(content).map(([type, rows]) => [type, new Map(rows.map((row) => [row._id, row]))])
  ) as Tables;
}

/** Nothing for a line that was broken off: the process ended while it wrote. */
function parseChanges(line: string): Change[] {
  try {
    return JSON.parse(line || '[]');
  } catch {
    return [];
  }
}

function apply(tables: Tables, [type, id, document]: Change): void {
  const rows = (tables[type] ??= new Map() as never) as Map<Id, Stored>;
  if (document) rows.set(id, document);
  else rows.delete(id);
}
