/**
 * Goes with every answer. Texts of an agent stand in these pages, and what strangers wrote stands in them: nothing
 * there may reach an address by itself, not even by looking up the name of a link's host. Only the application's own
 * code asks other servers for something. Pages have scripts in them, so theirs stands in `svelte.config.js`.
 */
export const PAGE_POLICY = {
  'Content-Security-Policy': [
    "default-src 'self' 'wasm-unsafe-eval' data: blob:",
    'connect-src * data: blob:',
    "img-src 'self' data: blob:",
    "media-src 'none'",
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'"
  ].join('; '),
  'X-DNS-Prefetch-Control': 'off'
};
