import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ModelsPayload, ModelSummary } from '../bridge/types.ts';
import { createModelCatalogue, type ModelCatalogue } from './models.ts';

type Request = { type: 'list_models'; requestId: string; organizationId?: string };

let requests: Request[];
let pushed: ModelsPayload[];
let isReady: boolean;
let catalogue: ModelCatalogue;

const LOADING = { models: [], status: 'loading' };
const model = (id: string, access?: Partial<ModelSummary>) => ({
  id,
  displayName: id,
  provider: 'p',
  ...access
});

function answer(models: ModelSummary[], fields: Partial<ModelsPayload> = {}): void {
  const { requestId, organizationId = null } = requests.at(-1)!;
  catalogue.acceptAnswer({
    type: 'models_list',
    requestId,
    organizationId,
    models,
    status: 'ready',
    ...fields
  });
}

beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  pushed = [];
  isReady = true;
  catalogue = createModelCatalogue({
    random: () => 0.5,
    send(frame) {
      if (isReady) requests.push(frame);
      return isReady;
    },
    push: (payload) => void pushed.push(payload)
  });
});
afterEach(() => vi.useRealTimers());

it('serves the pinned organization, with one request for everyone who asks meanwhile', () => {
  expect(catalogue.getModels()).toEqual(LOADING);
  expect(catalogue.getModels('org', true)).toEqual(LOADING);
  catalogue.getModels('org', true);
  catalogue.refresh();
  expect(requests).toMatchObject([{ type: 'list_models', organizationId: 'org' }]);

  answer([model('a')], { organizationId: null });
  answer([model('a')], { requestId: 'older' });
  expect(catalogue.getModels()).toEqual(LOADING);
  answer([model('a')]);
  expect(catalogue.getModels()).toEqual({ models: [model('a')], status: 'ready' });
  expect(pushed).toMatchObject([LOADING, { type: 'models_list', organizationId: 'org', status: 'ready' }]);

  catalogue.getModels('org', true);
  expect(requests).toHaveLength(2);
  answer([], { status: 'loading' });
  expect(catalogue.getModels()).toEqual({ models: [], status: 'error' });
});

it('keeps what it knew of access until the backend has found out again', () => {
  catalogue.getModels('org', true);
  answer([model('a', { accessible: true }), model('b', { accessible: false })]);
  catalogue.getModels('org', true);
  answer([model('a'), model('b', { accessible: null }), model('c')], { accessPending: true });
  const access = () => catalogue.cachedModels!.map(({ accessible }) => accessible);
  expect(access()).toEqual([true, null, undefined]);
  catalogue.getModels('org', true);
  expect(requests).toHaveLength(2);
  answer([model('a', { accessible: false })]);
  expect(access()).toEqual([false]);

  expect(catalogue.getModels('org', false, true).models).toEqual([model('a', { accessible: null })]);
  expect(pushed.at(-1)).toEqual({ models: [model('a', { accessible: null })], status: 'ready' });
});

it('asks five times more before it gives up, sent or not', async () => {
  catalogue.getModels('org', true);
  await vi.advanceTimersByTimeAsync(2000 + 4 * 7500);
  expect(requests).toHaveLength(6);
  isReady = false;
  expect(pushed).toEqual([LOADING]);
  await vi.advanceTimersByTimeAsync(7500);
  expect(pushed).toEqual([LOADING, { models: [], status: 'error' }]);

  catalogue.getModels('org', true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toHaveLength(6);
  expect(pushed).toHaveLength(3);
});

it('keeps its list while the socket is away, and drops it with the account or the organization', async () => {
  catalogue.getModels('org', true);
  answer([model('a')]);
  pushed = [];
  catalogue.getModels('org', true);
  catalogue.forgetRequest();
  expect(pushed).toEqual([]);
  catalogue.refresh();
  expect(requests).toHaveLength(3);

  expect(catalogue.getModels(null, true)).toEqual(LOADING);
  expect(pushed).toEqual([]);
  expect(catalogue.cachedModels).toBeNull();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toHaveLength(3);

  catalogue.refresh();
  expect(requests[3]).not.toHaveProperty('organizationId');
  answer([model('base')], { organizationId: undefined });
  expect(catalogue.cachedModels).toBeNull();
  answer([model('base')]);
  catalogue.forgetRequest();
  expect(pushed).toHaveLength(1);
  catalogue.drop();
  expect(pushed.at(-1)).toEqual(LOADING);
});
