import type { WebSocket } from 'ws';
import type { Id, User } from '../documents.ts';
import type { Switches } from '../switches.ts';

export interface Frame {
  type: string;
  [field: string]: unknown;
}

/** One socket of a desktop: that of its window, or that of a question which an outside agent asked. */
export interface Link {
  user: User | null;
  /** Resolves when the frame has left, or the socket is gone. */
  send(frame: Frame): Promise<void>;
  /** Lets the desktop run a tool; an answer that is lost with the socket comes as an error. */
  callTool(request: { toolCallId: string; [field: string]: unknown }): Promise<object>;
  takeToolResponse(frame: Frame): void;
  /** From now on the window shows this conversation, and no other. */
  subscribe(conversationId: Id | null): void;
  /** What is asked through a socket is followed by it too. */
  follow(conversationId: Id): void;
  follows(conversationId: Id): boolean;
}

export function createLink(socket: WebSocket, switches: Switches): Link {
  const followed = new Set<Id>();
  const waiting = new Map<string, (result: object) => void>();
  const lost = { error: 'The desktop closed its connection before it answered.' };

  socket.on('close', () => {
    for (const resolve of waiting.values()) resolve(lost);
    waiting.clear();
  });

  async function send(frame: Frame): Promise<void> {
    if ((await switches.agent.beforeFrame?.(frame)) === 'close') socket.close();
    if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(frame));
  }

  return {
    user: null,
    send,
    callTool(request) {
      return new Promise((resolve) => {
        waiting.set(request.toolCallId, resolve);
        void send({ type: 'tool_call_request', ...request }).then(() => {
          if (socket.readyState !== socket.OPEN) resolve(lost);
        });
      });
    },
    takeToolResponse({ toolCallId, result, error }) {
      const id = String(toolCallId);
      waiting.get(id)?.((result as object) ?? { error: String(error) });
      waiting.delete(id);
    },
    subscribe(conversationId) {
      followed.clear();
      if (conversationId) followed.add(conversationId);
    },
    follow: (conversationId) => void followed.add(conversationId),
    follows: (conversationId) => followed.has(conversationId)
  };
}
