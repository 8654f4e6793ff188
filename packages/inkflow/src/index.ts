export { default as Inkflow } from './components/Inkflow.svelte';
export { default as Parser } from './components/Parser.svelte';
export { Html } from './components/html';
export * from './components/motion';
export { buildParserOptions, defaultOptions, type InkflowOptions } from './components/options';
export { defaultRenderers, type HtmlRenderers, type Renderer, type Renderers } from './components/renderers';
export type { RenderOverride } from './components/rendererSet';
export type { StreamingChunk, StreamingOffsetChunk } from './components/stream/chunks';
export { STREAMING_TEXT_CONTEXT, type StreamingTextContext } from './components/stream/streamingTextContext';
export * from './katex';
export * from './parser';
export {
  StreamingTextSegments,
  type StreamingTextMetadata,
  type StreamingTextSegment,
  type TextSegmenter
} from './provenance';
export * from './tokens';
