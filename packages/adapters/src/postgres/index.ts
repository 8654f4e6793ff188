import { createSqlAdapter } from '../sql/adapter.ts';
import { postgres } from './engine.ts';

export const postgresAdapter = createSqlAdapter(postgres);
