import type { Id } from './documents.ts';

export interface Refusal {
  /** Travels as the error's data, as the application expects of codes. */
  code?: string;
  message: string;
  /** How often it refuses; absent, always. */
  times?: number;
}

/** What a test turns to see a failure that doesn't come by itself. Reachable in-process only. */
export interface Switches {
  /** Data-service functions that fail, by name: "conversations:rename". */
  refused: Map<string, Refusal>;
  /** Conversations that are nobody's: null answers them with nothing, a code fails. */
  denied: Map<Id, 'FORBIDDEN' | 'NOT_FOUND' | 'UNAUTHORIZED' | null>;
  /** The sign-in page sends this user back at once, without a page to click on. */
  signInAs: Id | null;
  /** Seconds that a token lives. */
  tokenLifetime: number;
  agent: {
    /** The version that the agent wants the desktop to have; null takes any. */
    expectedClientVersion: string | null;
    /** The next turn plays this scene, whatever was asked. */
    nextScene: string | null;
    /** Models that don't exist are offered and named, for work on the screens that show them. */
    inventsModels: boolean;
    /** Answers come at once instead of at reading speed. */
    fullSpeed: boolean;
    /**
     * Awaited before each frame leaves: hold it back as long as you like, or close its socket. A new status of a
     * stored answer comes by too, with the type "row".
     */
    beforeFrame:
      | ((frame: { type: string; [field: string]: unknown }) => void | 'close' | Promise<void | 'close'>)
      | null;
  };
}

export function createSwitches(): Switches {
  return {
    refused: new Map(),
    denied: new Map(),
    signInAs: null,
    tokenLifetime: 60,
    agent: {
      expectedClientVersion: null,
      nextScene: null,
      inventsModels: false,
      fullSpeed: false,
      beforeFrame: null
    }
  };
}
