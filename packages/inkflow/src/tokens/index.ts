export * from './footnotes';
export { getNodeSourceLength } from './nodeWalk';
export * from './renderMetadata';
export { ROOT_SEGMENT_SPAN, type RootSegment } from './rootSegments';
export * from './sanitize';
export * from './stableNodes';
export * from './token';
export { isVoidElement } from './voidElements';
