import type { WebSocket } from 'ws';
import type { DocumentType, User } from '../documents.ts';
import type { ServiceContext } from '../service.ts';
import { type Answer, type Outcome, run } from './run.ts';

const PING_INTERVAL = 15_000;

interface LiveQuery {
  path: string;
  args: unknown;
  reads: ReadonlySet<DocumentType>;
  /** The outcome as the client knows it, as JSON text. */
  known: string;
}

interface Client {
  socket: WebSocket;
  sessionId: string;
  token: string | undefined;
  version: { querySet: number; identity: number; ts: number };
  queries: Map<number, LiveQuery>;
  /** A mutation's caller goes on only after a transition, even when no query changed. */
  owesTransition: boolean;
}

/** Answers of one moment: what several clients of one user ask is worked out once. */
type Answers = Map<string, { answer: Answer; text: string }>;

export interface LiveQueries {
  accept(socket: WebSocket): void;
  closeSockets(): void;
  stop(): void;
}

/** The live side of the data service: the frames that the client library exchanges over its socket. */
export function createLiveQueries(context: ServiceContext): LiveQueries {
  const clients = new Set<Client>();
  const mutationAnswers = new Map<string, object>();
  const touched = new Set<DocumentType>();
  let pushIsDue = false;
  // Grows over restarts too: a client compares it with what an earlier process told.
  let now = context.clock() * 1000;

  const stopListening = context.store.onChange((types) => {
    now = Math.max(now + 1, context.clock() * 1000);
    for (const type of types) touched.add(type);
    schedulePush();
  });

  const pings = setInterval(() => {
    for (const { socket } of clients) send(socket, { type: 'Ping' });
  }, PING_INTERVAL);

  /** Several changes in one go make one push, which follows the mutation's own response. */
  function schedulePush(): void {
    if (pushIsDue) return;
    pushIsDue = true;
    queueMicrotask(() => {
      pushIsDue = false;
      const types = new Set(touched);
      touched.clear();
      const answers: Answers = new Map();
      for (const client of [...clients]) {
        if (hasExpired(client)) {
          rejectToken(client, client.version.identity - 1, false);
          continue;
        }
        const isTouched = ({ reads }: LiveQuery) => [...reads].some((type) => types.has(type));
        const modifications = refresh(client, isTouched, answers);
        if (modifications.length > 0 || client.owesTransition) transition(client, {}, modifications);
      }
    });
  }

  function ask(user: User | null, { path, args }: LiveQuery, answers: Answers) {
    const key = JSON.stringify([user?._id, path, args]);
    let known = answers.get(key);
    if (!known) {
      const answer = run(context, { path, args, user, kind: 'query' });
      known = { answer, text: JSON.stringify(answer.outcome) };
      answers.set(key, known);
    }
    return known;
  }

  /** Asks the chosen queries again and gives what the client doesn't know yet. */
  function refresh(
    client: Client,
    isChosen: (query: LiveQuery) => boolean,
    answers: Answers = new Map()
  ): object[] {
    const modifications: object[] = [];
    const user = context.tokens.userOf(client.token);
    for (const [queryId, query] of client.queries) {
      if (!isChosen(query)) continue;
      const { answer, text } = ask(user, query, answers);
      query.reads = answer.reads;
      if (query.known === text) continue;
      query.known = text;
      modifications.push({ queryId, logLines: [], journal: null, ...queryResult(answer.outcome) });
    }
    return modifications;
  }

  function transition(
    client: Client,
    change: { querySet?: number; identity?: number },
    modifications: object[]
  ): void {
    const startVersion = client.version;
    client.version = { ...startVersion, ...change, ts: now };
    client.owesTransition = false;
    send(client.socket, {
      type: 'Transition',
      startVersion: encodeVersion(startVersion),
      endVersion: encodeVersion(client.version),
      modifications
    });
  }

  function receive(client: Client, frame: any): void {
    const { socket, version, queries } = client;
    switch (frame.type) {
      case 'Connect':
        client.sessionId = frame.sessionId;
        return;

      case 'Authenticate':
        client.token = frame.tokenType === 'User' ? frame.value : undefined;
        if (frame.tokenType === 'User' && !context.tokens.userOf(frame.value))
          return rejectToken(client, frame.baseVersion, true);
        return transition(
          client,
          { identity: frame.baseVersion + 1 },
          refresh(client, () => true)
        );

      case 'ModifyQuerySet': {
        if (hasExpired(client)) return rejectToken(client, version.identity - 1, false);
        const removed: object[] = [];
        for (const { type, queryId, udfPath, args } of frame.modifications) {
          if (type === 'Add')
            queries.set(queryId, { path: udfPath, args: args[0], reads: new Set(), known: '' });
          else if (queries.delete(queryId)) removed.push({ type: 'QueryRemoved', queryId });
        }
        const added = refresh(client, (query) => query.known === '');
        return transition(client, { querySet: frame.newVersion }, [...removed, ...added]);
      }

      case 'Mutation': {
        if (hasExpired(client)) return rejectToken(client, version.identity - 1, false);
        // After a reconnect the client sends again whatever it has no answer to.
        const key = `${client.sessionId} ${frame.requestId}`;
        const response = mutationAnswers.get(key) ?? answerRequest(client, frame);
        mutationAnswers.set(key, response);
        send(socket, response);
        client.owesTransition = true;
        return schedulePush();
      }

      case 'Action':
        if (hasExpired(client)) return rejectToken(client, version.identity - 1, false);
        return send(socket, answerRequest(client, frame));
    }
  }

  function answerRequest(client: Client, frame: any): object {
    const user = context.tokens.userOf(client.token);
    const kind = frame.type === 'Mutation' ? 'mutation' : 'action';
    const { outcome } = run(context, { path: frame.udfPath, args: frame.args[0], kind, user });
    const result = outcome.ok
      ? { success: true, result: outcome.value, ...(kind === 'mutation' && { ts: encodeTime(now) }) }
      : { success: false, result: outcome.errorMessage, errorData: outcome.errorData };
    return { type: `${frame.type}Response`, requestId: frame.requestId, logLines: [], ...result };
  }

  function hasExpired({ token }: Client): boolean {
    return token !== undefined && context.tokens.userOf(token) === null;
  }

  /** The client fetches a new token and comes back on a new socket, where it sends everything again. */
  function rejectToken(client: Client, baseVersion: number, authUpdateAttempted: boolean): void {
    const error = 'The token has expired or was revoked.';
    send(client.socket, { type: 'AuthError', error, baseVersion, authUpdateAttempted });
    clients.delete(client);
    client.socket.close();
  }

  return {
    accept(socket) {
      const client: Client = {
        socket,
        sessionId: '',
        token: undefined,
        version: { querySet: 0, identity: 0, ts: 0 },
        queries: new Map(),
        owesTransition: false
      };
      clients.add(client);
      socket.on('message', (data) => {
        if (clients.has(client)) receive(client, JSON.parse(String(data)));
      });
      socket.on('error', () => socket.terminate());
      socket.on('close', () => clients.delete(client));
    },
    closeSockets() {
      for (const { socket } of clients) socket.terminate();
    },
    stop() {
      clearInterval(pings);
      stopListening();
      this.closeSockets();
    }
  };
}

function send(socket: WebSocket, frame: object): void {
  socket.send(JSON.stringify(frame));
}

function queryResult(outcome: Outcome): object {
  if (outcome.ok) return { type: 'QueryUpdated', value: outcome.value };
  const { errorMessage, errorData } = outcome;
  return { type: 'QueryFailed', errorMessage, errorData };
}

function encodeVersion({ ts, ...version }: Client['version']): object {
  return { ...version, ts: encodeTime(ts) };
}

function encodeTime(time: number): string {
  const bytes = Buffer.alloc(8);
  bytes.writeBigUInt64LE(BigInt(Math.floor(time)));
  return bytes.toString('base64');
}
