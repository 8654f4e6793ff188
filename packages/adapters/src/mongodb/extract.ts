import type { DbEngine } from '../engines.ts';
import { storeRecords } from '../extract/storeRecords.ts';
import { noted } from '../shared/log.ts';
import { checkRequest, readDocuments } from './request.ts';
import { withMongoClient } from './session.ts';

/** Stores the whole result, by way of the disk, so that its size doesn't matter. */
export const runExtractQuery: DbEngine['store'] = async (uri, args, parquetPath, options) => {
  const request = checkRequest(args);
  const { database, collection, operation } = request;
  return noted('mongo:extract', '', { operation, uriLen: uri.length }, async () => {
    const content = await storeRecords(parquetPath, (add) =>
      withMongoClient(
        uri,
        async (client) => {
          for await (const document of readDocuments(client, request)) add(document);
        },
        options
      )
    );
    return [{ database, collection, operation, ...content }, { rowCount: content.rowCount }];
  });
};
