/** Whether the page's address asks motion elements to show their state, for tests that wait for it. */
export const isPlaywrightEnv = (): boolean =>
  typeof window !== 'undefined' && window.location.search.includes('@isPlaywright=true');
