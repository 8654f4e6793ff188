import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import TextBlock from './TextBlock.svelte';

test('the words of a heading stay in their line while more of them come', async () => {
  const { container, component } = await render(TextBlock, { text: '', streaming: true });
  container.style.width = '640px';

  const tops = new Set<number>();
  component.writeChunk('## Revenue of the year and the month, compared');
  for (let more = 0; more < 12; more++) {
    component.writeChunk(` word${more}`);
    await expect.poll(() => container.textContent).toContain(`word${more}`);
    const text = container.querySelector('h2 span')!.firstChild as Text;
    const range = document.createRange();
    range.setStart(text, text.data.indexOf('compared'));
    range.setEnd(text, text.data.indexOf(' word0'));
    tops.add(range.getBoundingClientRect().top);
  }
  expect(tops.size).toBe(1);
});
