import { BigQuery } from '@google-cloud/bigquery';
import { AdapterError } from '../shared/adapterError.ts';

export interface BigQueryConfig {
  projectId: string;
  /** The service-account key as it was issued. */
  credentials: { client_email: string; private_key: string };
  /** Where jobs run; the service finds that out itself from the tables asked. */
  location?: string;
}

/** Takes a connection string of this kind apart: a key, with the project and the place to use it in. */
export function parseConfig(text: string): BigQueryConfig {
  let config: Record<string, any> | null;
  try {
    config = JSON.parse(text);
  } catch {
    // The parser's own message would repeat a part of the key.
    throw new AdapterError('bigquery_config_invalid');
  }
  const credentials = config?.credentials;
  if (!isServiceAccountKey(credentials)) throw new AdapterError('bigquery_config_missing:credentials');
  const projectId = filled(config?.projectId) ?? filled(credentials.project_id);
  if (!projectId) throw new AdapterError('bigquery_config_missing:projectId');
  return { projectId, credentials, location: filled(config?.location) };
}

/** Of a key of another type the client would read whatever file and ask whatever address it names. */
const isServiceAccountKey = (key: any): key is BigQueryConfig['credentials'] & { project_id?: unknown } =>
  Boolean(filled(key?.client_email) && filled(key.private_key)) &&
  [undefined, 'service_account'].includes(key.type);

const filled = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined;

/** Holds no connection, so there is nothing to close. */
export const clientForConfig = ({ projectId, credentials, location }: BigQueryConfig): BigQuery =>
  new BigQuery({ projectId, credentials, ...(location && { location }) });

export const createClient = (uri: string): BigQuery => clientForConfig(parseConfig(uri));
