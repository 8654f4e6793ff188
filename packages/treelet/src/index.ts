export { default as JsonView, allExpanded } from './JsonView.svelte';
export { default as DataRender } from './DataRender.svelte';
export { default as ExpandableObject } from './ExpandableObject.svelte';
export { default as JsonPrimitiveValue } from './JsonPrimitiveValue.svelte';
export { createExpanderNavigation, type ExpanderNavigation } from './expanderNavigation';
export { buildStyles, defaultAriaLabels, defaultStyles, type AriaLabels, type StyleProps } from './styles';
export {
  isArray,
  isContainer,
  isDate,
  isFunction,
  quoteString,
  quoteStringValue,
  type ValueKind
} from './values';
export type {
  ChildGroupRenderProps,
  ContainerRenderProps,
  ExpandChangeRequest,
  ExpanderRenderProps,
  RenderCallbacks,
  RowRenderProps,
  ShouldExpandNode,
  ValueRenderProps,
  ViewOptions
} from './types';
