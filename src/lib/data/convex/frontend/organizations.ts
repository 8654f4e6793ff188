import { api } from '../api';
import type { OrganizationMember, OrganizationMembership } from '../documents';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

export const listMine = (isReady: () => boolean = () => true) =>
  liveQuery<OrganizationMembership[]>(api.organizations.listMine, () => (isReady() ? {} : null));

export function listMembers(organizationId: () => string | null | undefined) {
  return liveQuery<OrganizationMember[]>(
    api.organizations.listMembers,
    whenKnown('organizationId', organizationId)
  );
}
