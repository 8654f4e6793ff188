import { WebSocket } from 'ws';
import type { AccountScope, TokenBroker } from '../account/index.ts';
import { systemClock, type Clock } from '../base/clock.ts';
import { createLog, errorMessage } from '../base/logs.ts';
import type { SocketStatus } from '../bridge/types.ts';
import { keepAlive } from './keepAlive.ts';

const FIRST_RECONNECT_MS = 1000;
const LONGEST_RECONNECT_MS = 30_000;
const MAX_AUTH_RETRIES = 3;
const HANDSHAKE_LIMIT_MS = 30_000;

const log = createLog('ws');

/** One JSON object of the agent backend's protocol. */
export interface Frame {
  type: string;
  [field: string]: unknown;
}

export type LinkSocket = Pick<
  WebSocket,
  | 'readyState'
  | 'OPEN'
  | 'bufferedAmount'
  | 'send'
  | 'ping'
  | 'close'
  | 'on'
  | 'onopen'
  | 'onmessage'
  | 'onclose'
  | 'onerror'
>;

/** Fails where the other side accepts the call and then says nothing. */
export const openAgentSocket = (url: string, limitMs = HANDSHAKE_LIMIT_MS): LinkSocket =>
  new WebSocket(url, { handshakeTimeout: limitMs });

export interface SocketLinkOptions extends Partial<Clock> {
  baseUrl: string;
  openSocket(url: string): LinkSocket;
  account(): AccountScope | null;
  tokens: Pick<TokenBroker, 'fetchFreshJwt' | 'forget'>;
  isQuitting(): boolean;
  /** Further fields of each "auth" frame. */
  traceHeaders(): object;
  onStatus(status: SocketStatus): void;
  onAuthenticated(frame: Frame): void;
  /** Every frame that is not about authentication, with the socket that brought it. */
  onFrame(frame: Frame, socket: LinkSocket): void;
  /** The socket has closed by itself; another attempt follows. */
  onClosed(): void;
  /** No further attempt follows until `connect` is called. */
  onDisconnected(): void;
}

/** The one authenticated socket to the agent backend. */
export interface SocketLink {
  readonly status: SocketStatus;
  /** The organization that the next socket is opened for. */
  organizationId: string | null;
  /** Replaces the present socket by a new one, and keeps trying until there is one. */
  connect(): void;
  disconnect(): void;
  /** False, and nothing sent, unless an authenticated socket is open. */
  send(frame: Frame): boolean;
  /** For the log: why nothing can be sent. */
  describe(): string;
}

