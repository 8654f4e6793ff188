import { once } from 'node:events';
import { WebSocket } from 'ws';

/** Works an expression out in another Node process, by the address that its inspector has printed. */
export async function evaluateIn<Result>(inspector: string, expression: string): Promise<Result> {
  const socket = new WebSocket(inspector);
  try {
    await once(socket, 'open');
    const params = { expression, awaitPromise: true, returnByValue: true };
    socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }));
    const [answer] = await once(socket, 'message');
    const { result, exceptionDetails } = JSON.parse(String(answer)).result;
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  } finally {
    socket.close();
  }
}
