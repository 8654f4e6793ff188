import { json } from '@sveltejs/kit';
import type { AuthSnapshot } from '$lib/schemas/auth';
import { appSession } from '$lib/server/session';
import { noStoreHeaders as headers } from '../noStoreHeaders';
import type { RequestHandler } from './$types';

export const GET: RequestHandler = async ({ cookies }) => {
  const { signedIn, me } = await appSession.getRequestAuth(cookies);
  return json({ signedIn, me } satisfies AuthSnapshot, { headers });
};
