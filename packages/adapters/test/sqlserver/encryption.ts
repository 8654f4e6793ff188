import type { Socket } from 'node:net';
import { duplexPair, type Duplex } from 'node:stream';
import { TLSSocket, type SecureContext } from 'node:tls';

/**
 * Begins to encrypt a connection. The greetings still travel in packets of the protocol: `takeGreeting` gets the
 * client's, `sendGreeting` sends ours. Afterwards all that the socket carries belongs to the encrypted stream.
 */
export function startEncryption(
  socket: Socket,
  secureContext: SecureContext,
  sendGreeting: (message: Buffer) => void
): { stream: Duplex; takeGreeting(message: Buffer): void } {
  const [inner, outer] = duplexPair();
  const stream = new TLSSocket(inner, { isServer: true, secureContext });
  let waiting: Buffer[] = [];
  const wrap = (records: Buffer) => {
    // Each of the client's greetings gets one answer.
    if (waiting.push(records) > 1) return;
    setImmediate(() => {
      sendGreeting(Buffer.concat(waiting));
      waiting = [];
    });
  };
  outer.on('data', wrap);
  stream.once('secure', () => {
    socket.removeAllListeners('data');
    socket.on('data', (records) => {
      outer.off('data', wrap);
      if (outer.listenerCount('data') === 0) outer.on('data', (answer) => socket.write(answer));
      outer.write(records);
    });
  });
  socket.once('close', () => stream.destroy());
  return { stream, takeGreeting: (message) => void outer.write(message) };
}
