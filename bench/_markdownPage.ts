import { mount, unmount } from 'svelte';
import TextBlock from '$lib/components/chat/message/TextBlock.svelte';
import Markdown from '$lib/components/markdown/Markdown.svelte';
import '../src/app.css';
import { nextFrame, painted } from './_frames.ts';

const SECTION = `## What changed in the orders

Revenue came to **1.24 M**, which is 8 % less than in April. The table \`orders\` shows that the drop comes from *returns*, not from fewer orders; see the [notes](https://example.com) for how they are counted, with $r / n$ as the share.

1. Returns rose from 3.1 % to 7.9 %.
2. Two large customers paused.

| Month | Orders | Revenue |
|:------|-------:|--------:|
| March | 10,412 | 1,301,220 |
| April | 10,398 | 1,347,905 |

\`\`\`sql
select count(*) as orders, sum(total) as revenue
from orders where status <> 'cancelled';
\`\`\`

`;

/** A long answer of everything that answers hold. */
const text = (length: number) => SECTION.repeat(Math.ceil(length / SECTION.length)).slice(0, length);

interface Streaming {
  standing: number;
  charactersPerSecond: number;
  seconds: number;
}

/** Streams an answer below a standing one and gives the time between frames, in ms. */
async function stream({ standing, charactersPerSecond, seconds }: Streaming): Promise<number[]> {
  const target = document.createElement('main');
  target.className = 'prose';
  target.style.cssText = 'height: 100vh; overflow-y: auto';
  document.body.replaceChildren(target);
  const markdown = mount(Markdown, { target, props: { source: '', streaming: true } });
  await nextFrame();
  markdown.resetStream(text(standing));
  for (let frame = 0; frame < 30; frame++) await nextFrame();

  const more = text(charactersPerSecond * seconds);
  const times: number[] = [];
  const start = await nextFrame();
  let last = start;
  let written = 0;
  while (last - start < seconds * 1000) {
    const now = await nextFrame();
    times.push(now - last);
    last = now;
    const due = Math.round(((now - start) / 1000) * charactersPerSecond);
    markdown.writeChunk(more.slice(written, due));
    written = due;
    target.scrollTop = target.scrollHeight;
  }
  return times;
}

/** How long the window stands still at most, in ms, while a block of code comes up and for a while after. */
async function showCode(length: number): Promise<number> {
  const line = 'select id, total from orders join customers using (customer_id) where total > 100;\n';
  const text = `\`\`\`sql\n${line.repeat(length / line.length)}\`\`\``;
  await painted();
  let last = performance.now();
  let longest = 0;
  const block = mount(TextBlock, { target: document.body, props: { text } });
  for (const end = last + 3000; last < end;) {
    await painted();
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }
  await unmount(block);
  return longest;
}

Object.assign(window, { stream, showCode });
