import { Resolver } from 'node:dns/promises';
import { domainToASCII } from 'node:url';
import { sanitizeConnectionUri } from '@halcyr/connection-uri';
import { AdapterError } from '../shared/adapterError.ts';

const SRV_LOOKUP_TIMEOUT_MS = 5000;
/** A TXT record may set nothing else, or whoever answers for the name could change how the login is done. */
const ALLOWED_TXT_KEYS = ['authsource', 'replicaset', 'loadbalanced'];
const NO_RECORDS = ['ENODATA', 'ENOTFOUND'];

type Lookup = Pick<Resolver, 'resolveSrv' | 'resolveTxt' | 'cancel'>;

/**
 * Makes a connection string fit for the driver: stray characters of a login are encoded, and the servers behind a
 * `mongodb+srv` name are looked up here. The driver's own look-up keeps the DNS servers that were known when the
 * process began, and after a change of network waits two minutes for them.
 */
export async function preResolveMongoSrv(
  uri: string,
  createResolver: () => Lookup = () => new Resolver()
): Promise<string> {
  const sanitized = sanitizeConnectionUri(uri);
  if (!sanitized.startsWith('mongodb+srv://')) return sanitized;
  const { hostname, username, password, pathname, search } = parse(sanitized);

  const options = [...new URLSearchParams(search)];
  const optionOf = (name: string) => options.findLast(([key]) => key.toLowerCase() === name)?.[1];
  const service = optionOf('srvservicename') ?? 'mongodb';
  const maxHosts = Number(optionOf('srvmaxhosts'));
  const suffix = optionOf('srvallowedhostssuffix');

  const resolver = createResolver();
  const [targets, texts] = await Promise.all([
    withinLimit(resolver.resolveSrv(`_${service}._tcp.${hostname}`), `dns_srv_timeout:${hostname}`),
    withinLimit(resolver.resolveTxt(hostname), `dns_txt_timeout:${hostname}`).catch((error) => {
      if (NO_RECORDS.includes(error.code)) return [];
      throw error;
    })
  ]).finally(() => resolver.cancel());
  if (targets.length === 0) throw new AdapterError(`dns_no_srv_records:${hostname}`);
  if (texts.length > 1)
    throw new AdapterError(`mongodb_srv_too_many_txt_records:${hostname}:${texts.length}`);
  const isCapped = Number.isInteger(maxHosts) && maxHosts > 0;
  if (isCapped && optionOf('replicaset') !== undefined)
    throw new AdapterError('mongodb_srv_max_hosts_conflict:replicaSet');
  if (isCapped && optionOf('loadbalanced') === 'true')
    throw new AdapterError('mongodb_srv_max_hosts_conflict:loadBalanced');
  for (const { name } of targets)
    if (!mayAnswerFor(hostname, name, suffix)) throw new AdapterError(`mongodb_srv_foreign_host:${name}`);

  for (const piece of texts.flat().join('').split('&')) {
    const [, key, value] = /^([^=]*)=?(.*)$/s.exec(piece)!;
    if (!key) continue;
    if (!ALLOWED_TXT_KEYS.includes(key.toLowerCase()))
      throw new AdapterError(`mongodb_srv_invalid_txt_option:${key}`);
    if (optionOf(key.toLowerCase()) === undefined) options.push([key, value]);
  }
  if (optionOf('tls') === undefined && optionOf('ssl') === undefined) options.push(['tls', 'true']);

  const login = username && `${username}${password && `:${password}`}@`;
  const seeds = targets.slice(0, isCapped ? maxHosts : undefined).map(({ name, port }) => `${name}:${port}`);
  // Options of the look-up mean nothing any more, and the driver refuses them.
  const query = new URLSearchParams(options.filter(([key]) => !key.toLowerCase().startsWith('srv')));
  return `mongodb://${login}${seeds}${pathname}${query.size > 0 ? `?${query}` : ''}`;
}

function parse(uri: string): URL {
  try {
    return new URL(uri);
  } catch (error) {
    // The parser's own failure carries the address with its password.
    throw new AdapterError((error as Error).message);
  }
}

function withinLimit<T>(lookup: Promise<T>, message: string): Promise<T> {
  const error = new AdapterError(message, { phase: 'connect', limitMs: SRV_LOOKUP_TIMEOUT_MS });
  let timer: NodeJS.Timeout;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(reject, SRV_LOOKUP_TIMEOUT_MS, error);
  });
  return Promise.race([lookup, tooLate]).finally(() => clearTimeout(timer));
}

/**
 * Whether a login for `host` may be sent to the server `target`. A forged answer could name any; as in the
 * driver, only the domain that `host` lies in is trusted, or the one that the address allows itself.
 */
function mayAnswerFor(host: string, target: string, allowedSuffix: string | undefined): boolean {
  const [own, other] = [host, target].map((name) => domainToASCII(name.replace(/\.$/, '')));
  if (!other) return false;
  if (allowedSuffix) return other.endsWith(`.${domainToASCII(allowedSuffix.replace(/^\.|\.$/g, ''))}`);
  const labels = own.split('.');
  const domain = labels.length < 3 ? own : labels.slice(1).join('.');
  return other.endsWith(`.${domain}`);
}
