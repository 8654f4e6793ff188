import type * as Sentry from '@sentry/node';

/** The largest frame that the agent backend accepts from the desktop. */
export const CF_WS_INBOUND_LIMIT_BYTES = 1024 * 1024;
const WARN_PCT = 0.5;
const ALERT_PCT = 0.8;

/** Phases that support can search for by themselves; the others only lead up to them. */
const REMOTE_TRACE_PHASES = new Set([
  'preflight_failed',
  'adapter_complete',
  'extract_upload_failed',
  'extract_upload_complete',
  'reply_send_failed',
  'reply_sending',
  'tool_failed'
]);

export interface ToolPhase {
  phase: string;
  toolCallId: string;
  traceId?: string;
  toolName: string;
  conversationId: string;
  connectionId?: string | null;
  elapsedMs: number;
  /** Metadata only: never SQL, connection strings or values of rows. */
  data?: Record<string, unknown>;
}

export interface ToolPayloadSize {
  toolName: string;
  byteLen: number;
  metadata?: Record<string, unknown>;
}

/** What the host tells the error-reporting service; nothing where no address is configured. */
export interface ErrorReporting {
  /** Joins the backend's trace to ours; spread into each "auth" frame. Empty fields are left out. */
  getWsTraceHeaders(): { sentryTrace?: string; baggage?: string };
  /** Measures a tool-call reply, just before it is sent, against the backend's limit. */
  traceToolPayloadSize(size: ToolPayloadSize): void;
  traceToolPhase(phase: ToolPhase): void;
}

export type ReportingClient = Pick<
  typeof Sentry,
  'addBreadcrumb' | 'captureMessage' | 'getTraceData' | 'withScope'
>;

export function createErrorReporting(client: ReportingClient): ErrorReporting {
  return {
    getWsTraceHeaders() {
      const { 'sentry-trace': sentryTrace, baggage } = client.getTraceData();
      return { ...(sentryTrace && { sentryTrace }), ...(baggage && { baggage }) };
    },
    traceToolPayloadSize({ toolName, byteLen, metadata }) {
      const pctOfCfLimit = byteLen / CF_WS_INBOUND_LIMIT_BYTES;
      const data = { toolName, byteLen, pctOfCfLimit, ...metadata };
      client.addBreadcrumb({
        category: `tool.${toolName || 'unknown'}`,
        level: pctOfCfLimit >= WARN_PCT ? 'warning' : 'info',
        message: 'tool_call_response payload size',
        data
      });
      if (pctOfCfLimit >= ALERT_PCT) {
        client.captureMessage('[tool] approaching CF 1MiB WS limit', { level: 'warning', extra: data });
      }
    },
    traceToolPhase({ phase, elapsedMs, data, connectionId = null, ...call }) {
      const record = { phase, ...call, connectionId, elapsedMs, ...data };
      const toolName = call.toolName || 'unknown';
      client.addBreadcrumb({
        category: `tool.${toolName}`,
        message: phase,
        data: record,
        level: /failed|error/.test(phase) ? 'error' : 'info'
      });
      if (!REMOTE_TRACE_PHASES.has(phase)) return;
      client.withScope((scope) => {
        scope.setTags({
          feature: 'desktop_tool_trace',
          toolPhase: phase || 'unknown',
          toolName,
          toolCallId: call.toolCallId || 'unknown',
          traceId: call.traceId || 'unknown',
          conversationId: call.conversationId || 'unknown',
          connectionId: connectionId || 'unknown'
        });
        scope.setExtras(record);
        client.captureMessage(
          `[tool-trace] ${toolName} ${phase}`,
          phase.includes('failed') ? 'error' : 'info'
        );
      });
    }
  };
}

const SILENT: ErrorReporting = {
  getWsTraceHeaders: () => ({}),
  traceToolPayloadSize: () => {},
  traceToolPhase: () => {}
};

/** Starts error reporting; the client, a heavy library, is loaded only where an address is configured. */
export async function initSentry(dsn: string | undefined, isDev: boolean): Promise<ErrorReporting> {
  if (!dsn) return SILENT;
  const client = await import('@sentry/node');
  client.init({
    dsn,
    environment: isDev ? 'development' : 'production',
    tracesSampleRate: 1,
    includeServerName: false,
    // The library's own set also watches requests, sockets and database drivers, whose addresses, headers and
    // statements carry secrets and customers' data.
    defaultIntegrations: [
      client.eventFiltersIntegration(),
      client.functionToStringIntegration(),
      client.linkedErrorsIntegration(),
      client.dedupeIntegration(),
      client.onUncaughtExceptionIntegration(),
      client.onUnhandledRejectionIntegration({ mode: 'none' }),
      client.nodeContextIntegration()
    ],
    enableRuntimeChannelInjection: false,
    dataCollection: { userInfo: false, stackFrameVariables: false }
  });
  return createErrorReporting(client);
}
