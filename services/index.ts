import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createAgentBackend } from './agent/index.ts';
import type { ProviderAccess } from './agent/model/access.ts';
import { createDataService, type DataService } from './data/index.ts';
import { createExtractsService } from './extracts/index.ts';
import { createTokens } from './secrets.ts';
import { seed, useSampleDatabase } from './seed.ts';
import {
  DEFAULT_PORTS,
  type Ports,
  type SampleDatabase,
  type Service,
  type ServiceContext
} from './service.ts';
import { createStore } from './store.ts';
import { createSwitches } from './switches.ts';
import { createWebSite } from './web/index.ts';

export interface ServicesOptions {
  /** Absent, a temporary folder that goes with the services. */
  dataFolder?: string;
  /** Empties the data folder first. */
  fresh?: boolean;
  ports?: Partial<Ports>;
  /** Tests that ask no database start faster without. */
  sampleDatabase?: boolean;
  clock?: () => number;
  /** Keys of language models; by themselves the services look for none. */
  providers?: ProviderAccess[];
}

export interface Services extends ServiceContext, Service {
  data: DataService;
  /** Ends one service in the middle of its work, until the returned function starts it again on its port. */
  kill(name: keyof Ports): Promise<() => Promise<void>>;
}

/** All outside services in one process, nothing listening before `start`. */
export function createServices(options: ServicesOptions = {}): Services {
  const { clock = Date.now } = options;
  const dataFolder = options.dataFolder ?? mkdtempSync(join(tmpdir(), 'halcyr-services-'));
  if (options.fresh) rmSync(dataFolder, { recursive: true, force: true });
  mkdirSync(dataFolder, { recursive: true });
  const store = createStore({ file: join(dataFolder, 'store.json'), clock });
  const switches = createSwitches();
  const context: ServiceContext = {
    store,
    switches,
    tokens: createTokens(store, switches, clock),
    clock,
    dataFolder,
    providers: options.providers ?? [],
    ports: { ...DEFAULT_PORTS, ...options.ports },
    sampleDatabaseUri: null
  };
  if (store.list('users').length === 0) seed(context);

  const data = createDataService(context);
  const listening: Record<keyof Ports, Service> = {
    web: createWebSite(context),
    agent: createAgentBackend(context),
    extracts: createExtractsService(context),
    data
  };

  let database: SampleDatabase | null = null;
  let isStopping = false;

  async function startDatabase(): Promise<void> {
    try {
      // Loading it alone takes a while and catches the process's signals, so only who needs it does.
      const { createSampleDatabase } = await import('./database/index.ts');
      if (isStopping) return;
      database = createSampleDatabase(context);
      await database.start();
      if (!isStopping) useSampleDatabase(context, database.uri);
    } catch (error) {
      // Everything else works without it, on machines too that have no build of the server.
      if (!isStopping) console.error(`The sample database did not start.\n${error}`);
    }
  }

  return {
    ...context,
    data,
    get sampleDatabaseUri() {
      return context.sampleDatabaseUri;
    },
    async kill(name) {
      await listening[name].stop();
      return () => {
        // What the agent backend had under way ends with it.
        if (name === 'agent') listening.agent = createAgentBackend(context);
        return listening[name].start();
      };
    },
    async start() {
      const started = await Promise.allSettled(Object.values(listening).map((service) => service.start()));
      for (const result of started) if (result.status === 'rejected') throw result.reason;
      if (options.sampleDatabase !== false) await startDatabase();
    },
    async stop() {
      isStopping = true;
      await Promise.all(
        [...Object.values(listening), ...(database ? [database] : [])].map((service) => service.stop())
      );
      store.close();
      if (!options.dataFolder) rmSync(dataFolder, { recursive: true, force: true });
    }
  };
}
