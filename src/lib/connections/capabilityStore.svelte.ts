import type { Connection } from '@halcyr/shared/dataService';
import type { HostBridge } from '$bridge/channels';
import type { ConnectionCapabilities } from '$bridge/types';

const AS400_REASON =
  'IBM i Access ODBC driver is not installed on this computer. Install it to use AS400 environments.';

export type ConnectionCapabilitySubject = Pick<Connection, 'type' | 'runtime'>;

/** Which databases this computer has the drivers for. */
export function createCapabilityStore(host: Pick<HostBridge['connections'], 'getCapabilities'>) {
  let capabilities = $state.raw<ConnectionCapabilities>({
    as400: { available: false, drivers: [], reason: AS400_REASON }
  });
  let loaded = $state(false);
  let loading = $state(false);
  let endFirstLoad = () => {};
  const firstLoad = new Promise<void>((resolve) => (endFirstLoad = resolve));

  async function load(refresh = false): Promise<void> {
    if (loading) return;
    loading = true;
    try {
      capabilities = await host.getCapabilities({ refresh });
    } catch (error) {
      const reason = error instanceof Error ? error.message : AS400_REASON;
      capabilities = { as400: { available: false, drivers: [], reason } };
    }
    loaded = true;
    loading = false;
    endFirstLoad();
  }

  return {
    get capabilities() {
      return capabilities;
    },
    /** The first load has ended, well or not. */
    get loaded() {
      return loaded;
    },
    get loading() {
      return loading;
    },
    /** Resolves when the first load has ended; until then every driver counts as missing. */
    firstLoad,
    load,
    refresh: () => load(true),
    /** Why one of the connections can't be used here, or null. */
    missingReasonForConnections(
      subjects: ConnectionCapabilitySubject[],
      as400Available = capabilities.as400.available,
      as400Reason = capabilities.as400.reason ?? AS400_REASON
    ): string | null {
      const needsDriver = subjects.some(({ type, runtime }) => type === 'as400' && runtime !== 'connector');
      return needsDriver && !as400Available ? as400Reason : null;
    }
  };
}
