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

/** Of a session that has ended in this page. What lies in the storage stands on the disk too, and would stay there. */
let held: string | null = null;

function write(scope: string, viewState: ConversationViewState): string | null {
  const texts = viewState.unsentTexts();
  return texts.drafts.length > 0 || texts.answers.length > 0 ? JSON.stringify({ scope, ...texts }) : null;
}

/** Puts by what the user has written and not sent, for the page that is loaded next in this window. */
export function keepUnsentTexts(scope: string, viewState: ConversationViewState): void {
  const texts = write(scope, viewState);
  if (texts) withStorage((storage) => storage.setItem(KEY, texts));
}

/** The same, for whoever signs in next in this page. */
export function holdUnsentTexts(scope: string, viewState: ConversationViewState): void {
  held = write(scope, viewState);
}

/** Brings it back to the same user in the same organization; whoever else comes finds it gone. */
export function takeUnsentTexts(scope: string, viewState: ConversationViewState): void {
  const kept = parseJsonOrNull(held ?? withStorage((storage) => storage.getItem(KEY)));
  held = null;
  withStorage((storage) => storage.removeItem(KEY));
  if (isRecord(kept) && kept.scope === scope) viewState.restoreTexts(kept as unknown as UnsentTexts);
}
