import type { ClientInit } from '@sveltejs/kit';
import { auth } from '$lib/auth/auth';

export const init: ClientInit = () => auth.watch(window);
