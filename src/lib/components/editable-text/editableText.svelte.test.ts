import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../../app.css';
import { createEditing } from './editing.svelte';
import EditableText from './EditableText.svelte';

describe('what is saved', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  function arrange(value = 'Old') {
    const stored = { value };
    const save = vi.fn(async (text: string) => void (stored.value = text));
    return { stored, save, editing: createEditing({ value: () => stored.value, save }) };
  }

  it.each([
    ['  New  ', ['New']],
    ['   ', []],
    [' Old ', []]
  ])('typing "%s" saves %j', (text, saved) => {
    const { save, editing } = arrange();
    editing.open();
    editing.draft = text;
    editing.close();
    expect(save.mock.calls.flat()).toEqual(saved);
  });

  it('never the text that the field was only opened with, though a name has arrived since', () => {
    const { stored, save, editing } = arrange('…');
    editing.open();
    stored.value = 'Quarterly revenue';
    editing.close();
    editing.open();
    editing.draft = 'x';
    editing.draft = 'Quarterly revenue';
    stored.value = 'Renamed elsewhere';
    editing.close();
    expect(save).not.toHaveBeenCalled();
  });

  it('once only, though another name arrives before the field closes', async () => {
    const { stored, save, editing } = arrange();
    editing.open();
    editing.draft = 'New';
    await vi.advanceTimersByTimeAsync(800);
    stored.value = 'Renamed elsewhere';
    editing.close();
    expect(save.mock.calls).toEqual([['New']]);
  });

  it('after a pause in typing, while the field stays open; and going back is a change too', async () => {
    const { stored, save, editing } = arrange();
    editing.open();
    editing.draft = 'Ne';
    vi.advanceTimersByTime(799);
    editing.draft = 'New';
    vi.advanceTimersByTime(799);
    expect(save).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(save.mock.calls).toEqual([['New']]);
    expect([editing.isOpen, editing.isChecked]).toEqual([true, true]);
    await vi.advanceTimersByTimeAsync(800);
    expect(editing.isChecked).toBe(false);

    editing.draft = 'Old';
    editing.close();
    await vi.advanceTimersByTimeAsync(0);
    expect(stored.value).toBe('Old');
  });

  it('the old text again, when the new one is taken back while it is being saved', () => {
    const { save, editing } = arrange();
    for (const text of ['New', 'Old']) {
      editing.open();
      editing.draft = text;
      editing.close();
    }
    expect(save.mock.calls).toEqual([['New'], ['Old']]);
  });

  it('nothing after Escape, and nothing shows as saved that was refused', async () => {
    const { save, editing } = arrange();
    editing.open();
    editing.draft = 'New';
    editing.cancel();
    await vi.advanceTimersByTimeAsync(1000);
    expect(save).not.toHaveBeenCalled();

    save.mockRejectedValueOnce(new Error('refused'));
    editing.open();
    editing.draft = 'New';
    editing.close();
    expect(editing.pending).toBe('New');
    await vi.advanceTimersByTimeAsync(0);
    expect([editing.pending, editing.isChecked]).toEqual([null, false]);
  });
});

it('is edited by keyboard alone, the whole text and not its cut form', async () => {
  const value = 'Revenue by region, month and product line';
  const onSave = vi.fn(async () => {});
  const screen = await render(EditableText, { value, shown: 'Revenue by…', onSave, label: 'Rename' });
  const text = screen.getByText('Revenue by…');
  await expect.element(text).toHaveAttribute('title', value);
  (text.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  const field = screen.getByRole('textbox', { name: 'Rename' });
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue(value);

  await userEvent.keyboard('Revenue');
  await expect.element(field).toHaveValue('Revenue');
  await userEvent.keyboard('{Enter}');
  expect(onSave.mock.calls).toEqual([['Revenue']]);
  await expect.element(text).toHaveFocus();
});
