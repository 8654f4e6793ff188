/* eslint-disable svelte/prefer-svelte-reactivity -- What nobody draws needs no signals. */
import { untrack } from 'svelte';
import type { QuestionDrafts } from '$lib/stores/types';
import { createOptionalContext } from '$lib/utils/optionalContext';
import type { ReadingAnchor } from './scrollAnchor';

export const CONVERSATION_LIMIT = 20;
export const DRAFT_LIMIT = CONVERSATION_LIMIT;
export const MESSAGE_LIMIT = 100;
/** Parts a question that came back from what has been written since. */
const BETWEEN_TEXTS = '\n\n';
/** Of the draft on the home page, which has no conversation yet. */
export const NEW_CONVERSATION = 'new';
/** Slots that hold the user's answers to clarifying questions begin so. */
export const ANSWERS_SLOT = 'answers:';

/** A conversation's unsent text. */
export class DraftRecord {
  text = $state('');
  /** The selection's. */
  start = $state(0);
  end = $state(0);
}

/** What the user chose inside one result card; the card decides what it holds. */
export type ResultChoices = Record<string, unknown>;

/** What the user has written and not sent. */
export interface UnsentTexts {
  drafts: [conversationId: string, draft: { text: string; start: number; end: number }][];
  answers: [conversationId: string, messageId: string, key: string, choices: ResultChoices][];
}

interface ConversationRecord {
  messages: Map<string, Map<string, ResultChoices>>;
  anchor?: ReadingAnchor;
}

/** The entry under the key, made if need be. The map's order is that of last use, the latest at the end. */
function touch<Value>(map: Map<string, Value>, key: string, create: () => Value): Value {
  const value = map.get(key) ?? create();
  map.delete(key);
  map.set(key, value);
  return value;
}

function createChoices(): ResultChoices {
  const choices = $state<ResultChoices>({});
  return choices;
}

/**
 * What a conversation's screen finds again when the user comes back to it: the unsent text, the place in the list,
 * and the choices made in its cards. It lives as long as the signed-in user and organization.
 */
export class ConversationViewState implements QuestionDrafts {
  readonly #drafts = new Map<string, DraftRecord>();
  readonly #conversations = new Map<string, ConversationRecord>();
  /** Never forgotten to make room. */
  #activeId: string | null = null;

  get conversationCount(): number {
    return this.#conversations.size;
  }

  setActive(conversationId: string | null): void {
    this.#activeId = conversationId;
  }

  draft(conversationId: string): DraftRecord {
    // Whoever asks while rendering depends on the draft, not on what the search for a victim reads.
    return untrack(() => {
      const draft = touch(this.#drafts, conversationId, () => new DraftRecord());
      while (this.#drafts.size > DRAFT_LIMIT) {
        const candidates = this.#dispensable(this.#drafts, conversationId);
        const victim = candidates.find((id) => !this.#drafts.get(id)!.text) ?? candidates[0];
        if (victim === undefined) break;
        this.#drafts.delete(victim);
      }
      return draft;
    });
  }

  anchor(conversationId: string): ReadingAnchor | undefined {
    return this.#conversation(conversationId).anchor;
  }

  saveAnchor(conversationId: string, anchor: ReadingAnchor): void {
    this.#conversation(conversationId).anchor = anchor;
  }

  /** The same object for the same slot, until it is forgotten. */
  result(conversationId: string, messageId: string, key: string): ResultChoices {
    return untrack(() => {
      const { messages } = this.#conversation(conversationId);
      const slots = touch(messages, messageId, () => new Map<string, ResultChoices>());
      if (messages.size > MESSAGE_LIMIT) messages.delete(messages.keys().next().value!);
      return touch(slots, key, createChoices);
    });
  }

  unsentTexts(): UnsentTexts {
    const drafts: UnsentTexts['drafts'] = [];
    for (const [id, { text, start, end }] of this.#drafts) if (text) drafts.push([id, { text, start, end }]);
    const answers: UnsentTexts['answers'] = [];
    for (const [id, { messages }] of this.#conversations)
      for (const [messageId, slots] of messages)
        for (const [key, choices] of slots)
          if (key.includes(`:${ANSWERS_SLOT}`)) answers.push([id, messageId, key, choices]);
    return { drafts, answers };
  }

  restoreTexts({ drafts, answers }: UnsentTexts): void {
    for (const [id, { text, start, end }] of drafts) {
      const draft = this.draft(id);
      if (draft.text) this.giveBack(id, text);
      else Object.assign(draft, { text, start, end });
    }
    for (const [id, messageId, key, choices] of answers)
      Object.assign(this.result(id, messageId, key), choices);
  }

  clear(): void {
    this.#drafts.clear();
    this.#conversations.clear();
    this.#activeId = null;
  }

  giveBack(conversationId: string, text: string): void {
    const draft = this.draft(conversationId);
    draft.text = draft.text.trim() ? text + BETWEEN_TEXTS + draft.text : text;
    draft.start = draft.end = draft.text.length;
  }

  takeAway(conversationId: string, text: string): void {
    const draft = this.#drafts.get(conversationId);
    if (draft?.text !== text && !draft?.text.startsWith(text + BETWEEN_TEXTS)) return;
    draft.text = draft.text.slice(text.length + BETWEEN_TEXTS.length);
    draft.start = draft.end = draft.text.length;
  }

  #conversation(conversationId: string): ConversationRecord {
    const record = touch(this.#conversations, conversationId, () => ({ messages: new Map() }));
    while (this.#conversations.size > CONVERSATION_LIMIT) {
      const [victim] = this.#dispensable(this.#conversations, conversationId);
      if (victim === undefined) break;
      this.#conversations.delete(victim);
    }
    return record;
  }

  /** Least recently used first. */
  #dispensable(map: Map<string, unknown>, wanted: string): string[] {
    return [...map.keys()].filter((id) => id !== this.#activeId && id !== wanted);
  }
}

export const createConversationViewState = (): ConversationViewState => new ConversationViewState();

/** Where the cards of one message keep their choices. Its members are read at each lookup, so they may be live. */
export interface ResultContext {
  readonly store: ConversationViewState | null | undefined;
  readonly conversationId: string | null | undefined;
  /** The same for a live message and its stored row. */
  readonly messageId: string;
  /** The path of the slot's owner inside the message. */
  readonly prefix: string;
}

export const [getResultContext, setResultContext] = createOptionalContext<ResultContext>();

/** Nothing where there is no place to keep them; the card then keeps its choices itself. */
export function resultChoices(context: ResultContext | undefined, name: string): ResultChoices | undefined {
  if (!context?.store || !context.conversationId) return undefined;
  const { store, conversationId, messageId, prefix } = context;
  return store.result(conversationId, messageId, `${prefix}:${name}`);
}
