import { json } from '@sveltejs/kit';
import { appSession } from '$lib/server/session';
import type { RequestHandler } from './$types';

export const POST: RequestHandler = async ({ cookies }) => {
  await appSession.signOutFromCookies(cookies);
  return json({ ok: true });
};
