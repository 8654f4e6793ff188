import type { Component, Snippet } from 'svelte';

/** A snippet together with its one argument, or a getter of it. */
export class SnippetRenderConfig<Argument = any> {
  constructor(
    readonly snippet: Snippet<[Argument]>,
    readonly args?: Argument | (() => Argument)
  ) {}
}

export interface ComponentRenderConfig {
  component?: Component<any>;
  props?: Record<string, unknown> | (() => Record<string, unknown>);
  children?: RenderConfig[];
}

/** What a label or a cell shows: text, a function of it, a component, or a snippet. */
export type RenderConfig =
  | SnippetRenderConfig
  | ComponentRenderConfig
  | (() => unknown)
  | string
  | number
  | bigint
  | boolean
  | null
  | undefined;
