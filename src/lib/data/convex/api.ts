import { anyApi } from 'convex/server';

/** Refers to the backend's functions: `api.conversations.list` is "conversations:list". */
export const api = anyApi;
