import { createAdapter } from '../createAdapter.ts';

export const postgresAdapter = createAdapter('postgres');
