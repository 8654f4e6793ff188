import { errorMessage } from '$lib/utils/errorMessage';

/** A failure in the backend's own words, without what the data service's client writes around them. */
export const backendMessage = (error: unknown): string =>
  errorMessage(error)
    .replace(/^\[CONVEX [^\]]*\]\s*(\[Request ID: [^\]]*\]\s*)?/, '')
    .replace(/\s*Called by client\s*$/, '');
