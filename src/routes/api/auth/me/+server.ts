import { json } from '@sveltejs/kit';
import { appSession, snapshotOf } from '$lib/server/session';
import { noStoreHeaders as headers } from '../noStoreHeaders';
import type { RequestHandler } from './$types';

export const GET: RequestHandler = async ({ cookies }) =>
  json(snapshotOf(await appSession.getRequestAuth(cookies)), { headers });
