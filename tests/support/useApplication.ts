import { afterAll, afterEach, beforeAll, expect } from 'vitest';
import { startApplication, type Application } from './application.ts';

/**
 * One application for all tests of a file, there from the first test on. Where the window's code failed, so does the
 * test.
 */
export function useApplication(): Application {
  const app = {} as Application;
  beforeAll(async () => {
    const started = await startApplication();
    Object.defineProperties(app, Object.getOwnPropertyDescriptors(started));
  });
  afterEach(() => {
    expect(app.errors.splice(0)).toEqual([]);
  });
  afterAll(() => app.stop?.());
  return app;
}
