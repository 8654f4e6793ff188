import { untrack } from 'svelte';
import type { TableState } from './types';
import { finalizeAttributes, mergeAttributes, type Attributes } from './utils/attributes';

/** What a plugin adds to one component. */
export interface ComponentHook {
  attrs?: () => Attributes;
  props?: () => unknown;
}
export type HookFactory = (component: any) => ComponentHook;
export type HookEntry = [pluginName: string, factory: HookFactory];

export interface Binding {
  state: TableState<any>;
  hooks: HookEntry[];
}

/** What a column, cell or row is. Guards read these marks, never the class. */
export interface Marks {
  readonly flat?: true;
  readonly data?: true;
  readonly display?: true;
  readonly group?: true;
}

/** What the hooks say of a component now: every read asks them again, so that it can be tracked. */
export interface Current {
  readonly attrs: Attributes;
  readonly props: Record<string, any>;
}

/** The base of rows and cells. A table has thousands of them, so none holds anything reactive. */
export abstract class TableComponent {
  id: string;
  binding?: Binding;
  hooks?: [pluginName: string, hook: ComponentHook][];
  #current?: Current;

  constructor({ id }: { id: string }) {
    this.id = id;
  }

  get state(): TableState<any> | undefined {
    return this.binding?.state;
  }

  get current(): Current {
    return (this.#current ??= currentOf(this));
  }

  /** Adds the attributes that no plugin may replace. */
  decorateAttrs(attrs: Attributes): Attributes {
    return attrs;
  }

  /** For labels that are functions of the table's state. */
  protected get boundState(): TableState<any> {
    if (!this.binding) throw new Error('Missing `state` reference');
    return this.binding.state;
  }
}

export function bindComponent(component: TableComponent, binding: Binding): void {
  component.binding = binding;
  component.hooks = undefined;
}

function resolvedHooks(component: TableComponent) {
  if (!component.binding) return [];
  return (component.hooks ??= untrack(() =>
    component.binding!.hooks.map(([name, factory]) => [name, factory(component)])
  ));
}

function currentOf(component: TableComponent): Current {
  return {
    get attrs() {
      let attrs: Attributes = {};
      for (const [, hook] of resolvedHooks(component)) {
        if (hook.attrs) attrs = mergeAttributes(attrs, hook.attrs());
      }
      return component.decorateAttrs(finalizeAttributes(attrs));
    },
    get props() {
      const props: Record<string, unknown> = {};
      for (const [name, hook] of resolvedHooks(component)) {
        if (hook.props) props[name] = hook.props();
      }
      return props;
    }
  };
}
