import type { Socket } from 'node:net';

/** Lets others get their turn between two pieces of a large result, which else are all taken in at one go. */
export function takeTurns(stream: Socket): void {
  stream.on('data', () => {
    stream.pause();
    setImmediate(() => stream.resume());
  });
}
