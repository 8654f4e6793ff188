import type { WebSocket } from 'ws';
import type { Clock } from '../base/clock.ts';
import { createLog } from '../base/logs.ts';

const CHECK_INTERVAL_MS = 5000;
const CHECKS_PER_PING = 6;
/** A longer gap than this between two checks means that the machine has slept. */
const SLEEP_MS = 60_000;

const log = createLog('ws');

export interface KeepAliveOptions extends Clock {
  /** Asked before anything is done. */
  isCurrent(): boolean;
  /** The other side is gone. The system itself may take a quarter of an hour to notice. */
  lose(): void;
}

/** Pings over an open socket every 30 s, until the other side is gone or the returned function is called. */
export function keepAlive(
  socket: Pick<WebSocket, 'readyState' | 'OPEN' | 'bufferedAmount' | 'send' | 'ping' | 'on'>,
  { now, after, isCurrent, lose }: KeepAliveOptions
): () => void {
  let isAnswered = true;
  /** Bytes that were still to be sent with the last ping. */
  let waiting = 0;
  let cancel = () => {};
  socket.on('pong', () => (isAnswered = true));

  function check(count: number, before: number): void {
    if (!isCurrent()) return;
    const isPingDue = count % CHECKS_PER_PING === 0;
    // Timers stand still while the machine sleeps, and the clock goes on.
    const hasSlept = now() - before > SLEEP_MS;
    // Behind large results on a slow line, a ping is long on its way.
    const isSending = socket.bufferedAmount !== waiting;
    // A socket that closes may wait half a minute for the other side's word.
    const isGone = socket.readyState !== socket.OPEN || (isPingDue && !isAnswered && !isSending);
    if (hasSlept || isGone) {
      log.warn(`${hasSlept ? 'The machine has slept' : 'The other side is gone'}, reconnecting`);
      return lose();
    }
    if (isPingDue) {
      isAnswered = false;
      // The backend need not answer its own frame, but must answer the protocol's.
      socket.ping();
      socket.send(JSON.stringify({ type: 'ping' }));
      waiting = socket.bufferedAmount;
    }
    checkAgain(count + 1);
  }

  function checkAgain(count: number): void {
    const before = now();
    cancel = after(CHECK_INTERVAL_MS, () => check(count, before));
  }

  checkAgain(1);
  return () => cancel();
}