export function createSocketLink(options: SocketLinkOptions): SocketLink {
  const { now = systemClock.now, after = systemClock.after, account, tokens, ...host } = options;
  let socket: LinkSocket | null = null;
  let status: SocketStatus = 'disconnected';
  let isAuthenticated = false;
  /** Only the latest attempt may open a socket; disconnecting ends it too. */
  let attempt = 0;
  let authRetries = 0;
  let reconnectDelay = FIRST_RECONNECT_MS;
  let cancelReconnect: (() => void) | null = null;
  let stopPings = () => {};

  const isOpen = () => socket !== null && socket.readyState === socket.OPEN;
  const isReady = () => isOpen() && isAuthenticated;

  function setStatus(next: SocketStatus): void {
    if (next === status) return;
    status = next;
    host.onStatus(next);
  }

  function dropSocket(): void {
    stopPings();
    const dropped = socket;
    socket = null;
    isAuthenticated = false;
    try {
      dropped?.close();
    } catch {
      // It was closed already.
    }
  }

  function forgetReconnect(): void {
    cancelReconnect?.();
    cancelReconnect = null;
  }

  function scheduleReconnect(): void {
    if (host.isQuitting() || cancelReconnect || !account()) return;
    cancelReconnect = after(reconnectDelay, () => {
      cancelReconnect = null;
      if (!isReady()) connect();
    });
    reconnectDelay = Math.min(reconnectDelay * 2, LONGEST_RECONNECT_MS);
  }

  function connect(): void {
    log.info('connectWS called, status:', status);
    forgetReconnect();
    dropSocket();
    const scope = account();
    if (!scope) return;
    openSocket(scope).catch((error) => {
      // An address that can't be read: another attempt would end the same way.
      log.error('Error:', errorMessage(error));
      setStatus('disconnected');
    });
  }

  async function openSocket(scope: AccountScope): Promise<void> {
    const own = ++attempt;
    const isWanted = () => own === attempt && scope.isCurrent() && !host.isQuitting();
    let token: string;
    try {
      token = await tokens.fetchFreshJwt('');
    } catch (error) {
      log.error('failed to fetch auth token:', errorMessage(error));
      if (!isWanted()) return;
      // It may have been open until this attempt replaced it.
      setStatus('disconnected');
      return scheduleReconnect();
    }
    if (!isWanted()) return;

    setStatus('connecting');
    const { organizationId } = link;
    const mark = host.baseUrl.includes('?') ? '&' : '?';
    const opened = host.openSocket(
      organizationId === null ? host.baseUrl : `${host.baseUrl}${mark}org=${organizationId}`
    );
    socket = opened;
    const isCurrent = () => {
      // A revoked session signs out without a word to the link.
      if (socket === opened && !scope.isCurrent()) disconnect();
      return socket === opened;
    };
    const lose = () => {
      if (socket !== opened) return;
      dropSocket();
      host.onClosed();
      setStatus('disconnected');
      scheduleReconnect();
    };
    opened.onopen = () => {
      if (!isCurrent()) return;
      authenticate(token);
      stopPings = keepAlive(opened, { now, after, isCurrent, lose });
    };
    opened.onmessage = ({ data }) => {
      if (!isCurrent()) return;
      const frame = parseFrame(String(data));
      try {
        if (frame?.type === 'auth:ok') acceptAuthentication(frame);
        else if (frame?.type === 'auth:error') void retryAuthentication(frame, isCurrent);
        else if (frame) host.onFrame(frame, opened);
      } catch (error) {
        // Thrown through the socket, it would deafen it for good.
        log.error('Message refused:', errorMessage(error));
      }
    };
    opened.onclose = lose;
    opened.onerror = ({ error }) => log.error('Error:', errorMessage(error));
  }

  function authenticate(token: string): void {
    socket!.send(JSON.stringify({ type: 'auth', token, ...host.traceHeaders() }));
  }

  function acceptAuthentication(frame: Frame): void {
    log.info(`Authenticated as ${frame.userId}`);
    isAuthenticated = true;
    authRetries = 0;
    forgetReconnect();
    reconnectDelay = FIRST_RECONNECT_MS;
    setStatus('connected');
    host.onAuthenticated(frame);
  }

  async function retryAuthentication(frame: Frame, isCurrent: () => boolean): Promise<void> {
    log.warn('Auth rejected:', frame.message);
    authRetries++;
    if (authRetries > MAX_AUTH_RETRIES) {
      log.warn('Auth retries exhausted, reconnecting');
      return scheduleReconnect();
    }
    try {
      tokens.forget('');
      const token = await tokens.fetchFreshJwt('');
      if (isCurrent() && isOpen()) authenticate(token);
    } catch (error) {
      log.error('auth retry token fetch failed:', errorMessage(error));
      if (isCurrent()) scheduleReconnect();
    }
  }

  function disconnect(): void {
    attempt++;
    forgetReconnect();
    dropSocket();
    host.onDisconnected();
    setStatus('disconnected');
  }

  const link: SocketLink = {
    organizationId: null,
    get status() {
      return status;
    },
    connect,
    disconnect,
    send(frame) {
      if (!isReady()) return false;
      socket!.send(JSON.stringify(frame));
      return true;
    },
    describe: () => `ws: ${socket?.readyState} authed: ${isAuthenticated}`
  };
  return link;
}

function parseFrame(text: string): Frame | null {
  try {
    return JSON.parse(text);
  } catch (error) {
    log.error('Message parse error:', errorMessage(error));
    return null;
  }
}
