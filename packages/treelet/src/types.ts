import type { Snippet } from 'svelte';
import type { TransitionConfig } from 'svelte/transition';
import type { ExpanderNavigation } from './expanderNavigation';
import type { StyleProps } from './styles';
import type { ValueKind } from './values';

export type ShouldExpandNode = (level: number, value: unknown, field?: string) => boolean;

/** Asked before the user's expanding or collapsing; `false` refuses it. */
export interface ExpandChangeRequest {
  level: number;
  value: unknown;
  field?: string;
  newExpandValue: boolean;
}

export interface ValueRenderProps {
  value: any;
  field?: string;
  level: number;
}

export interface ContainerRenderProps {
  /** Absent for the elements of an array and for the root. */
  field?: string;
  value: unknown;
  /** 0 for the root. */
  level: number;
  expanded: boolean;
  count: number;
  isArray: boolean;
}

export interface ExpanderRenderProps extends ContainerRenderProps {
  hovered: boolean;
  focused: boolean;
  focusVisible: boolean;
}

export interface ChildGroupRenderProps extends ContainerRenderProps {
  attrs: { id: string; role: 'group'; class: string; 'aria-hidden'?: true; inert?: true };
  /** The child rows. */
  children: Snippet;
}

export interface RowRenderProps {
  id: string;
  field?: string;
  value: unknown;
  level: number;
  isContainer: boolean;
  /** Only of containers that hold something. */
  expanded?: boolean;
  /** For the row's element, which has to draw `children`. */
  attrs: { class: string; role: 'treeitem'; 'aria-expanded'?: boolean };
  children: Snippet;
}

type ValueCallbacks = { [Kind in Exclude<ValueKind, 'other'>]?: Snippet<[ValueRenderProps]> };

/** Each replaces a part of the drawing. */
export interface RenderCallbacks extends ValueCallbacks {
  label?: Snippet<[{ field: string; level: number }]>;
  row?: Snippet<[RowRenderProps]>;
  expander?: Snippet<[ExpanderRenderProps]>;
  collapsed?: Snippet<[ContainerRenderProps]>;
  childGroup?: Snippet<[ChildGroupRenderProps]>;
}

export interface ViewOptions {
  shouldExpandNode?: ShouldExpandNode;
  clickToExpandNode?: boolean;
  clickToExpandSummary?: boolean;
  beforeExpandChange?: (request: ExpandChangeRequest) => boolean;
  /** How a list of children enters and leaves; at once without it. */
  childrenTransition?: (list: Element) => TransitionConfig;
}

/** One for each tree. */
export interface TreeRef {
  current: HTMLElement | null;
  navigation: ExpanderNavigation;
  expansionListeners: Set<(shouldExpandNode: ShouldExpandNode) => void>;
}

/** What all nodes of a tree share. */
export interface TreeContext extends ViewOptions {
  style: StyleProps;
  shouldExpandNode: ShouldExpandNode;
  outerRef: TreeRef;
  callbacks: RenderCallbacks;
}

export interface NodeProps {
  field?: string;
  value: unknown;
  level: number;
  /** The last of its list, after which no comma stands. */
  lastElement: boolean;
  tree: TreeContext;
}
