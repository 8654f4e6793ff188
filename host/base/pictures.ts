import { lookup, type LookupAddress } from 'node:dns';
import { get as getPlainly, type IncomingMessage } from 'node:http';
import { get as getSecurely } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';

export type FetchedPicture =
  { ok: true; bytes: Uint8Array; type: string } | { ok: false; error: 'picture_unavailable' };

/** Fetches one picture; every failure is an answer. */
export type PictureFetcher = (picture: { url: string }) => Promise<FetchedPicture>;

const LARGEST = 20 * 1024 * 1024;
const TIME_LIMIT = 20_000;
const MOST_REDIRECTS = 5;

/** This computer, and the neighbours of its network card, among them the machine's own keeper in a cloud. */
const HERE = new BlockList();
HERE.addSubnet('127.0.0.0', 8, 'ipv4');
HERE.addSubnet('0.0.0.0', 8, 'ipv4');
HERE.addSubnet('169.254.0.0', 16, 'ipv4');
HERE.addAddress('::1', 'ipv6');
HERE.addAddress('::', 'ipv6');
HERE.addSubnet('fe80::', 10, 'ipv6');

const isHere = (address: string): boolean => HERE.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

const refusal = (): Error => new Error('This computer gives out no pictures');

/** Looks a name up and refuses one that leads here, whatever it told a moment ago. */
const lookupElsewhere: LookupFunction = (hostname, options, callback) => {
  lookup(hostname, { ...options, all: true }, (error, addresses: LookupAddress[]) => {
    const failure = error ?? (addresses.some(({ address }) => isHere(address)) ? refusal() : null);
    if (failure || options.all) callback(failure, addresses);
    else callback(null, addresses[0].address, addresses[0].family);
  });
};

/**
 * Fetches pictures for the window, which itself reaches no foreign address. They are asked for without cookies, and
 * never from this computer, unless one of the application's own services runs there.
 */
export function createPictureFetcher(serviceUrls: readonly string[]): PictureFetcher {
  const services = new Set(serviceUrls.map((url) => new URL(url).origin));

  function request(url: URL, signal: AbortSignal): Promise<IncomingMessage> {
    const isService = services.has(url.origin);
    const host = url.hostname.replace(/^\[|\]$/g, '');
    if (!isService && isIP(host) && isHere(host)) throw refusal();
    const get = url.protocol === 'https:' ? getSecurely : getPlainly;
    return new Promise((resolve, reject) => {
      const options = { signal, headers: { Accept: 'image/*' }, agent: false as const };
      get(url, isService ? options : { ...options, lookup: lookupElsewhere }, resolve).on('error', reject);
    });
  }

  async function fetchPicture(address: string, signal: AbortSignal): Promise<FetchedPicture> {
    let url = new URL(address);
    for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
      const answer = await request(url, signal);
      const { statusCode = 0, headers } = answer;
      if (statusCode >= 300 && statusCode < 400 && headers.location) {
        answer.destroy();
        url = new URL(headers.location, url);
        continue;
      }
      const type = headers['content-type']?.split(';')[0].trim().toLowerCase() ?? '';
      if (statusCode !== 200 || !type.startsWith('image/')) {
        answer.destroy();
        throw new Error(`${statusCode} ${type}`);
      }
      return { ok: true, bytes: await readAll(answer), type };
    }
    throw new Error('Too many redirects');
  }

  return async ({ url }) => {
    try {
      return await fetchPicture(url, AbortSignal.timeout(TIME_LIMIT));
    } catch {
      return { ok: false, error: 'picture_unavailable' };
    }
  };
}

async function readAll(answer: IncomingMessage): Promise<Uint8Array> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of answer) {
    length += chunk.length;
    // Leaving the loop ends the request.
    if (length > LARGEST) throw new Error('Too large');
    chunks.push(chunk);
  }
  return new Uint8Array(Buffer.concat(chunks));
}
