import { PUBLIC_ANALYTICS_KEY as key, PUBLIC_ANALYTICS_URL as url } from '$lib/settings';
import { createDesktopAnalytics } from './desktopAnalytics';

export { connectionTestedProperties, DESKTOP_ANALYTICS_EVENTS } from './events';

export const {
  startDesktopAnalytics,
  setDesktopAnalyticsOrganization,
  captureDesktopEvent,
  trackScreen,
  stopDesktopAnalytics
} = createDesktopAnalytics({
  service: url && key ? { url, key } : null,
  loadClient: async () => (await import('posthog-js/dist/module.slim')).default,
  now: Date.now
});
