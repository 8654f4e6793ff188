import { readFileSync } from 'node:fs';
import { parseConnectionUri, type ConnectionUri } from '@halcyr/connection-uri';

export interface Encryption {
  /** Whether the server must show a certificate that can be trusted. */
  rejectUnauthorized: boolean;
  /** Whether that must also be made out to the server's name. */
  verifyIdentity: boolean;
  ca?: string;
}

export interface ServerAddress {
  host: string;
  port: number;
  user?: string;
  password?: string;
  database?: string;
  /** Absent when the connection is not to be encrypted. */
  tls?: Encryption;
  /** Whether a server without encryption is accepted too. */
  tlsOptional: boolean;
}

/**
 * Takes the address apart here instead of in the driver: drivers also accept options in it that switch off
 * what keeps a read harmless.
 */
export function parseServerAddress(
  uri: string,
  { provider, schemes, defaultPort }: { provider: string; schemes: string[]; defaultPort: number }
): ServerAddress {
  let parsed: ConnectionUri;
  try {
    parsed = parseConnectionUri(uri);
  } catch {
    // The parser's own failure would repeat the address with its password.
    throw new Error(`invalid_${provider}_uri`);
  }
  if (!schemes.includes(parsed.url.protocol)) throw new Error(`unsupported_scheme:${parsed.url.protocol}`);
  const host = decodeURIComponent(parsed.hostname).replace(/^\[(.*)\]$/, '$1') || 'localhost';
  return {
    host,
    port: Number(parsed.port) || defaultPort,
    user: parsed.username || undefined,
    password: parsed.password || undefined,
    database: parsed.database || undefined,
    ...encryptionOf(parsed.searchParams, host)
  };
}

/** Without a wish in the address, encryption is used where the server offers it and the network is involved. */
function encryptionOf(options: URLSearchParams, host: string): Pick<ServerAddress, 'tls' | 'tlsOptional'> {
  const wish = ['sslmode', 'ssl-mode', 'sslMode', 'ssl'].map((name) => options.get(name)).find(Boolean);
  const mode = wish?.toLowerCase() ?? (isLocal(host) ? 'disable' : 'prefer');
  if (/^(disabled?|false|0)$/.test(mode)) return { tls: undefined, tlsOptional: false };
  const ca = options.get('sslrootcert') ?? options.get('ssl-ca');
  const verifyIdentity = /verify[-_](full|identity)|"rejectunauthorized":\s*true/.test(mode);
  const rejectUnauthorized = verifyIdentity || /verify[-_]ca/.test(mode);
  return {
    tls: { rejectUnauthorized, verifyIdentity, ...(ca && { ca: readFileSync(ca, 'utf8') }) },
    tlsOptional: /^(allow|prefer(red)?)$/.test(mode)
  };
}

const isLocal = (host: string) => /^(localhost|127\..*|::1|\/.*)$/.test(host);

/** Connects, without encryption when that is all the server can do and the address allows it. */
export async function connectWithTls<T>(
  address: ServerAddress,
  connect: (tls: Encryption | undefined) => Promise<T>,
  isUnsupported: (error: unknown) => boolean
): Promise<T> {
  try {
    return await connect(address.tls);
  } catch (error) {
    if (!address.tls || !address.tlsOptional || !isUnsupported(error)) throw error;
    return connect(undefined);
  }
}
