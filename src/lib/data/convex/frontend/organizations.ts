import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

export const listMine = (isReady: () => boolean = () => true) =>
  liveQuery(api.organizations.listMine, () => (isReady() ? {} : null));

export function listMembers(organizationId: () => string | null | undefined) {
  return liveQuery(api.organizations.listMembers, whenKnown('organizationId', organizationId));
}
