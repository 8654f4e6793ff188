import { Threadreel } from '@halcyr/threadreel';
import { createRawSnippet, mount, unmount } from 'svelte';
import '../src/app.css';
import { nextFrame, painted } from './_frames.ts';

interface Message {
  id: string;
  html: string;
}

const SENTENCE =
  'Revenue came to 1.24 M, which is 8 % less than in April, and most of it comes from returns. ';
const TABLE = `<table>${'<tr><td>March</td><td>10,412</td><td>1,301,220</td></tr>'.repeat(8)}</table>`;
const CODE =
  "<pre><code>select count(*) as orders\nfrom orders\nwhere status &lt;&gt; 'cancelled';</code></pre>";

/** From one line to several screens, as questions and answers are. */
function messageAt(index: number): Message {
  const paragraphs = index % 2 === 0 ? 1 : [1, 3, 6, 2, 14][index % 5];
  const sentences = index % 2 === 0 ? 1 : 4;
  const text = `<p>${SENTENCE.repeat(sentences)}</p>`.repeat(paragraphs);
  return {
    id: `m${index}`,
    html: `<article>${text}${index % 6 === 1 ? TABLE : ''}${index % 6 === 3 ? CODE : ''}</article>`
  };
}

const renderMessage = createRawSnippet((message: () => Message) => ({ render: () => message().html }));

const target = document.createElement('main');
target.className = 'prose flex h-screen flex-col';
document.body.append(target);

let list: Record<string, unknown> | null = null;
const viewport = () => target.querySelector<HTMLElement>('[tabindex]')!;

/** Opens a conversation and gives the time until its end stands on the screen, in ms. */
async function openList(count: number): Promise<number> {
  const messages = Array.from({ length: count }, (_, index) => messageAt(index));
  await nextFrame();
  const start = performance.now();
  list = mount(Threadreel<Message>, {
    target,
    props: {
      messages,
      getMessageId: (message) => message.id,
      renderMessage,
      estimatedMessageHeight: 120,
      overscan: 4,
      containerClass: 'h-full min-h-0 flex-1',
      viewportClass: 'h-full'
    }
  });
  await painted();
  return performance.now() - start;
}

async function closeList(): Promise<void> {
  if (list) await unmount(list);
  list = null;
  await nextFrame();
}

function drawn() {
  const { top, bottom } = viewport().getBoundingClientRect();
  const items = [...target.querySelectorAll('[data-message-id]')].map((item) => item.getBoundingClientRect());
  return {
    drawn: items.length,
    visible: items.filter((item) => item.bottom > top && item.top < bottom).length
  };
}

/** Scrolls from the bottom to the top and gives the time between frames, in ms. */
async function scrollThrough(seconds: number, scroller = viewport()): Promise<number[]> {
  const times: number[] = [];
  const start = await nextFrame();
  for (let last = start; last - start < seconds * 1000;) {
    const now = await nextFrame();
    times.push(now - last);
    last = now;
    const left = Math.max(0, 1 - (now - start) / (seconds * 1000));
    scroller.scrollTop = left * (scroller.scrollHeight - scroller.clientHeight);
  }
  return times;
}

/** The same way through as much empty space. */
async function scrollEmptyPage(seconds: number, height: number): Promise<number[]> {
  const scroller = document.createElement('div');
  scroller.className = 'h-screen overflow-auto';
  scroller.innerHTML = `<div style="height: ${height}px"></div>`;
  document.body.replaceChildren(scroller);
  const times = await scrollThrough(seconds, scroller);
  document.body.replaceChildren(target);
  return times;
}

Object.assign(window, { openList, closeList, drawn, scrollThrough, scrollEmptyPage, viewport });
