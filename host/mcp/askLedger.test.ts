import { expect, it } from 'vitest';
import { createAskLedger, type AskResult, type HeldReservation } from './askLedger.ts';

const result: AskResult = { text: '42', metadata: null, warnings: [], timedOut: false };
const reserve = (ledger: ReturnType<typeof createAskLedger>, id?: string) =>
  ledger.reserveAsk(id) as HeldReservation;

it('runs one turn for a request id and replays its outcome, however busy it is', () => {
  const ledger = createAskLedger();
  const first = reserve(ledger, 'r');
  expect(() => ledger.reserveAsk('r')).toThrow('request_in_flight: pending');
  ledger.startTurn(first, 'c', 'r');
  expect(() => ledger.reserveAsk('r')).toThrow('request_in_flight: c');
  ledger.recordOutcome(first.generation, 'r', { status: 'done', conversationId: 'c', result });
  reserve(ledger);
  reserve(ledger);
  expect(() => ledger.reserveAsk()).toThrow('too_many_concurrent_asks: max 3');
  expect(ledger.reserveAsk('r')).toEqual({ cached: result });
  expect(ledger.getAskRequestConversationId('r')).toBe('c');
  ledger.release(first.generation, 'c');
  reserve(ledger);
});

it('keeps a failure for its request id, and a second turn out of a conversation', () => {
  const ledger = createAskLedger();
  const first = reserve(ledger, 'r');
  ledger.startTurn(first, 'c', 'r');
  expect(() => ledger.startTurn(reserve(ledger), 'c')).toThrow('ask_already_in_flight');
  ledger.recordOutcome(first.generation, 'r', { status: 'error', conversationId: 'c', error: 'no luck' });
  expect(() => ledger.reserveAsk('r')).toThrow('no luck');
});

it('gives a place back once, and only when no turn has begun with it', () => {
  const ledger = createAskLedger();
  const given = reserve(ledger, 'r');
  given.rollback();
  given.rollback();
  const places = [reserve(ledger, 'r'), reserve(ledger), reserve(ledger)];
  expect(() => ledger.reserveAsk()).toThrow('too_many');
  ledger.startTurn(places[0], 'c', 'r');
  places[0].rollback();
  expect(() => ledger.reserveAsk()).toThrow('too_many');
});

it('lets nothing of an earlier account through', () => {
  const ledger = createAskLedger();
  const old = reserve(ledger, 'r');
  const aborted: string[] = [];
  ledger.activeAsks.add({ abort: (reason) => aborted.push(reason) });
  ledger.resetAskState();
  expect(aborted).toEqual(['auth_transition']);
  const renewed = reserve(ledger, 'r');
  expect(() => ledger.startTurn(old, 'c', 'r')).toThrow('ask_aborted: auth_transition');
  expect(() => ledger.reserveAsk('r')).toThrow('request_in_flight: pending');
  ledger.release(old.generation, 'c');
  renewed.rollback();
  expect([reserve(ledger), reserve(ledger), reserve(ledger)]).toHaveLength(3);
});

it('remembers the latest 200 requests', () => {
  const ledger = createAskLedger();
  for (let index = 0; index <= 200; index++)
    ledger.recordOutcome(0, `r${index}`, { status: 'done', conversationId: 'c', result });
  expect(ledger.reserveAsk('r1').cached).toBe(result);
  expect(ledger.reserveAsk('r0').cached).toBeNull();
});
