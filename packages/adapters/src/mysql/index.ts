import { createSqlAdapter } from '../sql/adapter.ts';
import { mysql } from './engine.ts';

export const mysqlAdapter = createSqlAdapter(mysql);
