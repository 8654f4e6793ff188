import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../../app.css';
import Fixture from './armed-fixture.svelte';
import ArmedAction from './ArmedAction.svelte';
import { createConfirmGate } from './confirmGate.svelte';

describe('the gate of a group', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('disarms by itself, and keeps the trigger covered until the button has gone', () => {
    const gate = createConfirmGate();
    gate.toggle('a');
    vi.advanceTimersByTime(3999);
    expect(gate.isArmed('a')).toBe(true);
    vi.advanceTimersByTime(1);
    expect([gate.armedId, gate.coveredId]).toEqual([null, 'a']);
    vi.advanceTimersByTime(160);
    expect(gate.coveredId).toBeNull();
  });

  it('gives another action the whole time, and moves the cover with it at once', () => {
    const gate = createConfirmGate();
    gate.toggle('a');
    vi.advanceTimersByTime(3000);
    gate.toggle('b');
    expect([gate.armedId, gate.coveredId]).toEqual(['b', 'b']);
    vi.advanceTimersByTime(3999);
    expect(gate.armedId).toBe('b');
    gate.toggle('b');
    expect(gate.armedId).toBeNull();
  });
});

describe('an armed action', () => {
  const onConfirm = vi.fn();
  const onCard = vi.fn();

  // An action stays armed for as long as a test needs, however slow the machine.
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    vi.clearAllMocks();
    location.hash = '';
  });
  afterEach(() => void vi.useRealTimers());

  it('asks in place, once, for one action of its group at a time', async () => {
    const screen = await render(Fixture, { onConfirm, onCard });
    const button = (name: string) => screen.getByRole('button', { name, exact: true });

    await button('Archive c').click();
    await button('Archive a').click();
    await expect.element(button('Archive a')).not.toBeInTheDocument();
    await button('Archive b').click();
    await expect.element(button('× Really a')).not.toBeInTheDocument();
    await expect.element(button('Archive a')).toBeVisible();
    await expect.element(button('× Really c')).toBeVisible();
    expect(onConfirm).not.toHaveBeenCalled();

    await button('× Really b').click();
    expect(onConfirm.mock.calls).toEqual([['b']]);
    await expect.element(button('× Really b')).not.toBeInTheDocument();
    vi.advanceTimersByTime(160);
    await expect.element(button('Archive b')).toBeVisible();
    expect(onCard).not.toHaveBeenCalled();
    expect(location.hash).toBe('');
  });

  it('only asks when it is clicked twice', async () => {
    const screen = await render(Fixture, { onConfirm, onCard });
    await screen.getByRole('button', { name: 'Archive a', exact: true }).dblClick();
    await expect.element(screen.getByRole('button', { name: '× Really a' })).toBeVisible();
    expect(onConfirm).not.toHaveBeenCalled();
  });

  it('works by keyboard, and gives the focus back', async () => {
    const screen = await render(Fixture, { onConfirm, onCard });
    const trigger = screen.container.querySelector<HTMLElement>('[aria-label="Archive a"]')!;
    trigger.focus();
    await userEvent.keyboard('{Enter}{Tab}');
    await expect.element(screen.getByRole('button', { name: '× Really a' })).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement).toBe(trigger);
    expect(onConfirm).not.toHaveBeenCalled();

    await userEvent.keyboard('{Enter}{Tab}{Enter}');
    expect(onConfirm.mock.calls).toEqual([['a']]);
    expect(document.activeElement).toBe(trigger);
  });

  it('cannot stand outside of a group', async () => {
    const snippet = (() => {}) as never;
    const props = { id: 'a', onConfirm, triggerLabel: 'A', trigger: snippet, confirm: snippet };
    await expect(async () => render(ArmedAction, props)).rejects.toThrow(
      '<ArmedAction> must be rendered inside an <ArmedActionGroup>'
    );
  });
});
