import { decode, encode, type HostMessage, type PageMessage } from '../wire.ts';
import { hideBrowserExtras } from './browserExtras.ts';
import { guardLinks } from './links.ts';
import { createTransport, type Transport } from './transport.ts';

export interface PageOptions {
  /** Name of the global function through which the browser lets the page reach the host. */
  binding: string;
  /** The application's own origin. */
  origin: string;
  platform: string;
}

const isOwnAnswer = (entry: PerformanceEntry) =>
  (entry as PerformanceResourceTiming).initiatorType === 'fetch' && entry.name.startsWith(location.origin);

/**
 * Runs before the scripts of every document in the window. Only the main frame of the application's own origin
 * gets `hostBridge`; no document keeps the raw binding.
 */
export function start(options: PageOptions, createBridge: (transport: Transport) => unknown): void {
  const { binding, origin, platform } = options;
  const globals = globalThis as unknown as Record<string, unknown>;
  const postText = globals[binding] as (text: string) => void;
  delete globals[binding];
  hideBrowserExtras(platform);
  // A driven browser calls itself a robot, and usage statistics then leave out everyone.
  Object.defineProperty(Navigator.prototype, 'webdriver', { get: () => false, configurable: true });
  if (window !== window.top || location.origin !== origin) return;

  const post = (message: PageMessage) => postText(encode(message));
  const { receive, ...transport } = createTransport(post, platform);

  // One port message for each of the host's, so that each is delivered in a task of its own.
  const { port1, port2 } = new MessageChannel();
  port2.onmessage = ({ data }) => receive(decode<HostMessage>(data));
  const receiver = (...texts: string[]) => texts.forEach((text) => port1.postMessage(text));
  // The host picks the receiver up under the binding's name, and removes it there, when it hears "ready".
  Object.defineProperty(globals, binding, { value: receiver, configurable: true });

  guardLinks((url) => post({ type: 'open', url }));
  // Not "load": that would wait for a picture from a site that never answers.
  window.addEventListener('DOMContentLoaded', () => post({ type: 'loaded' }));
  const tellOfCookies = () => post({ type: 'cookies' });
  window.cookieStore?.addEventListener('change', tellOfCookies);
  // An answer of the app server may have set some that no script can see.
  new PerformanceObserver((answers) => {
    if (answers.getEntriesByType('resource').some(isOwnAnswer)) tellOfCookies();
  }).observe({ type: 'resource' });
  window.addEventListener('load', tellOfCookies);
  Object.defineProperty(window, 'hostBridge', { value: createBridge(transport), enumerable: true });
  post({ type: 'ready' });
}
