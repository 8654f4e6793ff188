import { getFunctionName, type FunctionReference } from 'convex/server';
import { SvelteMap } from 'svelte/reactivity';
import { vi } from 'vitest';
import { auth } from '$lib/auth/auth';

type Answer = { data: unknown } | { error: Error };

/** What the live queries answer, by function name; a function without an answer is still loading. */
export const answers = new SvelteMap<string, Answer>();

export const client = { mutation: vi.fn(), action: vi.fn(), onUpdate: vi.fn(), query: vi.fn() };

/** Stands in for the data service's library. */
export const convexSvelte = {
  setupConvex: () => {},
  useConvexClient: () => client,
  useQuery(query: FunctionReference<'query'>, args: () => unknown) {
    const read = () => (args() === 'skip' ? null : (answers.get(getFunctionName(query)) ?? {}));
    const member = (name: string) => (read() as Record<string, unknown> | null)?.[name];
    return {
      get data() {
        return member('data');
      },
      get error() {
        return member('error');
      },
      get isLoading() {
        const answer = read();
        return answer !== null && Object.keys(answer).length === 0;
      }
    };
  }
};

export function answer(data: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(data))
    answers.set(name, value instanceof Error ? { error: value } : { data: value });
}

/** Signs in somebody whose organization has answered its id. */
export function signIn(role: 'org:admin' | 'org:member', firstName: string | null = 'Maya'): void {
  const user = { id: crypto.randomUUID(), firstName, lastName: null, fullName: null, imageUrl: null };
  const organization = { id: 'clerk-org', name: 'One', slug: null, imageUrl: null, role, isActive: true };
  auth.hydrateFromServer({
    signedIn: true,
    me: { user, organizations: [organization], activeOrganization: organization }
  });
  answer({ 'connections:lookupIds': { organizationId: 'org' } });
}
