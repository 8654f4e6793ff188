export { createJsonlWriter, type JsonlWriter } from './createJsonlWriter.ts';
export { jsonlToParquet } from './jsonlToParquet.ts';
