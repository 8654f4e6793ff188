import { randomUUID } from 'node:crypto';
import { systemClock, type Clock } from '../base/clock.ts';
import type { ModelsPayload, ModelsStatus, ModelSummary } from '../bridge/types.ts';

const MAX_MODEL_FETCH_ATTEMPTS = 5;
const FIRST_CHECK_MS = 2000;
const RETRY_MS = 5000;
/** How long a request that is under way serves everyone who asks for the same list. */
const SHARED_REQUEST_MS = 20_000;

/** An organization by the data service's id; null stands for the base list. */
type OrganizationId = string | null;

export interface ModelCatalogueOptions extends Partial<Clock> {
  /** A number from 0 up to 1. */
  random?: () => number;
  /** Hands a frame to the authenticated socket; false when there is none. */
  send(frame: { type: 'list_models'; requestId: string; organizationId?: string }): boolean;
  /** Tells the window. */
  push(payload: ModelsPayload): void;
}

/** The models that the user may pick, kept for one pinned organization. */
export interface ModelCatalogue {
  /** The list kept at this moment, or null. */
  readonly cachedModels: ModelSummary[] | null;
  /** Answers the window; an `organizationId`, null too, pins that organization. */
  getModels(organizationId?: OrganizationId, force?: boolean, invalidateAccess?: boolean): ModelsPayload;
  /** Fetches the pinned organization's list again. */
  refresh(): void;
  acceptAnswer(frame: ModelsPayload): void;
  /** The socket has closed: an answer on its way is lost, the list stays. */
  forgetRequest(): void;
  /** Drops the list and the request for it. */
  drop(): void;
  stopRetrying(): void;
  unpin(): void;
}

export function createModelCatalogue(options: ModelCatalogueOptions): ModelCatalogue {
  const { now = systemClock.now, after = systemClock.after, random = Math.random, send, push } = options;
  let cache: { models: ModelSummary[]; status: ModelsStatus; organizationId: OrganizationId } | null = null;
  let pinned: OrganizationId = null;
  /** Stays after its answer, since a second one may follow with the access resolved. */
  let request: { id: string; organizationId: OrganizationId; isShared: boolean; sentAt: number } | null =
    null;
  let retrying: { organizationId: OrganizationId; attempts: number; cancel: () => void } | null = null;

  const isCached = (organizationId: OrganizationId) =>
    cache !== null && cache.organizationId === organizationId;

  function fetchModels(organizationId: OrganizationId): void {
    const id = randomUUID();
    const wasSent = send({ type: 'list_models', requestId: id, ...(organizationId && { organizationId }) });
    if (wasSent) request = { id, organizationId, isShared: true, sentAt: now() };
  }

  function stopRetrying(): void {
    retrying?.cancel();
    retrying = null;
  }

  function retry(organizationId: OrganizationId): void {
    const loop = { organizationId, attempts: 0, cancel: after(FIRST_CHECK_MS, check) };
    retrying = loop;

    function check(): void {
      if (isCached(organizationId) || loop.attempts === MAX_MODEL_FETCH_ATTEMPTS) {
        retrying = null;
        if (isCached(organizationId)) return;
        // Whoever asks next must not wait for the request that was given up.
        if (request) request.isShared = false;
        return push({ models: [], status: 'error' });
      }
      loop.attempts++;
      fetchModels(organizationId);
      loop.cancel = after(RETRY_MS + random() * RETRY_MS, check);
    }
  }

  function ensureModels(organizationId: OrganizationId, force: boolean): void {
    if (!force && cache && isCached(organizationId)) {
      return push({ type: 'models_list', models: cache.models, status: cache.status });
    }
    const isOnItsWay =
      request?.isShared &&
      request.organizationId === organizationId &&
      now() - request.sentAt < SHARED_REQUEST_MS;
    if (isOnItsWay) return;
    if (retrying && retrying.organizationId !== organizationId) stopRetrying();
    fetchModels(organizationId);
    if (!retrying) retry(organizationId);
  }

  function drop(): void {
    cache = request = null;
    push({ models: [], status: 'loading' });
  }

  return {
    get cachedModels() {
      return cache?.models ?? null;
    },
    getModels(organizationId, force = false, invalidateAccess = false) {
      const loading: ModelsPayload = { models: [], status: 'loading' };
      if (organizationId !== undefined && organizationId !== pinned) {
        pinned = organizationId;
        cache = request = null;
        stopRetrying();
        // The window shows its own state while nothing is pinned.
        if (pinned !== null) push(loading);
      }
      if (pinned === null) return loading;
      if (invalidateAccess) {
        request = null;
        stopRetrying();
        if (cache && isCached(pinned)) {
          cache.models = cache.models.map((model) => ({ ...model, accessible: null }));
          push({ models: cache.models, status: cache.status });
        }
      }
      if (force) ensureModels(pinned, true);
      if (cache && isCached(pinned)) return { models: cache.models, status: cache.status };
      ensureModels(pinned, false);
      return loading;
    },
    refresh: () => ensureModels(pinned, true),
    acceptAnswer(frame) {
      const { organizationId } = frame;
      if (!request || organizationId !== pinned || frame.requestId !== request.id) return;
      const accessBefore = new Map(cache?.models.map((model) => [model.id, model.accessible]));
      const models = (Array.isArray(frame.models) ? frame.models : []).map((model) => {
        const accessible = accessBefore.get(model.id);
        return 'accessible' in model || accessible === undefined ? model : { ...model, accessible };
      });
      cache = { models, status: frame.status === 'ready' ? 'ready' : 'error', organizationId };
      stopRetrying();
      if (frame.accessPending !== true) request.isShared = false;
      push({ ...frame, models });
    },
    forgetRequest() {
      request = null;
      stopRetrying();
      if (!isCached(pinned)) push({ models: [], status: 'loading' });
    },
    drop,
    stopRetrying,
    unpin: () => void (pinned = null)
  };
}
