import { expect, it, vi } from 'vitest';
import { createErrorReporting, initSentry, type ReportingClient } from './errorReporting.ts';

function record() {
  const scope = { setTags: vi.fn(), setExtras: vi.fn() };
  const client = {
    addBreadcrumb: vi.fn(),
    captureMessage: vi.fn(),
    getTraceData: vi.fn(() => ({ 'sentry-trace': 'trace-1', baggage: '' })),
    withScope: vi.fn((run) => run(scope))
  };
  return { client, scope, reporting: createErrorReporting(client as unknown as ReportingClient) };
}

it.each([
  [524_287, 'info', 0],
  [524_288, 'warning', 0],
  [838_861, 'warning', 1]
])('measures a reply of %i bytes against the limit of the backend', (byteLen, level, messages) => {
  const { client, reporting } = record();
  reporting.traceToolPayloadSize({ toolName: 'read', byteLen, metadata: { hasError: false } });
  expect(client.addBreadcrumb).toHaveBeenCalledWith(
    expect.objectContaining({ category: 'tool.read', level })
  );
  expect(client.captureMessage).toHaveBeenCalledTimes(messages);
});

it.each([
  ['adapter_start', 'info', null],
  ['adapter_complete', 'info', 'info'],
  ['tool_failed', 'error', 'error']
])('leaves a trail of the phase %s', (phase, crumb, message) => {
  const { client, scope, reporting } = record();
  reporting.traceToolPhase({ phase, toolCallId: 't', toolName: '', conversationId: 'c', elapsedMs: 5 });
  expect(client.addBreadcrumb).toHaveBeenCalledWith(
    expect.objectContaining({ category: 'tool.unknown', message: phase, level: crumb })
  );
  if (!message) return expect(client.captureMessage).not.toHaveBeenCalled();
  expect(client.captureMessage).toHaveBeenCalledWith(`[tool-trace] unknown ${phase}`, message);
  expect(scope.setTags).toHaveBeenCalledWith(
    expect.objectContaining({ traceId: 'unknown', toolCallId: 't' })
  );
});

it('hands on only the trace fields that have a value', async () => {
  expect(record().reporting.getWsTraceHeaders()).toEqual({ sentryTrace: 'trace-1' });
  const silent = await initSentry(undefined, true);
  expect(silent.getWsTraceHeaders()).toEqual({});
});
