import type { OrganizationMember } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { BrokerMe } from '$lib/schemas/auth';

const organization = {
  id: 'org_1',
  name: 'Northwind',
  slug: 'northwind',
  imageUrl: null,
  role: 'org:admin',
  isActive: true
};

export const sampleMe: BrokerMe = {
  user: { id: 'user_1', firstName: 'Ada', lastName: 'Byron', fullName: 'Ada Byron', imageUrl: null },
  organizations: [organization],
  activeOrganization: organization
};

const members: OrganizationMember[] = [
  { userId: 'me', clerkUserId: 'user_1', name: 'Ada Byron', email: 'ada@example.com' },
  { userId: 'u2', clerkUserId: 'user_2', name: 'Grace Hopper', email: 'grace@example.com' },
  { userId: 'u3', clerkUserId: 'user_3', name: 'سلمى الحداد', email: 'salma@example.com' },
  { userId: 'u4', clerkUserId: 'user_4', name: '', email: 'contractor@example.com' }
];

/** Answers every query with the members, which is the only one that a message asks for. */
export const sampleClient = {
  disabled: false,
  closed: false,
  client: { localQueryResult: () => members },
  onUpdate: (_query: unknown, _args: unknown, tell: (result: unknown) => void) => {
    tell(members);
    return () => {};
  },
  mutation: async () => null
} as unknown as ConvexClient;
