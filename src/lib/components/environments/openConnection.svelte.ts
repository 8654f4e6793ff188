import type { Connection } from '@halcyr/shared/dataService';

export interface ConnectionOpenerOptions {
  createEnvironment(environment: {
    name: string;
    connectionIds: string[];
    organizationId: string;
  }): Promise<string>;
  createConversation(conversation: { connectionListId: string; model: string }): Promise<string>;
  openConversation(id: string): Promise<void>;
}

/** Turns a press on a connection into a new conversation about it, in an environment of its own. */
export function createConnectionOpener(options: ConnectionOpenerOptions) {
  let openingId = $state<string | null>(null);
  let isFailed = $state(false);

  return {
    /** The connection whose conversation is being made; further presses do nothing meanwhile. */
    get openingId() {
      return openingId;
    },
    get isFailed() {
      return isFailed;
    },
    async open(
      { _id, name }: Pick<Connection, '_id' | 'name'>,
      { organizationId, model }: { organizationId: string; model: string }
    ): Promise<void> {
      if (openingId !== null) return;
      openingId = _id;
      isFailed = false;
      try {
        const connectionListId = await options.createEnvironment({
          name,
          connectionIds: [_id],
          organizationId
        });
        await options.openConversation(await options.createConversation({ connectionListId, model }));
      } catch (error) {
        console.error('Environment creation failed:', error);
        isFailed = true;
      } finally {
        openingId = null;
      }
    }
  };
}
