import { detectAs400Driver } from '@halcyr/as400';
import { errorMessage } from '../base/logs.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { ConnectionCapabilities, ConnectionTestResult } from '../bridge/types.ts';
import { getAdapter } from './adapters/index.ts';
import { redactSecrets } from './redact.ts';

const CAPABILITY_CACHE_TTL_MS = 10_000;

type Handlers = Pick<
  RequestHandlers,
  'connections:test' | 'connections:get-statuses' | 'connections:get-capabilities'
>;

/** Whether connections work, and which databases this machine has a driver for. */
export function createConnectionChecks({ now = Date.now, detectDriver = detectAs400Driver } = {}): Handlers {
  /** The last result of each connection that was tested by its id. */
  const statuses = new Map<string, ConnectionTestResult>();
  let known: { capabilities: ConnectionCapabilities; since: number } | null = null;

  async function getConnectionCapabilities(refresh: boolean): Promise<ConnectionCapabilities> {
    const since = now();
    if (!refresh && known && since - known.since < CAPABILITY_CACHE_TTL_MS) return known.capabilities;
    const { available, drivers, reason, error } = await detectDriver();
    const capabilities = { as400: { available, drivers, reason, error } };
    known = { capabilities, since };
    return capabilities;
  }

  return {
    async 'connections:test'({ uri, type, connectionId }) {
      let failure: { error: string } | null = null;
      try {
        await getAdapter(type).test(uri, { connectionId });
      } catch (error) {
        failure = { error: redactSecrets(errorMessage(error), uri) };
      }
      const result: ConnectionTestResult = { ok: !failure, ...failure, testedAt: now() };
      if (connectionId) statuses.set(connectionId, result);
      return result;
    },
    'connections:get-statuses': () => Object.fromEntries(statuses),
    'connections:get-capabilities': (options) => getConnectionCapabilities(options?.refresh === true)
  };
}
