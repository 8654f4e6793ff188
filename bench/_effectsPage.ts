import { mount, unmount } from 'svelte';
import '../src/app.css';
import Answer from './_effectsPage.svelte';
import { nextFrame } from './_frames.ts';

const SECTION = `## What changed in the orders

Revenue came to **1.24 M**, which is 8 % less than in April. The table \`orders\` shows that the drop comes from *returns*, not from fewer orders; see the [notes](https://example.com) for how they are counted, with $r / n$ as the share. Two thirds of them were sent back within a week, mostly for a wrong size, and the rest after the invoice had been paid.

1. Returns rose from 3.1 % to 7.9 %.
2. Two large customers paused, which nobody had expected before the summer.

| Month | Orders | Revenue |
|:------|-------:|--------:|
| March | 10,412 | 1,301,220 |
| April | 10,398 | 1,347,905 |

`;

type Writer = (text: string) => void;

/** The least that can be done: each letter an element that the browser fades in by itself. */
function bareElements(target: HTMLElement): Writer {
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = '.bare { animation: bare 180ms } @keyframes bare { from { opacity: 0 } }';
  let paragraph = target.appendChild(document.createElement('p'));
  return (text) => {
    for (const letter of text) {
      if (letter === '\n') paragraph = target.appendChild(document.createElement('p'));
      const element = paragraph.appendChild(document.createElement('span'));
      element.className = 'bare';
      element.textContent = letter;
    }
  };
}

interface Streaming {
  letters: 'fading' | 'still' | 'bare';
  length: number;
  charactersPerSecond: number;
}

/** Streams an answer, which stays on the page, and gives the time between frames in ms. */
async function stream({ letters, length, charactersPerSecond }: Streaming): Promise<number[]> {
  const target = document.createElement('main');
  target.className = 'prose';
  target.style.cssText = 'height: 100vh; overflow-y: auto';
  document.body.replaceChildren(target);
  const answer =
    letters === 'bare' ? undefined : mount(Answer, { target, props: { enabled: letters === 'fading' } });
  const write = answer ? answer.write : bareElements(target);
  Object.assign(window, { leave: () => answer && unmount(answer) });

  const text = SECTION.repeat(Math.ceil(length / SECTION.length)).slice(0, length);
  const times: number[] = [];
  const start = await nextFrame();
  let last = start;
  let written = 0;
  while (written < length) {
    const now = await nextFrame();
    times.push(now - last);
    last = now;
    const due = Math.min(length, Math.round(((now - start) / 1000) * charactersPerSecond));
    write(text.slice(written, due));
    written = due;
    target.scrollTop = target.scrollHeight;
  }
  return times;
}

Object.assign(window, { stream });
