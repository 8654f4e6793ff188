import { makeFunctionReference, type FunctionReference } from 'convex/server';
import { flushSync } from 'svelte';
import { afterEach, expect, it, vi } from 'vitest';
import { answer, answers, subscriptions } from '../testing/dataService.svelte';
import { liveQuery, type LiveQuery, type LiveQueryOptions } from './liveQuery.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));

let stop = () => {};
afterEach(() => {
  stop();
  answers.clear();
});

/** A query for the rows of an organization; null asks for none. */
function open(first: string | null, options?: LiveQueryOptions<string[]>) {
  let inputs = $state.raw({ organizationId: first });
  let query!: LiveQuery<string[]>;
  stop = $effect.root(() => {
    query = liveQuery<FunctionReference<'query'>, string[]>(
      makeFunctionReference<'query'>('rows:list'),
      () => (inputs.organizationId === null ? null : { ...inputs }),
      options
    );
  });
  return {
    query,
    ask(organizationId: string | null) {
      inputs = { organizationId };
      flushSync();
    }
  };
}

const rowsOf = (organizationId: string) => `rows:list {"organizationId":"${organizationId}"}`;

it('has at once what the client knows, uncopied, and follows it', () => {
  const rows = ['a'];
  answer({ [rowsOf('one')]: rows });
  const { query } = open('one', { initialData: ['old'] });
  expect(query.data).toBe(rows);
  flushSync();
  expect(query.data).toBe(rows);
  answer({ [rowsOf('one')]: ['a', 'b'] });
  flushSync();
  expect(query.data).toEqual(['a', 'b']);
  answer({ [rowsOf('one')]: new Error('refused') });
  flushSync();
  expect(query).toMatchObject({ data: undefined, error: new Error('refused'), isLoading: false });
});

it('shows the first data until the answer, and never for other arguments', () => {
  const { query, ask } = open('one', { initialData: ['first'] });
  expect(query).toMatchObject({ data: ['first'], isLoading: false });
  flushSync();
  expect(query.data).toEqual(['first']);
  ask('two');
  expect(query).toMatchObject({ data: undefined, isLoading: true });
  ask('one');
  expect(query).toMatchObject({ data: undefined, isLoading: true });
  ask(null);
  expect(query).toMatchObject({ data: undefined, isLoading: false });
});

it('subscribes once for equal arguments, and to nothing without any', () => {
  const { ask } = open(null);
  flushSync();
  expect(subscriptions).toEqual([]);
  ask('one');
  const subscribed = vi.spyOn(subscriptions, 'push');
  ask('one');
  expect(subscribed).not.toHaveBeenCalled();
  ask('two');
  expect(subscriptions).toEqual([rowsOf('two')]);
  stop();
  expect(subscriptions).toEqual([]);
});

it('keeps the previous data, marked as such, where that is wanted', () => {
  answer({ [rowsOf('one')]: ['one'] });
  const { query, ask } = open('one', { keepPreviousData: true });
  flushSync();
  ask('two');
  expect(query).toMatchObject({ data: ['one'], isStale: true, isLoading: false });
  answer({ [rowsOf('two')]: ['two'] });
  flushSync();
  expect(query).toMatchObject({ data: ['two'], isStale: false });
});
