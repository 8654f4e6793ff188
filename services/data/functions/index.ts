import type { DataFunction, Expectations } from '../call.ts';
import { connections } from './connections.ts';
import { conversations } from './conversations.ts';
import { environments } from './environments.ts';
import { extracts } from './extracts.ts';
import { people } from './people.ts';
import { shares } from './shares.ts';
import { workers } from './workers.ts';

const functions: Expectations = {
  ...connections,
  ...conversations,
  ...environments,
  ...extracts,
  ...people,
  ...shares,
  ...workers
};

/** The function that the application calls by this name. */
export const functionOf = (name: string): DataFunction | undefined =>
  Object.hasOwn(functions, name) ? functions[name as keyof Expectations] : undefined;
