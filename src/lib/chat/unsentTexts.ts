import { isRecord, parseJsonOrNull } from '$lib/utils/json';
import type { ConversationViewState, UnsentTexts } from './conversationViewState.svelte';

const KEY = 'halcyr:unsent';

/** A page without the right to store anything loses them. */
function withStorage<Result>(access: (storage: Storage) => Result): Result | undefined {
  try {
    return access(sessionStorage);
  } catch {
    return undefined;
  }
}

/** Puts by what the user has written and not sent, for the page that is loaded next in this window. */
export function keepUnsentTexts(scope: string, viewState: ConversationViewState): void {
  const texts = viewState.unsentTexts();
  if (texts.drafts.length > 0 || texts.answers.length > 0)
    withStorage((storage) => storage.setItem(KEY, JSON.stringify({ scope, ...texts })));
}

/** Brings it back to the same user in the same organization; whoever else comes finds it gone. */
export function takeUnsentTexts(scope: string, viewState: ConversationViewState): void {
  const kept = parseJsonOrNull(withStorage((storage) => storage.getItem(KEY)));
  withStorage((storage) => storage.removeItem(KEY));
  if (isRecord(kept) && kept.scope === scope) viewState.restoreTexts(kept as unknown as UnsentTexts);
}
