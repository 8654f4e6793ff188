export { createJsonlWriter } from './createJsonlWriter.ts';
export { jsonlToParquet } from './jsonlToParquet.ts';
