import { describe, expect, it } from 'vitest';
import {
  connectionTypes,
  DEFAULT_PORT_BY_PROTOCOL,
  getConnectionTypeEntry,
  hasSemicolonInCredentials,
  parseConnectionUri
} from './connectionTypes';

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
