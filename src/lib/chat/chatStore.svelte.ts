import type { ModelsStatus } from '$bridge/types';

let language = $state('en');

export function setLanguage(next: string): void {
  language = next;
}

export function getLanguage(): string {
  return language;
}

/** Empties the model catalogue, so that answers for an earlier organization no longer count. */
export function resetModels(_status: ModelsStatus = 'loading'): void {}

/** Follows the agent's events until the returned function is called. */
export function subscribeAiEvents(): () => void {
  return () => {};
}
