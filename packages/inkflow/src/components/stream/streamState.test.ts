import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Token } from '../../tokens';
import { buildParserOptions } from '../options';
import { StreamState, type StreamInputs } from './streamState.svelte';

const options = {};
const extensions: never[] = [];
let inputs: StreamInputs;
let frame: (() => void) | null;
let stream: StreamState;
const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});

beforeEach(() => {
  inputs = {
    source: '',
    streaming: true,
    streamingText: false,
    streamId: 'a',
    options,
    extensions,
    parserOptions: buildParserOptions(options, extensions),
    isAsync: false
  };
  frame = null;
  stream = new StreamState(
    () => inputs,
    (flush) => {
      frame = flush;
      return () => (frame = null);
    }
  );
  stream.syncProps();
});

afterEach(() => warn.mockClear());

const shown = () => stream.streamTokens.map((token: Token) => token.raw).join('');
const setProps = (props: Partial<StreamInputs>) => {
  Object.assign(inputs, props);
  stream.syncProps();
};
const warnings = () => warn.mock.calls.map(([line]) => line as string);

test('what is written within a frame is parsed together, and much text at once', () => {
  stream.writeChunk('Hello');
  stream.writeChunk(' world');
  expect(shown()).toBe('');
  frame?.();
  expect(shown()).toBe('Hello world');
  stream.writeChunk('x'.repeat(200));
  expect(shown()).toHaveLength(11);
  stream.writeChunk('y'.repeat(56));
  expect(shown()).toHaveLength(267);
  expect(frame).toBeNull();
});

test('chunks are written over the text from an offset on, gaps filled with blanks', () => {
  stream.resetStream('Hello world');
  stream.writeChunk({ value: 'J', offset: 0 });
  expect(stream.streamSourceBuffer).toBe('Jello world');
  stream.writeChunk({ value: 'x', offset: 13 });
  expect(shown()).toBe('Jello world  x');
  stream.resetStream();
  expect(shown()).toBe('');
  stream.writeChunk({ value: '', offset: 1_000_000 });
  expect(stream.streamSourceBuffer).toHaveLength(1_000_000);
});

test('a chunk that cannot be taken is dropped with a warning and changes nothing', () => {
  stream.writeChunk('Hello');
  for (const chunk of [
    { value: 'x', offset: 0 },
    { value: 1, offset: 0 },
    { value: 'x', offset: -1 },
    { value: 'x', offset: 1.5 },
    null
  ]) {
    stream.writeChunk(chunk as never);
  }
  frame?.();
  expect(shown()).toBe('Hello');
  stream.resetStream('Hello');
  stream.writeChunk({ value: '!', offset: 5 });
  stream.writeChunk(' more');
  stream.writeChunk({ value: 'x', offset: 1_000_007 });
  expect(shown()).toBe('Hello!');
  expect(warnings()).toEqual([
    expect.stringMatching(/^\[inkflow\] append mode active/),
    expect.stringContaining('Invalid chunk object'),
    expect.stringContaining('Invalid offset chunk'),
    expect.stringContaining('Invalid offset chunk'),
    expect.stringContaining('Invalid chunk object'),
    expect.stringContaining('offset mode active'),
    expect.stringContaining('offset 1000007 is more than 1000000 chars beyond the current buffer length (6).')
  ]);
});

test('calls that make no sense are refused', () => {
  setProps({ streaming: false, isAsync: true });
  stream.writeChunk('x');
  setProps({ streaming: true });
  stream.resetStream('x');
  setProps({ isAsync: false, source: [] });
  stream.writeChunk('x');
  expect(shown()).toBe('');
  expect(warnings()).toEqual([
    expect.stringContaining('writeChunk() is only available when streaming={true}'),
    expect.stringContaining('streaming prop is ignored'),
    expect.stringContaining('resetStream() is unavailable when async extensions are used'),
    expect.stringContaining('writeChunk() requires a string-backed source')
  ]);
});

test('a source that grows is shown with the next frame in place of waiting chunks, another one at once', () => {
  setProps({ source: 'One' });
  expect(shown()).toBe('One');
  stream.writeChunk(' lost');
  setProps({ source: 'One two' });
  expect(shown()).toBe('One');
  frame?.();
  expect(shown()).toBe('One two');
  setProps({ source: 'Other' });
  expect(shown()).toBe('Other');
});

test('another stream starts from its source, and new options parse the text anew', () => {
  setProps({ source: 'Seed' });
  stream.writeChunk(' old');
  Object.assign(inputs, { streamId: 'b' });
  stream.writeChunk(' new\nline');
  frame?.();
  expect(shown()).toBe('Seed new\nline');
  const breaks = { breaks: true };
  setProps({ options: breaks, parserOptions: buildParserOptions(breaks, extensions) });
  expect(stream.streamTokens[0].tokens?.map(({ type }) => type)).toContain('br');
});

test('a stream that was turned off shows nothing when it is turned on over the same source', () => {
  setProps({ source: 'Text' });
  setProps({ streaming: false });
  setProps({ streaming: true });
  expect(stream.streamSourceBuffer).toBe('');
  stream.writeChunk('New');
  stream.destroy();
  expect(frame).toBeNull();
});
