import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ownSettings, writeSettings } from './localSettings.ts';

it('gives a built application its own settings, and no key or place that stands beside them', () => {
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-settings-'));
  const file = join(folder, 'all');
  writeFileSync(
    file,
    'ANTHROPIC_API_KEY=secret\nHALCYR_WEB_URL=https://a.example\nPUBLIC_CONVEX_URL=b\nAWS_KEY=c\nHALCYR_SIGNING_KEY=/home/me/key.pem'
  );
  writeSettings(folder, ownSettings(file));
  expect(readFileSync(join(folder, '.env'), 'utf8')).toBe(
    'HALCYR_WEB_URL=https://a.example\nPUBLIC_CONVEX_URL=b'
  );
  rmSync(folder, { recursive: true });
});
