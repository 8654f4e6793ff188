export { parseOdbcString, writeOdbcString } from './odbcString.ts';

const UNSAFE_IN_USER_PART = /[?#@\\[\] ]/;
const TO_ENCODE = /[?#@\\[\] %]/g;

/**
 * Percent-encodes a user name and password that were typed as they are, so that any URL parser can take the
 * address apart. Credentials without a troublesome character are left alone: they may be encoded already.
 */
export function sanitizeConnectionUri(uri: string): string {
  const schemeEnd = uri.indexOf('://');
  if (schemeEnd < 0) return uri;
  const start = schemeEnd + 3;
  const slash = uri.indexOf('/', start);
  const authority = uri.slice(start, slash < 0 ? undefined : slash);
  const at = authority.lastIndexOf('@');
  const userPart = authority.slice(0, Math.max(at, 0));
  if (!UNSAFE_IN_USER_PART.test(userPart)) return uri;

  const colon = userPart.indexOf(':');
  const parts = colon < 0 ? [userPart] : [userPart.slice(0, colon), userPart.slice(colon + 1)];
  const encoded = parts.map((part) => part.replace(TO_ENCODE, encodeURIComponent)).join(':');
  return uri.slice(0, start) + encoded + uri.slice(start + at);
}

export interface ConnectionUri {
  url: URL;
  username: string;
  password: string;
  hostname: string;
  /** Empty when the address names none. */
  port: string;
  /** Empty when the address names none. */
  database: string;
  searchParams: URLSearchParams;
}

/** What follows the first one of several servers, as the address of a MongoDB cluster names them. */
const FURTHER_SERVERS = /^(mongodb:\/\/(?:[^/@]*@)?[^,/?@]*),[^/?@]*/i;

/** Takes a connection address apart, by its first server when it names several; throws for text that is no URL. */
export function parseConnectionUri(uri: string): ConnectionUri {
  const url = new URL(sanitizeConnectionUri(uri).replace(FURTHER_SERVERS, '$1'));
  return {
    url,
    username: decode(url.username),
    password: decode(url.password),
    hostname: url.hostname,
    port: url.port,
    database: decode(url.pathname.replace(/^\//, '')),
    searchParams: url.searchParams
  };
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
