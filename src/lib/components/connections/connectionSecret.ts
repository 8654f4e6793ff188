import * as z from 'zod';
import {
  getConnectionTypeEntry,
  hasSemicolonInCredentials,
  parseConnectionUri,
  type ConnectionTypeEntry
} from '$lib/connections/connectionTypes';
import { m } from '$messages';

/** What the user has entered to reach a database. */
export interface SecretFields {
  /** Null until one is chosen. */
  type: string | null;
  uri: string;
  bqProjectId: string;
  bqLocation: string;
  bqKeyJson: string;
}

export type Checked<Result = object> = ({ ok: true } & Result) | { ok: false; error: string };

/** Further fields of the key are kept: the database's own library may want them. */
const ServiceAccountKeySchema = z.looseObject({
  type: z.literal('service_account').optional(),
  client_email: z.string().min(1),
  private_key: z.string().min(1),
  project_id: z.string().min(1).optional()
});

export const isBigQuery = (entry: ConnectionTypeEntry | undefined): boolean =>
  entry?.configKind === 'bigquery';

export function hasSecret({ type, uri, bqKeyJson }: SecretFields): boolean {
  if (type === null) return false;
  return (isBigQuery(getConnectionTypeEntry(type)) ? bqKeyJson : uri).trim() !== '';
}

/** The text that is encrypted and stored for the connection, once all that can be checked here is right. */
export function buildSecret(fields: SecretFields): Checked<{ secret: string }> {
  if (fields.type === null) return fail(m.conn_type_picker_hint());
  if (isBigQuery(getConnectionTypeEntry(fields.type))) return buildBigQuerySecret(fields);
  const uri = fields.uri.trim();
  const checked = validateUri(uri, fields.type);
  return checked.ok ? { ok: true, secret: uri } : checked;
}

export function validateUri(uri: string, type: string): Checked {
  const entry = getConnectionTypeEntry(type);
  if (!entry) return fail(`Unknown type: ${type}`);
  const { schemes } = entry;
  const label = entry.label();
  if (!schemes.some((scheme) => uri.trim().toLowerCase().startsWith(scheme)))
    return fail(m.conn_uri_wrong_scheme({ label, expected: schemes.join(' or ') }));
  if (entry.semicolonUnsafeCredentials && namesSemicolon(uri)) return fail(m.conn_uri_semicolon({ label }));
  return { ok: true };
}

function buildBigQuerySecret({ bqKeyJson, ...fields }: SecretFields): Checked<{ secret: string }> {
  if (!bqKeyJson.trim()) return fail(m.conn_bq_key_required());
  let json: unknown;
  try {
    json = JSON.parse(bqKeyJson);
  } catch {
    return fail(m.conn_bq_key_invalid_json());
  }
  const { data: credentials } = ServiceAccountKeySchema.safeParse(json);
  if (!credentials) return fail(m.conn_bq_key_invalid());
  const projectId = fields.bqProjectId.trim() || credentials.project_id;
  if (!projectId) return fail(m.conn_bq_project_required());
  const location = fields.bqLocation.trim() || undefined;
  return { ok: true, secret: JSON.stringify({ projectId, credentials, location }) };
}

/** What can't be taken apart is left to the database to judge. */
function namesSemicolon(uri: string): boolean {
  try {
    return hasSemicolonInCredentials(parseConnectionUri(uri.trim()));
  } catch {
    return false;
  }
}

const fail = (error: string) => ({ ok: false, error }) as const;
