import { constants as cryptoConstants } from 'node:crypto';
import { closeSync, constants, fstatSync, openSync, readSync } from 'node:fs';
import type { SecureContextOptions } from 'node:tls';
import { parseConnectionUri, type ConnectionUri } from '@halcyr/connection-uri';
import { DATABASES, type DatabaseFacts, type DatabaseType } from '@halcyr/shared/databases';
import { AdapterError } from '../shared/adapterError.ts';

export interface Encryption extends Pick<SecureContextOptions, 'minVersion' | 'ciphers' | 'secureOptions'> {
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
  /** The ways to connect, the preferred one first; `undefined` is the way without encryption. */
  ways: (Encryption | undefined)[];
}

/**
 * Takes the address apart here instead of in the driver: drivers also accept options in it that switch off
 * what keeps a read harmless.
 */
export function parseServerAddress(uri: string, provider: DatabaseType): ServerAddress {
  let parsed: ConnectionUri;
  try {
    parsed = parseConnectionUri(uri);
  } catch {
    // The parser's own failure would repeat the address with its password.
    throw new AdapterError(`invalid_${provider}_uri`);
  }
  const { schemes, port }: DatabaseFacts = DATABASES[provider];
  const { protocol } = parsed.url;
  if (!schemes.includes(`${protocol}//`)) throw new AdapterError(`unsupported_scheme:${protocol}`);
  const host = decodeURIComponent(parsed.hostname).replace(/^\[(.*)\]$/, '$1') || 'localhost';
  return {
    host,
    port: Number(parsed.port) || port!,
    user: parsed.username || undefined,
    password: parsed.password || undefined,
    database: parsed.database || undefined,
    ways: waysOf(parsed.searchParams, host)
  };
}

/**
 * Old servers know only old encryption, which the runtime refuses by itself. Where nobody checks the server's
 * certificate, it protects hardly less than the new.
 */
export const OLD_ENCRYPTION = {
  minVersion: 'TLSv1',
  ciphers: 'DEFAULT@SECLEVEL=0',
  secureOptions:
    cryptoConstants.SSL_OP_LEGACY_SERVER_CONNECT | cryptoConstants.SSL_OP_DONT_INSERT_EMPTY_FRAGMENTS
} as const;

/**
 * Without a wish in the address, encryption is used where the server offers it. On this computer it only takes
 * time, unless a tunnel begins here whose other end insists on it.
 */
function waysOf(options: URLSearchParams, host: string): ServerAddress['ways'] {
  const wish = ['sslmode', 'ssl-mode', 'sslMode', 'ssl'].map((name) => options.get(name)).find(Boolean);
  const mode = wish?.toLowerCase() ?? 'prefer';
  if (/^(disabled?|false|0)$/.test(mode)) return [undefined];
  const ca = options.get('sslrootcert') ?? options.get('ssl-ca');
  const verifyIdentity = /verify[-_](full|identity)|"rejectunauthorized":\s*true/.test(mode);
  const rejectUnauthorized = verifyIdentity || /verify[-_]ca/.test(mode);
  const tls = {
    ...(!rejectUnauthorized && OLD_ENCRYPTION),
    rejectUnauthorized,
    verifyIdentity,
    ...(ca && { ca: readCertificate(ca) })
  };
  if (!/^(allow|prefer(red)?)$/.test(mode)) return [tls];
  return !wish && isLocal(host) ? [undefined, tls] : [tls, undefined];
}

const LONGEST_CERTIFICATE = 1024 * 1024;

/**
 * Whoever shares a connection names a file on everyone's computer. A device or pipe could be read without an end,
 * and merely opening a file of another computer can send the user's Windows login there.
 */
export function readCertificate(path: string): string {
  const refusal = new AdapterError(`unreadable_ca_file:${path}`);
  if (/^[\\/]{2}/.test(path)) throw refusal;
  const file = openSync(path, constants.O_RDONLY | (constants.O_NONBLOCK ?? 0));
  try {
    if (!fstatSync(file).isFile()) throw refusal;
    const text = Buffer.alloc(LONGEST_CERTIFICATE);
    return text.toString('utf8', 0, readSync(file, text));
  } finally {
    closeSync(file);
  }
}

/** Whether that is this computer, by its name, its address or a socket. */
export const isLocal = (host: string): boolean => /^(localhost|127\.[\d.]+|::1|\/.*)$/.test(host);

/**
 * A connection that is silent for so long is asked whether its server can still be reached. Left to itself the
 * system waits two hours, and an extract, which has no time limit, would wait with it.
 */
export const KEEP_ALIVE_DELAY_MS = 30_000;

/** How drivers word that a server has no encryption, and servers that they demand it: MySQL may only deny access. */
const LACKS_TLS = /not support (SSL|secure)/i;
const DEMANDS_TLS = /no encryption|SSL off|SSL connection is required|insecure|Access denied for user/i;

/** Connects in the preferred way, or in the other one when the server wants that and the address allows it. */
export async function connectWithTls<T>(
  { ways }: ServerAddress,
  connect: (tls: Encryption | undefined) => Promise<T>
): Promise<T> {
  const [preferred, other] = ways;
  try {
    return await connect(preferred);
  } catch (error) {
    const wantsOther = (preferred ? LACKS_TLS : DEMANDS_TLS).test(String(error));
    if (ways.length === 1 || !wantsOther) throw error;
    return connect(other).catch((again) => {
      throw LACKS_TLS.test(String(again)) ? error : again;
    });
  }
}
