import { verify } from 'node:crypto';
import { UpdateError } from './updateError.ts';

const ANSWER_LIMIT_MS = 30_000;

/** One version for one kind of system, as its maker has signed it. */
export interface Release {
  version: string;
  /** System and processor, such as "linux-x64": no other system's version can be passed off as ours. */
  target: string;
  /** The application as one file, from the feed's address on. */
  file: string;
  size: number;
  /** In hexadecimal digits. */
  sha512: string;
  /** What a user installs by hand, from the feed's address on. */
  installer?: string;
}

/** A release as text, and the signature of that very text. */
export interface SignedRelease {
  release: string;
  /** Ed25519, in Base64. */
  signature: string;
}

export const releaseTarget = () => `${process.platform}-${process.arch}`;

/** Where a feed keeps the newest release for a system. */
export const releaseAddress = (feed: string, target = releaseTarget()) => `${feed}/${target}.json`;

/** Reads the newest release for this system; what its maker has not signed is refused. */
export async function fetchRelease(feed: string, publicKey: string): Promise<Release> {
  const { release: text, signature } = await fetchSigned(releaseAddress(feed));
  const isGenuine = verify(null, Buffer.from(text), publicKey, Buffer.from(signature, 'base64'));
  const release = isGenuine ? (JSON.parse(text) as Release) : null;
  if (release?.target !== releaseTarget())
    throw new UpdateError(
      "The update server offers something that doesn't come from Halcyr's makers, so nothing was downloaded. Try again later, or on another network."
    );
  return release;
}

async function fetchSigned(address: string): Promise<SignedRelease> {
  let response: Response;
  let text: string;
  try {
    response = await fetch(address, { signal: AbortSignal.timeout(ANSWER_LIMIT_MS), cache: 'no-store' });
    // It may be cut off as well.
    text = await response.text();
  } catch (error) {
    throw new UpdateError(
      "The update server can't be reached. Check the network connection and try again.",
      error
    );
  }
  if (!response.ok)
    throw new UpdateError(
      `The update server has no answer at the moment (${response.status}). Try again in a few minutes.`
    );
  const answer = parseAnswer(text);
  return { release: String(answer?.release), signature: String(answer?.signature) };
}

function parseAnswer(text: string): Partial<SignedRelease> | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
