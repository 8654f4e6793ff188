import { createAdapter } from '../createAdapter.ts';

export const bigqueryAdapter = createAdapter('bigquery');
