/** For answers with a token or an identity. */
export const noStoreHeaders = { 'Cache-Control': 'no-store' };
