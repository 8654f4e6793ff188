import { createAdapter } from '../createAdapter.ts';

export const mongodbAdapter = createAdapter('mongodb');
