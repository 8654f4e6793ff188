import { DATABASES } from '@halcyr/shared/databases';
import {
  DEFAULT_PORT_BY_PROTOCOL,
  getConnectionTypeEntry,
  parseConnectionUri,
  parseOdbcString
} from '$lib/connections/connectionTypes';
import { isolate } from '$lib/utils/isolate';
import { m } from '$messages';

export interface ConnectionResult {
  ok: boolean;
  error?: string;
  /** The driver's own words, where `error` puts them into the user's. */
  detail?: string;
}

/** What the connection string names, ready to stand in a sentence of either direction. */
interface Place {
  host: string;
  port: string;
  user: string;
  database: string;
  /** The service's own place for data, where there is one. */
  project: string;
  /** The kind of database, and what its connection strings look like. */
  label: string;
  example: string;
}

type Explanation = (place: Place) => string;

/** A server that knows only old encryption is spoken to as long as it needn't prove itself. */
const UNPROVEN = /certificate|unsupported protocol|alert protocol version|legacy renegotiation/i;

/** The login of an address ends at the first slash: with one inside a password, its beginning is taken for the server. */
const SLASH_IN_LOGIN = /^[a-z][\w+.-]*:\/\/[^/@]*\/[^?]*@/i;
const explainSlash = withOption(m.conn_failure_uri_slash, '%2F');

/** How the drivers say it, in the order in which a connection meets them; the first sign that fits counts. */
const EXPLANATIONS: [sign: RegExp, explanation: Explanation, onlyType?: string][] = [
  [
    /^invalid_\w+_uri|^invalid url|unable to parse host|host list are required|unescaped characters/i,
    m.conn_failure_uri_unreadable
  ],
  [
    /EAI_AGAIN|ENETUNREACH|ENETDOWN|^query(Srv|Txt) E(CONNREFUSED|TIMEOUT)|^dns_\w+_timeout/,
    m.conn_failure_no_network
  ],
  // The service is always there, so what keeps it from being reached is on this side.
  [/^bigquery_test_timeout|ENOTFOUND|ECONNREFUSED|ETIMEDOUT/, m.conn_failure_service_silent, 'bigquery'],
  [/invalid authentication credentials|invalid_grant/i, m.conn_failure_key_refused, 'bigquery'],
  [/DECODER routines|PEM routines|asn1/i, m.conn_failure_key_broken, 'bigquery'],
  [/^(access denied|not found): project/i, m.conn_failure_project_denied, 'bigquery'],
  [/ENOTFOUND|^dns_no_srv_records|could not translate host name|CWBCO1004/, m.conn_failure_unknown_host],
  [/ECONNREFUSED|connection refused|CWBCO1003.* (111|10061)\b|CWBCO1049/i, m.conn_failure_port_closed],
  [/ETIMEDOUT|EHOSTUNREACH|timeout expired|timed out|CWBCO10(03|48)/i, m.conn_failure_no_answer],
  [
    /no pg_hba\.conf entry|alert internal error|is not allowed to (connect|access)/i,
    m.conn_failure_not_admitted
  ],
  [/permission denied for database|access denied .* to database/i, m.conn_failure_access_denied],
  [/database .* does not exist|unknown database|cannot open database/i, m.conn_failure_no_database],
  [
    /authentication failed|access denied for user|login failed|client password must be|role .* does not exist|CWBSY000[12]/i,
    m.conn_failure_credentials
  ],
  [
    /not support SSL|NO_SSL_SUPPORT|wrong version number|not support secure connection/i,
    m.conn_failure_no_encryption
  ],
  [/^encryption_not_offered/, withOption(m.conn_failure_encryption_missing, '?encrypt=false')],
  [/server requires encryption/i, withOption(m.conn_failure_encryption_demanded, '?encrypt=true')],
  [
    UNPROVEN,
    withOption(m.conn_failure_certificate_unknown, '?trustServerCertificate=true'),
    // Its connections are encrypted without being asked to.
    'mssql'
  ],
  [UNPROVEN, m.conn_failure_certificate],
  [
    /terminated unexpectedly|received (unexpected|invalid response)|error establishing an SSL|ECONNRESET|connection lost|connection \S+ to \S+ closed|packets out of order|process incoming packet/i,
    m.conn_failure_wrong_port
  ]
];

/** An explanation that tells what to add to the connection string. */
function withOption(explain: (inputs: Place & { option: string }) => string, option: string): Explanation {
  return (place) => explain({ ...place, option: isolate(option) });
}

/** Says in the user's words at which point a connection failed; null where the driver's own word must do. */
export function explainFailure(
  error: string,
  { type, secret }: { type: string; secret: string },
  isOnline = navigator.onLine
): string | null {
  const entry = getConnectionTypeEntry(type);
  const found = EXPLANATIONS.find(
    ([sign, , onlyType]) => sign.test(error) && (!onlyType || onlyType === type)
  )?.[1];
  if (!entry || !found) return null;
  const place = { label: entry.label(), example: entry.placeholder(), ...partsOf(type, secret) };
  const names = Object.entries(place).map(([name, text]) => [name, isolate(text)]);
  let explain = found;
  if (found === m.conn_failure_unknown_host && !isOnline) explain = m.conn_failure_no_network;
  if (SLASH_IN_LOGIN.test(secret)) explain = explainSlash;
  const text = explain(Object.fromEntries(names) as unknown as Place);
  return text.includes(isolate('')) ? null : text;
}

/** The result of a test as the user should read it. */
export function explainResult(
  { ok, error = '' }: { ok: boolean; error?: string },
  connection: { type: string; secret: string }
): ConnectionResult {
  if (ok) return { ok };
  const explained = explainFailure(error, connection);
  return explained ? { ok, error: explained, detail: error } : { ok, error };
}

const NOWHERE = { host: '', port: '', user: '', database: '', project: '' };

function partsOf(type: string, uri: string): typeof NOWHERE {
  if (type === 'as400') {
    const parts = parseOdbcString(uri);
    return {
      ...NOWHERE,
      host: parts.get('system') ?? '',
      port: parts.get('port') ?? String(DATABASES.as400.port),
      user: parts.get('uid') ?? '',
      database: parts.get('database') ?? ''
    };
  }
  try {
    if (type === 'bigquery') {
      const { projectId, credentials } = JSON.parse(uri);
      return { ...NOWHERE, user: credentials.client_email, project: projectId };
    }
    const { url, hostname, port, username, database } = parseConnectionUri(uri);
    return {
      ...NOWHERE,
      host: hostname || 'localhost',
      port: port || DEFAULT_PORT_BY_PROTOCOL[url.protocol] || '',
      user: username,
      database
    };
  } catch {
    return NOWHERE;
  }
}
