import * as environment from '$env/static/public';
import { dev } from '$app/environment';

/** Addresses and public keys that are fixed when the screens are built, from the environment or `.env`. */
const settings: Record<string, string | undefined> = environment;

/** The data service. */
export const PUBLIC_CONVEX_URL =
  settings.PUBLIC_CONVEX_URL || (dev ? 'http://localhost:9004' : 'https://data.halcyr.example');

/** Where the window reports its errors; nothing is loaded or sent without it. */
export const PUBLIC_SENTRY_DSN = settings.PUBLIC_SENTRY_DSN || null;

/** The product-analytics service; nothing is loaded or sent without both. */
export const PUBLIC_ANALYTICS_URL = settings.PUBLIC_ANALYTICS_URL || null;
export const PUBLIC_ANALYTICS_KEY = settings.PUBLIC_ANALYTICS_KEY || null;
