import { createRawSnippet } from 'svelte';
import { createAttachmentKey } from 'svelte/attachments';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { AnimatePresence, animate, Button, Div } from './index';

const text = (value: string) => createRawSnippet(() => ({ render: () => `<span>${value}</span>` }));

test('an element stands where its animation ends, and hands its own attributes on', async () => {
  const attached = vi.fn();
  const pressed = vi.fn();
  const screen = await render(Button, {
    'aria-label': 'Archive',
    disabled: false,
    onclick: pressed,
    style: 'color: rgb(1, 2, 3);',
    initial: { opacity: 0 },
    animate: { opacity: [0, 0.2, 0.5], x: 4, rotate: 90, height: 30, transition: { duration: 1 } },
    whileHover: { scale: 2 },
    layout: true,
    children: text('Go'),
    [createAttachmentKey()]: attached
  });

  const button = screen.getByRole('button', { name: 'Archive' }).element() as HTMLButtonElement;
  expect(button.style.cssText).toBe(
    'color: rgb(1, 2, 3); opacity: 0.5; height: 30px; transform: translateX(4px) rotate(90deg);'
  );
  expect(button.getAttributeNames().sort()).toEqual(['aria-label', 'style']);
  expect(attached).toHaveBeenCalledWith(button);
  button.click();
  expect(pressed).toHaveBeenCalledOnce();
});

test('a label names its variant, made with the custom value', async () => {
  const screen = await render(Div, {
    'data-testid': 'box',
    animate: 'shown',
    custom: 3,
    variants: { shown: (n: number) => ({ y: n * 10 }) }
  });
  await screen.rerender({ custom: 4 });
  const box = screen.getByTestId('box').element() as HTMLElement;
  expect(box.style.transform).toBe('translateY(40px)');
});

test('content leaves with `present`, and its end is told', async () => {
  const onExitComplete = vi.fn();
  const screen = await render(AnimatePresence, { child: text('here'), present: true, onExitComplete });
  await expect.element(screen.getByText('here')).toBeInTheDocument();
  expect(onExitComplete).not.toHaveBeenCalled();
  await screen.rerender({ present: false });
  await expect.element(screen.getByText('here')).not.toBeInTheDocument();
  expect(onExitComplete).toHaveBeenCalledOnce();
});

test('an animation from code ends at its target', async () => {
  const element = document.createElement('div');
  await animate(element, { opacity: 0.5, '--x': ['100%', '-100%'] }, { duration: 1 }).finished;
  expect(element.style.cssText).toBe('opacity: 0.5; --x: -100%;');

  const onUpdate = vi.fn();
  await animate(0, 1, { onUpdate }).finished;
  expect(onUpdate).toHaveBeenLastCalledWith(1);
});
