import type { BrowserCommand } from 'vitest/node';

type RenderOnServer = (modulePath: string, propsOfEach: Record<string, unknown>[]) => Promise<string[]>;

declare module 'vitest/browser' {
  interface BrowserCommands {
    /** What the server sends for a component, once for each set of props. */
    renderOnServer: RenderOnServer;
  }
}

/** Lets a test in the window see what the server would have sent. */
export const renderOnServer: BrowserCommand<Parameters<RenderOnServer>> = async (
  { project },
  modulePath,
  propsOfEach
) => {
  const [{ render }, { default: component }] = await Promise.all([
    project.vite.ssrLoadModule('svelte/server'),
    project.vite.ssrLoadModule(modulePath)
  ]);
  // The framework complains there of every raw element that a text has put where none belongs.
  const { error } = console;
  console.error = () => {};
  try {
    return propsOfEach.map((props) => render(component, { props }).body);
  } finally {
    console.error = error;
  }
};
