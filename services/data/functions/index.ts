import type { DataFunction } from '../call.ts';
import { connections } from './connections.ts';
import { conversations } from './conversations.ts';
import { environments } from './environments.ts';
import { extracts } from './extracts.ts';
import { people } from './people.ts';
import { shares } from './shares.ts';
import { workers } from './workers.ts';

/** Every function by the name that the application calls it. */
export const FUNCTIONS: Record<string, DataFunction | undefined> = {
  ...connections,
  ...conversations,
  ...environments,
  ...extracts,
  ...people,
  ...shares,
  ...workers
};
