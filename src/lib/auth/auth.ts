import { browser } from '$app/environment';
import { stopDesktopAnalytics } from '$lib/analytics';
import { desktopBridge } from '$lib/desktopBridge';
import { createAuthStore } from './authStore.svelte';

/** The window's one auth store. The app server only seeds it for rendering: this process serves one user. */
export const auth = createAuthStore({
  fetch: (...request) => fetch(...request),
  now: Date.now,
  host: desktopBridge,
  stopAnalytics: stopDesktopAnalytics,
  isWindow: browser
});
