import { expect, it } from 'vitest';
import { formatPrice } from '$lib/format';
import type { MessageBlock, PriceRow } from '$lib/types/chat';
import { pairToolBlocks } from './answerBlocks';
import { priceLines } from './prices';
import { userInitials } from './userInitials';

it('shows each result once: with its call, or where it stands', () => {
  const tool = (type: MessageBlock['type'], text: string, toolCallId?: string) => ({
    type,
    text,
    toolCallId
  });
  const call = tool('tool_use', 'call', 'a');
  const running = tool('tool_use', 'running', 'b');
  const nameless = tool('tool_use', 'nameless');
  const results = [
    tool('tool_result', 'first', 'a'),
    tool('tool_result', 'second', 'a'),
    tool('tool_result', 'stray', 'c'),
    tool('tool_result', 'nameless')
  ];
  const { resultOf, isPaired } = pairToolBlocks([call, running, nameless, ...results]);
  expect([call, running, nameless].map((block) => resultOf(block)?.text)).toEqual([
    'second',
    undefined,
    undefined
  ]);
  expect(results.map(isPaired)).toEqual([true, true, false, false]);
});

it.each([
  [0, '$0.0000'],
  [0.00999, '$0.0100'],
  [0.01, '$0.01'],
  [0.125, '$0.13'],
  [1.234, '$1.23']
])('prices %d as %s', (amount, text) => expect(formatPrice(amount)).toBe(text));

it('breaks a price down into the parts there are', () => {
  const row: PriceRow = { qty: 1_234_567, rate: 2, subtotal: 2.469134 };
  const pricing = { total: 3, model: 'm', trace: 't' };
  expect(priceLines(pricing)).toEqual([]);
  const lines = priceLines({ ...pricing, breakdown: { input: row, output: row, cache: { write1h: row } } });
  expect(lines.map(({ label }) => label)).toEqual(['Input', 'Output', 'Cache 1h']);
  expect(lines[0]).toMatchObject({ quantity: '1,234,567 × $2/1M', subtotal: '$2.4691' });
});

it.each([
  ['  ada  king lovelace ', 'AK'],
  ['سلمى', 'س'],
  ['', 'U']
])('shortens "%s" to %s', (name, initials) => expect(userInitials(name)).toBe(initials));
