import { createAdapter } from '../createAdapter.ts';

export const mysqlAdapter = createAdapter('mysql');
