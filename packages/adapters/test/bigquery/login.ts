import { createPrivateKey, createVerify, generateKeyPairSync } from 'node:crypto';

/** A service-account key as it is issued, for a server that isn't on the internet. */
export interface ServiceAccountKey {
  type: string;
  project_id: string;
  private_key_id: string;
  private_key: string;
  client_email: string;
  universe_domain: string;
}

export function issueKey(project: string): ServiceAccountKey {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  return {
    type: 'service_account',
    project_id: project,
    private_key_id: 'c0ffee',
    private_key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    client_email: `reader@${project}.iam.example.com`,
    // Has the client sign its tokens itself instead of asking for them elsewhere.
    universe_domain: 'localhost'
  };
}

/** Whether the token was signed with the key, for this service, and still counts. */
export function isSignedBy(key: ServiceAccountKey, authorization = ''): boolean {
  const [head, claims, signature] = authorization.replace(/^Bearer /, '').split('.');
  if (!signature) return false;
  const verifier = createVerify('RSA-SHA256').update(`${head}.${claims}`);
  if (!verifier.verify(createPublic(key), signature, 'base64url')) return false;
  const { iss, scope, exp } = JSON.parse(Buffer.from(claims, 'base64url').toString());
  return iss === key.client_email && /bigquery/.test(scope) && exp * 1000 > Date.now();
}

const createPublic = ({ private_key }: ServiceAccountKey) => createPrivateKey(private_key);
