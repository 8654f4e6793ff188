import { isRecord, parseJsonOrNull } from '$lib/utils/json';

/** Which environment the sidebar's navigator shows; kept in a cookie, so that the server paints it so. */
export interface EnvironmentNavState {
  /** Null shows all. */
  selectedId: string | null;
}

export const ENVIRONMENT_NAV_COOKIE_NAME = 'halcyr_environment_nav_state';
/** Renewed by every change. */
export const ENVIRONMENT_NAV_COOKIE_MAX_AGE_SEC = 31_536_000;
export const MAX_ENVIRONMENT_ID_LENGTH = 128;
export const DEFAULT_ENVIRONMENT_NAV_STATE: Readonly<EnvironmentNavState> = Object.freeze({
  selectedId: null
});

export function normalizeSelectedId(value: unknown): string | null {
  const isId = typeof value === 'string' && value.length > 0 && value.length <= MAX_ENVIRONMENT_ID_LENGTH;
  return isId ? value : null;
}

/** Reads the cookie's value, percent-encoded or not. Whatever can't be read gives the default. */
export function parseEnvironmentNavState(raw: string | null | undefined): EnvironmentNavState {
  const state = parseJsonOrNull(decode(raw ?? ''));
  if (!isRecord(state)) return { ...DEFAULT_ENVIRONMENT_NAV_STATE };
  return { selectedId: normalizeSelectedId(state.selectedId) };
}

export function serializeEnvironmentNavState({ selectedId }: EnvironmentNavState): string {
  return encodeURIComponent(JSON.stringify({ selectedId: normalizeSelectedId(selectedId) }));
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
