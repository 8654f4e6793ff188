import type { DataReference, FunctionName } from '@halcyr/shared/dataService';
import { anyApi } from 'convex/server';

/** "src/extracts:list" becomes `{ src: { extracts: { list: … } } }`. */
type Path<Name extends string, Reference> = Name extends `${infer Folder}/${infer Rest}`
  ? { [Key in Folder]: Path<Rest, Reference> }
  : Name extends `${infer Module}:${infer Member}`
    ? { [Key in Module]: { [Key in Member]: Reference } }
    : never;

type Merged<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never;

type Api = Merged<{ [Name in FunctionName]: Path<Name, DataReference<Name>> }[FunctionName]>;

/** Refers to the backend's functions: `api.conversations.list` is "conversations:list". */
export const api = anyApi as unknown as Api;
