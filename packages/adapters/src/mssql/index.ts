import { createAdapter } from '../createAdapter.ts';

export const mssqlAdapter = createAdapter('mssql');
