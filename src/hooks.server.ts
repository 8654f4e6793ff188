import { sequence } from '@sveltejs/kit/hooks';
import type { Handle, HandleServerError } from '@sveltejs/kit';
import { withServerConvexToken } from 'convex-svelte/sveltekit/server';
import { AuthBrokerError } from '$lib/server/broker';
import { appSession } from '$lib/server/session';
import { isPage } from '$lib/utils/isPage';
import { localeMiddleware } from '$messages/server';

/** The window must never show anything but a page: there would be no way back, and a token might stand there. */
export const handleStray: Handle = ({ event, resolve }) => {
  const isForWindow = event.request.headers.get('sec-fetch-dest') === 'document';
  if (isForWindow && !isPage(event.route.id))
    return new Response(null, { status: 303, headers: { Location: '/' } });
  // Where no route answers, the framework would render a page of its own.
  return event.route.id === null ? new Response('Not Found', { status: 404 }) : resolve(event);
};

export const handleLocale: Handle = ({ event, resolve }) =>
  localeMiddleware(event.request, (locale, direction) =>
    resolve(event, {
      // Asked for ahead of time, the scripts would hold up the first paint.
      preload: () => false,
      // Matched as a whole, so that the same words in a page's data stay as they are.
      transformPageChunk: ({ html }) =>
        html.replace('lang="%lang%" dir="%dir%"', `lang="${locale}" dir="${direction}"`)
    })
  );

export const handleAuth: Handle = async ({ event, resolve }) => {
  const auth = await appSession.getRequestAuth(event.cookies);
  event.locals.auth = auth;
  event.locals.convexToken = auth.convexToken;
  if (auth.me) event.locals.me = auth.me;
  const response = await withServerConvexToken(auth.convexToken, () => resolve(event));
  // The window's cache outlives the session, and what a page holds is for its user alone.
  if (auth.sessionId) response.headers.set('Cache-Control', 'no-store');
  return response;
};

export const handle = sequence(handleStray, handleLocale, handleAuth);

export const handleError: HandleServerError = ({ error, event }) => {
  // Expected while the web site can't be reached, and then again and again.
  const details = error instanceof AuthBrokerError ? error.message : error;
  console.error(`[app-server] ${event.request.method} ${event.route.id} failed:`, details);
};
