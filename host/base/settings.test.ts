import { parseEnv } from '@halcyr/shared/dotEnv';
import { expect, it } from 'vitest';
import { loadEnvFile, readSettings } from './settings.ts';

it.each([
  ['A=b=c', 'b=c'],
  ['  A  =  b  \r', 'b'],
  ['A="b # c"', 'b # c'],
  [`A='b'`, 'b'],
  ['A="b', '"b'],
  ['A="', '"'],
  ['A=b # c', 'b # c'],
  ['A=first\nA=second', 'second'],
  ['#A=b\n\nno equals sign\nA=c', 'c'],
  ['A=', '']
])('reads %j', (text, value) => {
  expect([...parseEnv(text)]).toEqual([['A', value]]);
});

it('takes every default where there is no file', () => {
  const none = loadEnvFile('/nowhere/.env');
  expect(readSettings(none, true)).toMatchObject({
    mcpPort: 9009,
    mcpDisabled: false,
    webUrl: 'http://localhost:9001'
  });
  expect(readSettings(none, false)).toMatchObject({
    mcpPort: 9008,
    webUrl: expect.stringMatching(/^https:/)
  });
});

it.each([
  ['HALCYR_MCP_DISABLED=true', { mcpDisabled: true }],
  ['HALCYR_MCP_DISABLED="1"', { mcpDisabled: true }],
  ['HALCYR_MCP_DISABLED=TRUE', { mcpDisabled: false }],
  ['HALCYR_MCP_PORT=0', { mcpPort: 9008 }],
  ['HALCYR_MCP_PORT=none', { mcpPort: 9008 }],
  ['HALCYR_MCP_PORT=7000', { mcpPort: 7000 }],
  ['PUBLIC_CONVEX_URL=http://public', { convexUrl: 'http://public' }],
  ['HALCYR_CONVEX_URL=http://own\nPUBLIC_CONVEX_URL=http://public', { convexUrl: 'http://own' }]
])('understands %j', (text, settings) => {
  expect(readSettings(parseEnv(text), false)).toMatchObject(settings);
});
