import { describe, expect, it, vi } from 'vitest';
import {
  connectionTypes,
  DEFAULT_PORT_BY_PROTOCOL,
  getConnectionTypeEntry,
  hasSemicolonInCredentials,
  parseConnectionUri
} from './connectionTypes';
import {
  computeConnectionTypesByList,
  computeEnvironmentPresence,
  presenceTitle
} from './environmentPresence';

vi.mock('./status', () => ({}));
vi.mock('./capabilities', () => ({}));

const connections = [
  { _id: 'near', type: 'postgres' },
  { _id: 'far', type: 'db2_luw', runtime: 'connector' as const }
];
const [up, down] = [{ ok: true }, { ok: false }];

it.each([
  ['without connections', [], {}, 'Local connection — Connecting'],
  ['with deleted connections only', ['gone'], { gone: down }, 'Local connection — Connecting'],
  ['with a result missing', ['near', 'far'], { near: up }, 'Worker connection — Connecting'],
  ['with a failure and a result missing', ['near', 'far'], { near: down }, 'Worker connection — Offline'],
  ['with every connection healthy', ['near', 'gone'], { near: up }, 'Local connection — Online']
])('rolls up an environment %s', (_, connectionIds, statuses, title) => {
  const presences = computeEnvironmentPresence([{ _id: 'env', connectionIds }], connections, statuses);
  expect(presenceTitle(presences.get('env')!)).toBe(title);
});

it('tells which drivers an environment needs, and skips deleted connections', () => {
  const subjects = computeConnectionTypesByList(
    [{ _id: 'env', connectionIds: ['gone', 'far'] }],
    connections
  );
  expect([...subjects.get('env')!]).toEqual([{ type: 'db2_luw', runtime: 'connector' }]);
});

describe('the kinds of databases', () => {
  it('are each drawn with a glyph, and take their own example', () => {
    for (const { iconPath, schemes, placeholder, configKind } of connectionTypes) {
      expect(iconPath).toMatch(/^M/);
      if (configKind) continue;
      const example = placeholder();
      expect(schemes.some((scheme) => example.toLowerCase().startsWith(scheme))).toBe(true);
      if (!example.includes('://')) continue;
      const { url, port } = parseConnectionUri(example);
      expect(DEFAULT_PORT_BY_PROTOCOL[url.protocol]).toBe(port);
    }
  });

  it('may be unknown to this version', () => {
    expect(getConnectionTypeEntry('db2_luw')?.supportedRuntimes).toEqual(['connector']);
    expect(getConnectionTypeEntry('oracle')).toBeUndefined();
  });
});

it.each([
  ['db2://user:a%3Bb@host/db', true],
  ['db2://us;er:secret@host/db', true],
  ['db2://user:secret@host/db;x', false]
])('finds a semicolon in the credentials of %s: %s', (uri, found) => {
  expect(hasSemicolonInCredentials(parseConnectionUri(uri))).toBe(found);
});
