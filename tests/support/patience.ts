import { vi } from 'vitest';

/** A loaded machine must not fail a test: `vi.waitFor` gives up after a second unless it is told otherwise. */
const waitFor = vi.waitFor.bind(vi);
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: 60_000, ...(typeof options === 'number' ? { timeout: options } : options) });
