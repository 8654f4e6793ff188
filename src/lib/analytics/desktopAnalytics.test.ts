import { beforeEach, expect, it, vi } from 'vitest';
import { createDesktopAnalytics, type AnalyticsClient } from './desktopAnalytics';
import { connectionTestedProperties } from './events';
import { withoutLocalAddress } from './withoutLocalAddress';

const MAYA = {
  userId: 'maya',
  orgId: 'one',
  orgName: 'One',
  orgSlug: null,
  appVersion: '1.0',
  platform: 'linux'
};

let log: string[] = [];
beforeEach(() => void (log = []));

/** Writes each call down as a line. */
const client = new Proxy({} as AnalyticsClient, {
  get: (_, name: string) =>
    name === 'then'
      ? undefined
      : (...args: unknown[]) => log.push([name, ...args.map((arg) => JSON.stringify(arg))].join(' '))
});

function arrange() {
  let now = 0;
  const loadClient = vi.fn(async () => client);
  const analytics = createDesktopAnalytics({
    service: { url: 'https://analytics.example', key: 'key' },
    loadClient,
    now: () => ++now
  });
  return { analytics, loadClient };
}

it('starts once for a user, and then tells the last five screens with their own times', async () => {
  const { analytics } = arrange();
  for (const page of [1, 2, 3, 4, 5, 6, 7]) analytics.trackScreen(`/page/${page}`);
  analytics.captureDesktopEvent('connection_tested');
  await Promise.all([analytics.startDesktopAnalytics(MAYA), analytics.startDesktopAnalytics(MAYA)]);
  expect(log[0]).toContain('"bootstrap":{"distinctID":"maya","isIdentifiedID":true}');
  expect(log.slice(1, 4)).toEqual([
    'register {"halcyr_surface":"desktop","halcyr_env":"dev","app_version":"1.0","platform":"linux"}',
    'group "organization" "one" {"name":"One"}',
    'capture "desktop_app_opened" {"app_version":"1.0","platform":"linux"}'
  ]);
  expect(log.slice(4).map((line) => /\/page\/\d/.exec(line)?.[0])).toEqual(
    [3, 4, 5, 6, 7].map((page) => `/page/${page}`)
  );
  expect(log[4]).toBe(
    'capture "$pageview" {"$current_url":"app://halcyr/page/3","$pathname":"/page/3"} {"timestamp":"1970-01-01T00:00:00.003Z"}'
  );
});

it('changes the organization only when it is another one', async () => {
  const { analytics } = arrange();
  await analytics.startDesktopAnalytics(MAYA);
  log = [];
  analytics.setDesktopAnalyticsOrganization('one', {});
  expect(log).toEqual([]);
  analytics.setDesktopAnalyticsOrganization('two', { slug: 'two' });
  analytics.setDesktopAnalyticsOrganization(null, {});
  expect(log).toEqual(['group "organization" "two" {"slug":"two"}', 'resetGroups']);
});

it('forgets a user who signs out, even while it starts, and identifies the next', async () => {
  const { analytics } = arrange();
  const starting = analytics.startDesktopAnalytics(MAYA);
  analytics.stopDesktopAnalytics();
  await starting;
  expect(log).toEqual([]);

  await analytics.startDesktopAnalytics(MAYA);
  analytics.stopDesktopAnalytics();
  expect(log.at(-1)).toBe('reset');
  log = [];
  await analytics.startDesktopAnalytics({ ...MAYA, userId: 'omar' });
  expect(log[0]).toBe('identify "omar"');
});

it('loads nothing where no service is configured', async () => {
  const loadClient = vi.fn();
  const analytics = createDesktopAnalytics({ service: null, loadClient, now: Date.now });
  await analytics.startDesktopAnalytics(MAYA);
  expect(loadClient).not.toHaveBeenCalled();
});

it('takes the local address out of every record of an event', () => {
  const event = {
    properties: {
      $current_url: 'http://127.0.0.1:4711/conversations/x?q=1',
      $initial_current_url: 'LOCALHOST',
      $referrer: 'http://localhost:5174/',
      $session_entry_url: 'http://127.0.0.1:4711/?q=1',
      $session_entry_host: '127.0.0.1:4711',
      $referring_domain: 'example.com'
    },
    $set_once: { $initial_host: '127.0.0.1:4711', $initial_pathname: '/chat' },
    $set: null
  };
  expect(withoutLocalAddress(event)).toEqual({
    properties: {
      $current_url: 'app://halcyr/conversations/x',
      $initial_current_url: 'app://halcyr/unknown',
      $session_entry_url: 'app://halcyr/',
      $referring_domain: 'example.com'
    },
    $set_once: { $initial_pathname: '/chat' },
    $set: null
  });
  expect(withoutLocalAddress(null)).toBeNull();
});

it('counts a connection test as passed only when it says so', () => {
  const test = { type: 'postgres', isConnector: false, stage: 'probe' } as const;
  expect(connectionTestedProperties({ ...test, result: { ok: 'true' } })).toEqual({
    connection_type: 'postgres',
    runtime: 'local',
    ok: false,
    failure_stage: 'probe'
  });
  expect(connectionTestedProperties({ ...test, result: { ok: true } }).failure_stage).toBeNull();
});
