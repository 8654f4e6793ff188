import { getFunctionName, type FunctionReference } from 'convex/server';
import { SvelteMap } from 'svelte/reactivity';
import { vi } from 'vitest';
import { auth } from '$lib/auth/auth';

/**
 * The data service of a test, in place of its library:
 * `vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'))`.
 */
export const client = {
  mutation: vi.fn(async (..._call: unknown[]): Promise<unknown> => null),
  action: vi.fn(async (..._call: unknown[]): Promise<unknown> => null),
  query: vi.fn(async (..._call: unknown[]): Promise<unknown> => null),
  connectionState: () => ({ isWebSocketConnected: true }),
  subscribeToConnectionState: (_listener: (state: object) => void) => () => {},
  client: {
    localQueryResult(name: string, args: object) {
      const result = resultOf(`${name} ${JSON.stringify(args)}`);
      if (result instanceof Error) throw result;
      return result;
    }
  },
  onUpdate(
    query: FunctionReference<'query'>,
    args: object,
    tell: (data: unknown) => void,
    fail: (error: Error) => void
  ) {
    const key = `${getFunctionName(query)} ${JSON.stringify(args)}`;
    subscriptions.push(key);
    let isAnswered = false;
    const stop = $effect.root(() => {
      $effect(() => {
        const result = resultOf(key);
        isAnswered ||= result !== undefined;
        if (result instanceof Error) fail(result);
        else if (isAnswered) tell(result);
      });
    });
    return () => {
      stop();
      subscriptions.splice(subscriptions.indexOf(key), 1);
    };
  }
};

export const setupConvex = () => {};
export const useConvexClient = () => client;

/**
 * What the live queries answer: by function, or by function and arguments (`conversations:get {"id":"c"}`) where
 * they matter. An error fails the query, and what has no answer is still loading.
 */
export const answers = new SvelteMap<string, unknown>();
/** The subscriptions that are open, each by function and arguments. */
export const subscriptions: string[] = [];

const resultOf = (key: string): unknown => answers.get(answers.has(key) ? key : key.split(' ')[0]);

export function answer(results: Record<string, unknown>): void {
  for (const [query, result] of Object.entries(results)) answers.set(query, result);
}

/** Signs in somebody new, whose organization the data service knows as "org". */
export function signIn(role: 'org:admin' | 'org:member' = 'org:admin', firstName: string | null = 'Maya') {
  const user = { id: crypto.randomUUID(), firstName, lastName: null, fullName: firstName, imageUrl: null };
  const organization = { id: 'clerk-org', name: 'One', slug: null, imageUrl: null, role, isActive: true };
  auth.hydrateFromServer({
    signedIn: true,
    me: { user, organizations: [organization], activeOrganization: organization }
  });
  answer({ 'connections:lookupIds': { organizationId: 'org' } });
}
