const APP_ORIGIN = 'app://halcyr';
const LOCAL_ADDRESS = /127\.0\.0\.1|localhost/i;

type Properties = Record<string, unknown>;
type Outgoing = { properties?: unknown; $set?: unknown; $set_once?: unknown };

export function appAddress(routeId: string | null): string {
  return APP_ORIGIN + (routeId ?? '/unknown');
}

function pathOf(address: string): string | null {
  return URL.canParse(address) ? new URL(address).pathname : null;
}

const isLocal = (value: unknown): value is string => typeof value === 'string' && LOCAL_ADDRESS.test(value);

/** The client keeps many an address by itself, under keys that change with its versions. */
function clean(properties: Properties): void {
  for (const [key, value] of Object.entries(properties)) {
    if (!isLocal(value)) continue;
    if (/(url|pathname)$/.test(key)) properties[key] = appAddress(pathOf(value));
    else delete properties[key];
  }
}

/** Takes the app server's own address, which means nothing elsewhere, out of an outgoing event. */
export function withoutLocalAddress<Event extends Outgoing | null>(event: Event): Event {
  for (const record of [event?.properties, event?.$set, event?.$set_once]) {
    if (typeof record !== 'object' || record === null) continue;
    try {
      clean(record as Properties);
    } catch {
      // A record that can't be changed is sent as it is.
    }
  }
  return event;
}
