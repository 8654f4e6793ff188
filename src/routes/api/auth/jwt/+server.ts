import { json } from '@sveltejs/kit';
import { appSession } from '$lib/server/session';
import { noStoreHeaders as headers } from '../noStoreHeaders';
import type { RequestHandler } from './$types';

export const GET: RequestHandler = async ({ cookies, url }) => {
  if ((url.searchParams.get('template') ?? 'convex') !== 'convex')
    return json({ ok: false, error: 'invalid_template' }, { status: 400, headers });
  const isForced = url.searchParams.get('forceRefreshToken') === 'true';
  const token = await appSession.getConvexTokenFromCookies(cookies, isForced);
  return token
    ? json({ ok: true, token }, { headers })
    : json({ ok: false, error: 'not_signed_in' }, { status: 401, headers });
};
