import type { Socket } from 'node:net';

const PIECE_BYTES = 128 * 1024;

/** Lets others get their turn between two pieces of a large result, which else are all taken in at one go. */
export function takeTurns(stream: Socket): void {
  let taken = 0;
  stream.on('data', (chunk: Buffer) => {
    if (taken === 0)
      setImmediate(() => {
        if (taken > PIECE_BYTES) stream.resume();
        taken = 0;
      });
    taken += chunk.length;
    if (taken > PIECE_BYTES) stream.pause();
  });
}
