import { once } from 'node:events';
import { WebSocket } from 'ws';

/** Works an expression out in another Node process, by the address that its inspector has printed. */
export async function evaluateIn<Result>(inspector: string, expression: string): Promise<Result> {
  const socket = new WebSocket(inspector);
  try {
    await once(socket, 'open');
    const params = { expression, awaitPromise: true, returnByValue: true };
    socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }));
    const ended = once(socket, 'close').then(() => Promise.reject(new Error('The process has ended.')));
    const [answer] = await Promise.race([once(socket, 'message'), ended]);
    const { result, error } = JSON.parse(String(answer));
    const failure = error?.message ?? result.exceptionDetails?.exception?.description;
    if (failure) throw new Error(failure);
    return result.result.value;
  } finally {
    socket.close();
  }
}
