import { ConvexError } from 'convex/values';
import { errorMessage } from '$lib/utils/errorMessage';

const NOT_SIGNED_IN = /Not (?:authenticated|authorized)/;
const DENIED = new Set(['FORBIDDEN', 'NOT_FOUND', 'UNAUTHORIZED']);

/** The code that the backend gave its refusal; null for every other failure. */
export function convexErrorCode(error: unknown): string | null {
  if (typeof error !== 'object' || error === null || !('data' in error)) return null;
  const { data } = error;
  if (typeof data === 'string') return data;
  const code = (data as { code?: unknown } | null | undefined)?.code;
  return typeof code === 'string' ? code : null;
}

/** The token is missing or no longer good. */
export function isConvexUnauthenticated(error: unknown): boolean {
  if (error instanceof ConvexError && convexErrorCode(error) === 'UNAUTHENTICATED') return true;
  return NOT_SIGNED_IN.test(errorMessage(error));
}

/** The document is gone, or isn't the user's. */
export function isConvexAccessDenied(error: unknown): boolean {
  return DENIED.has(convexErrorCode(error) ?? '');
}
