import type { ClientInit } from '@sveltejs/kit';
import { config } from 'zod';
import { auth } from '$lib/auth/auth';

// The page's policy lets no text become code, and the schemas would try.
config({ jitless: true });

export const init: ClientInit = () => auth.watch(window);
