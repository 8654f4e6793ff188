import type { MongoClient } from 'mongodb';
import { AdapterError } from '../shared/adapterError.ts';
import type { CallOptions } from '../shared/contract.ts';
import { CONNECT_TIMEOUT_MS } from '../shared/limits.ts';
import { readCertificate } from '../sql/address.ts';
import type { SessionLimits } from '../sql/engine.ts';
import { withSession } from '../sql/withSession.ts';
import { createClient } from './driver.ts';
import { preResolveMongoSrv } from './srv.ts';

/** The driver has been seen to wait on past its own limit, so a little later there is an end in any case. */
const PATIENCE_MS = 4000;

/** They belong to the computer or its user, and the driver hands them to any server that an address names. */
const OWN_LOGINS = ['MONGODB-OIDC', 'MONGODB-AWS'];

/** Runs `fn` with a client of its own, which is closed again before this ends. */
export async function withMongoClient<T>(
  uri: string,
  fn: (client: MongoClient) => Promise<T>,
  { signal, connectMs = CONNECT_TIMEOUT_MS, statementMs }: CallOptions & Partial<SessionLimits> = {}
): Promise<T> {
  const address = await preResolveMongoSrv(uri);
  const hardMs = connectMs + PATIENCE_MS;
  const engine = { connect: () => connect(address, connectMs, hardMs) };
  return withSession(engine, address, { connectMs: hardMs, statementMs }, signal, async (session) => {
    const result = await fn(session.client);
    await session.close();
    return result;
  });
}

/** Left to itself the driver reads whatever the address names, also what has no end. */
function readFiles({ tls, tlsCAFile, tlsCRLFile, tlsCertificateKeyFile }: MongoClient['options']) {
  const read = (path: string | undefined) => (tls && path ? readCertificate(path) : undefined);
  const [ca, crl, key] = [tlsCAFile, tlsCRLFile, tlsCertificateKeyFile].map(read);
  return { ...(ca && { ca }), ...(crl && { crl }), ...(key && { key, cert: key }) };
}

async function connect(uri: string, connectMs: number, hardMs: number) {
  const limits = { serverSelectionTimeoutMS: connectMs };
  const { options } = createClient(uri);
  const login = options.credentials?.mechanism ?? '';
  if (OWN_LOGINS.includes(login)) throw new AdapterError(`unsupported_login:${login}`);
  const client = createClient(uri, { ...limits, ...readFiles(options) });
  const close = () => client.close().catch(() => {});
  let timer: NodeJS.Timeout | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    const error = new AdapterError(`mongo_connect_hard_timeout:${hardMs}ms`, { phase: 'connect' });
    timer = setTimeout(reject, hardMs, error);
  });
  try {
    await Promise.race([client.connect(), tooLate]);
    return { client, close };
  } catch (error) {
    void close();
    throw error;
  } finally {
    clearTimeout(timer);
  }
}
