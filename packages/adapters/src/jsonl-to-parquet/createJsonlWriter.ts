import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { finished } from 'node:stream/promises';

export interface JsonlWriter {
  /** Ends once there is room for more, so that awaiting it keeps memory bounded on a slow disk. */
  write(text: string): Promise<void>;
  /** Ends when the file is complete. */
  close(): Promise<void>;
}

/** Writes a file of a user's data, so nobody but its owner may read it. */
export function createJsonlWriter(path: string): JsonlWriter {
  const file = createWriteStream(path, { mode: 0o600 });
  let failure: Error | undefined;
  file.on('error', (error) => (failure = error));
  return {
    async write(text) {
      if (failure) throw failure;
      if (!file.write(text)) await once(file, 'drain');
    },
    async close() {
      if (failure) throw failure;
      file.end();
      await finished(file);
    }
  };
}
