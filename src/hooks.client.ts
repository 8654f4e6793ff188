import type { ClientInit } from '@sveltejs/kit';
import { config } from 'zod';
import { auth } from '$lib/auth/auth';

// The page's policy lets no text become code, and the schemas would try.
config({ jitless: true });
// Whatever a library does with a text from outside, it can't reach every object of the window.
Object.preventExtensions(Object.prototype);

/** Hidden windows paint nothing until they are shown. */
const PAINT_LIMIT = 500;

/** Resolves once the page has been painted as the server has drawn it. */
const painted = () =>
  new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, PAINT_LIMIT);
  });

// What brings the page to life takes its time, and is loaded only after this.
export const init: ClientInit = async () => {
  auth.watch(window);
  await painted();
};
