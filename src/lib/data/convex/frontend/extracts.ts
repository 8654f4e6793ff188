import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

type Id = () => string | null | undefined;

/** An extract's first version and every refresh of it, oldest first. */
export const listVersions = (rootId: Id) =>
  liveQuery(api.src.routes.extracts.queries.listVersions, whenKnown('rootId', rootId));

/** The copy of an extract that came along with a shared answer. */
export const getShared = (sharedExtractId: Id) =>
  liveQuery(
    api.src.routes.sharedConversationExtracts.queries.getForViewer,
    whenKnown('sharedExtractId', sharedExtractId)
  );

/** Makes an extract a later version of another. */
export const assignLineage = (
  client: Pick<ConvexClient, 'mutation'>,
  id: string,
  lineageId: string
): Promise<unknown> => client.mutation(api.src.routes.extracts.mutations.assignLineage, { id, lineageId });
