import type { ProviderAccess } from './agent/model/access.ts';
import type { Tokens } from './secrets.ts';
import type { Store } from './store.ts';
import type { Switches } from './switches.ts';

export interface Ports {
  web: number;
  agent: number;
  extracts: number;
  data: number;
}

export const DEFAULT_PORTS: Ports = { web: 9001, agent: 9002, extracts: 9003, data: 9004 };

/** What every service is made from. All share one store: what one writes, the data service pushes. */
export interface ServiceContext {
  store: Store;
  switches: Switches;
  tokens: Tokens;
  clock: () => number;
  /** Each service may keep a folder of its own in it. */
  dataFolder: string;
  /** The language models that may answer; without any, the agent answers by rules. */
  providers: ProviderAccess[];
  /** 0 means any free port. A service writes back the one it took when it starts. */
  ports: Ports;
  /** With its credentials; null without a running sample database. */
  sampleDatabaseUri: string | null;
}

export interface Service {
  start(): Promise<void>;
  /** Ends its sockets, timers and child processes. */
  stop(): Promise<void>;
}

/** The company database that every organization can ask. */
export interface SampleDatabase extends Service {
  /** Connection URI with credentials; valid after the start. */
  readonly uri: string;
}
