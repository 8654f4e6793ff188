import { flushSync, mount, unmount } from 'svelte';
import ToolResultBlock from '$lib/components/chat/tool-result/ToolResultBlock.svelte';
import '../src/app.css';
import { painted } from './_frames.ts';

/** Milliseconds from a result's text to the open card with its first rows on the screen. */
async function openCard(rows: number, columns: number): Promise<number> {
  const cell = (row: number, column: number) =>
    column % 3 === 0 ? row * 1000 + column : column % 3 === 1 ? `Value ${row} of ${column}` : row / 7;
  const records = Array.from({ length: rows }, (_, row) =>
    Object.fromEntries(
      Array.from({ length: columns }, (_, column) => [`column_${column}`, cell(row, column)])
    )
  );
  const text = JSON.stringify({ provider: 'postgres', records, returned: rows, durationMs: 12 });
  const queryText = JSON.stringify({ operation: 'query', sql: 'select * from facts limit 1000' });
  await painted();

  const start = performance.now();
  const card = mount(ToolResultBlock, {
    target: document.body,
    props: { text, queryText, toolName: 'read' }
  });
  document.querySelector<HTMLElement>('[aria-expanded]')!.click();
  flushSync();
  await painted();
  const time = performance.now() - start;
  if (!document.querySelector('[data-row-index="5"]')) throw new Error('The card shows no rows.');
  await unmount(card);
  return time;
}

Object.assign(window, { openCard });
