import { flushSync } from 'svelte';
import { expect, test } from 'vitest';
import { createPresentationCaches } from '$lib/chat/presentationCache';
import type { HighlightInput } from '$lib/utils/highlightInThread';
import { createKeyedHighlight } from './keyedHighlight.svelte';

function follow(first: HighlightInput, caches = createPresentationCaches()) {
  let input = $state.raw(first);
  let enabled = $state(true);
  let highlight!: ReturnType<typeof createKeyedHighlight>;
  const stop = $effect.root(() => {
    highlight = createKeyedHighlight(
      () => input,
      caches,
      () => enabled
    );
  });
  return {
    caches,
    stop,
    html: () => highlight.html,
    set(next: HighlightInput, isEnabled = true) {
      input = next;
      enabled = isEnabled;
      flushSync();
    }
  };
}

test('gives the markup of exactly the present code, safe to insert', async () => {
  const code = follow(['select 1', 'sql', false]);
  expect(code.html()).toBe('');
  code.set(['select "<b>"', 'sql', false]);
  await expect.poll(code.html).toContain('&#x3C;b>');
  const light = code.html();
  expect(light).not.toContain('<b>');

  code.set(['select "<b>"', 'sql', true]);
  expect(code.html()).toBe('');
  await expect.poll(code.html).toMatch(/github-dark/);
  code.set(['select "<b>"', 'sql', false], false);
  expect(code.html()).toBe('');
  code.set(['select "<b>"', 'sql', false]);
  await expect.poll(code.html).toBe(light);
  expect(code.caches.highlights.stats().hits).toBe(1);

  code.set(['<i>no such</i>', 'constructor', false]);
  await expect.poll(code.html).toContain('&#x3C;i>');
  // Would take a minute to colour.
  code.set(['-'.repeat(49_000), 'bash', false]);
  await expect.poll(code.html).toContain('-'.repeat(49_000));
  code.stop();
});

test('keeps nothing of code that may hold a credential', async () => {
  const code = follow(['https://example.com/?token=1', 'text', false]);
  await expect.poll(code.html).toContain('token=1');
  expect(code.caches.highlights.stats()).toMatchObject({ entries: 0, misses: 0 });
  code.stop();
});
