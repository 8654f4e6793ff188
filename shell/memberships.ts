import type { OrganizationMembership } from '@halcyr/shared/dataService';
import type { BrokerMeOrg } from '$lib/schemas/auth';

/** An organization that the user may switch to. */
export interface SwitcherMembership {
  organizationId?: string;
  /** The sign-in service's. */
  id: string;
  name: string;
  slug?: string | null;
  imageUrl?: string | null;
  role: string;
}

/** The live list, completed by what the web site said at sign-in, which stands alone while the list isn't there. */
export function mergeMemberships(
  live: OrganizationMembership[] | undefined,
  known: readonly BrokerMeOrg[]
): SwitcherMembership[] {
  if (!live) return [...known];
  const byId = new Map(known.map((organization) => [organization.id, organization]));
  const merged = live.map(({ organizationId, id, name, slug, imageUrl, role }) => {
    const other = byId.get(id);
    return {
      organizationId,
      id,
      name: name ?? other?.name ?? id,
      slug: slug ?? other?.slug,
      imageUrl: imageUrl ?? other?.imageUrl,
      role
    };
  });
  const listed = new Set(live.map(({ id }) => id));
  return [...merged, ...known.filter(({ id }) => !listed.has(id))];
}
