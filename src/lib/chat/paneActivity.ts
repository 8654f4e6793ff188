import { createOptionalContext } from '$lib/utils/optionalContext';

export interface PaneHolds {
  /** How many are open. */
  readonly busy: number;
  /** Work has begun that a hidden pane couldn't go on with; it ends when the returned function is called. */
  hold(): () => void;
}

export function createPaneHolds(): PaneHolds {
  let busy = 0;
  return {
    get busy() {
      return busy;
    },
    hold() {
      let isHeld = true;
      busy++;
      return () => {
        if (isHeld) busy--;
        isHeld = false;
      };
    }
  };
}

/** What the parts of a conversation know about the pane that they stand in. */
export interface ConversationPaneActivity extends PaneHolds {
  /** False in a pane that is only kept for the user's return. */
  readonly active: boolean;
}

const OUTSIDE: ConversationPaneActivity = { active: true, busy: 0, hold: () => () => {} };

const [getContext, setConversationPaneActivity] = createOptionalContext<ConversationPaneActivity>();

export { setConversationPaneActivity };

/** Outside of a pane everything counts as on screen. */
export function getConversationPaneActivity(): ConversationPaneActivity {
  return getContext() ?? OUTSIDE;
}
