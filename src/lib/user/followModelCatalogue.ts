import type { ConvexClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { resetModels } from '$lib/stores/chatStore';
import { desktopBridge } from '$lib/desktopBridge';

const getLlmAvailability = makeFunctionReference<'query'>('organizations:getLlmAvailability');

export interface CatalogueScope {
  /** The data service's id of the active organization; null while it isn't known. */
  organizationId: string | null;
  /** An organization is active, but the data service has none for it. */
  isMissing: boolean;
}

function askForModels(organizationId: string | null, invalidateAccess?: boolean): void {
  // The catalogue itself arrives as an event, and its failures with it.
  desktopBridge.ai.getModels(organizationId, true, invalidateAccess).catch(() => {});
}

/** Has the host load the organization's models, and again whenever they may have changed, until it is ended. */
export function followModelCatalogue(
  client: Pick<ConvexClient, 'onUpdate'>,
  { organizationId, isMissing }: CatalogueScope
): () => void {
  resetModels();
  askForModels(null);
  if (!organizationId) {
    if (isMissing) resetModels('error');
    return () => {};
  }

  let known = '';
  const unsubscribe = client.onUpdate(
    getLlmAvailability,
    { organizationId },
    (availability) => {
      const text = JSON.stringify(availability);
      if (text === known) return;
      known = text;
      askForModels(organizationId, true);
    },
    () => {
      resetModels('error');
      askForModels(null);
    }
  );
  const renew = () => askForModels(organizationId);
  window.addEventListener('focus', renew);
  return () => {
    unsubscribe();
    window.removeEventListener('focus', renew);
  };
}
