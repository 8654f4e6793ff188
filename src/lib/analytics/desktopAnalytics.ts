import type { PostHog, PostHogConfig } from 'posthog-js/dist/module.slim';
import { createSupersede } from '$lib/utils/supersede';
import { DESKTOP_ANALYTICS_EVENTS, type DesktopAnalyticsEvent } from './events';
import { appAddress, withoutLocalAddress } from './withoutLocalAddress';

const PENDING_SCREENS_LIMIT = 5;

export type AnalyticsClient = Pick<
  PostHog,
  'init' | 'identify' | 'register' | 'group' | 'resetGroups' | 'capture' | 'reset'
>;

export interface AnalyticsStart {
  userId: string;
  orgId: string | null;
  orgName?: string | null;
  orgSlug?: string | null;
  appVersion: string;
  platform: string;
  /** Of the local agent-access server. */
  flavor?: 'dev' | 'prod';
}

interface OrganizationProperties {
  name?: string | null;
  slug?: string | null;
}

export interface DesktopAnalyticsOptions {
  /** Absent, nothing is ever loaded or sent. */
  service: { url: string; key: string } | null;
  loadClient(): Promise<AnalyticsClient>;
  /** Milliseconds since the epoch. */
  now(): number;
}

/** What the window tells the product-analytics service. No failure of it ever reaches the user. */
export interface DesktopAnalytics {
  /** Once for each user; screens seen before it follow then. */
  startDesktopAnalytics(start: AnalyticsStart): Promise<void>;
  setDesktopAnalyticsOrganization(orgId: string | null, properties: OrganizationProperties): void;
  /** Lost before the start. */
  captureDesktopEvent(event: DesktopAnalyticsEvent, properties?: Record<string, unknown>): void;
  /** By the route's pattern, never by the address, which names conversations. */
  trackScreen(routeId: string | null): void;
  stopDesktopAnalytics(): void;
}

function clientConfig(url: string, userId: string): Partial<PostHogConfig> {
  return {
    api_host: url,
    persistence: 'memory',
    autocapture: false,
    capture_pageview: false,
    capture_pageleave: false,
    disable_session_recording: true,
    // Asking for them would tell the page's whole address, past the filter below.
    advanced_disable_flags: true,
    // The library would run scripts that it fetches from the service.
    disable_external_dependency_loading: true,
    person_profiles: 'identified_only',
    bootstrap: { distinctID: userId, isIdentifiedID: true },
    before_send: withoutLocalAddress
  };
}

export function createDesktopAnalytics({
  service,
  loadClient,
  now
}: DesktopAnalyticsOptions): DesktopAnalytics {
  let loading: Promise<AnalyticsClient> | null = null;
  /** Set once the client is initialized. */
  let client: AnalyticsClient | null = null;
  let isStarted = false;
  let currentUserId: string | null = null;
  let currentGroupId: string | null = null;
  let organization: { id: string | null } & OrganizationProperties = { id: null };
  const supersede = createSupersede();
  let pendingScreens: { routeId: string | null; at: number }[] = [];

  function use(action: (client: AnalyticsClient) => void): void {
    try {
      if (client) action(client);
    } catch {
      // Analytics are never worth an error.
    }
  }

  function joinOrganization(client: AnalyticsClient): void {
    const { id, name, slug } = organization;
    currentGroupId = id;
    if (id) client.group('organization', id, { ...(name && { name }), ...(slug && { slug }) });
  }

  function captureScreen(routeId: string | null, at?: number): void {
    const properties = { $current_url: appAddress(routeId), $pathname: routeId ?? '/unknown' };
    use((client) =>
      client.capture('$pageview', properties, at === undefined ? undefined : { timestamp: new Date(at) })
    );
  }

  return {
    async startDesktopAnalytics({ userId, orgId, orgName, orgSlug, appVersion, platform, flavor }) {
      if (!service || !userId || userId === currentUserId) return;
      currentUserId = userId;
      organization = { id: orgId, name: orgName, slug: orgSlug };
      const isLatest = supersede();
      const loaded = await (loading ??= loadClient()).catch(() => null);
      if (!loaded || !isLatest()) return;

      const isFirst = client === null;
      client = loaded;
      use((client) => {
        if (isFirst) client.init(service.key, clientConfig(service.url, userId));
        else client.identify(userId);
        const app = { app_version: appVersion, platform };
        const halcyr_env = flavor === 'prod' ? 'prod' : 'dev';
        client.register({ halcyr_surface: 'desktop', halcyr_env, ...app });
        joinOrganization(client);
        client.capture(DESKTOP_ANALYTICS_EVENTS.desktopAppOpened, app);
        isStarted = true;
      });
      if (!isStarted) return;
      const screens = pendingScreens;
      pendingScreens = [];
      for (const { routeId, at } of screens) captureScreen(routeId, at);
    },

    setDesktopAnalyticsOrganization(orgId, properties) {
      organization = { id: orgId, ...properties };
      if (!isStarted || orgId === currentGroupId) return;
      use((client) => {
        joinOrganization(client);
        if (!orgId) client.resetGroups();
      });
    },

    captureDesktopEvent(event, properties) {
      if (isStarted) use((client) => client.capture(event, properties));
    },

    trackScreen(routeId) {
      if (isStarted) return captureScreen(routeId);
      pendingScreens = [...pendingScreens, { routeId, at: now() }].slice(-PENDING_SCREENS_LIMIT);
    },

    stopDesktopAnalytics() {
      const hadUser = currentUserId !== null;
      currentUserId = null;
      currentGroupId = null;
      isStarted = false;
      supersede();
      pendingScreens = [];
      if (hadUser) use((client) => client.reset());
    }
  };
}
