import { json } from '@sveltejs/kit';
import { switchOrgRequestBodySchema } from '$lib/schemas/auth';
import { appSession } from '$lib/server/session';
import type { RequestHandler } from './$types';

export const POST: RequestHandler = async ({ cookies, request }) => {
  const body = switchOrgRequestBodySchema.safeParse(await request.json().catch(() => ({})));
  if (!body.success) return json({ ok: false, error: 'invalid_body' }, { status: 400 });
  const result = await appSession.switchOrgFromCookies(cookies, body.data.orgId);
  return json(result, { status: result.ok ? 200 : result.status });
};
