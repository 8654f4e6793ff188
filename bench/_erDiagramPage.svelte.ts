import { mount } from 'svelte';
import ErDiagramFlow from '$lib/environments/diagram/ErDiagramFlow.svelte';
import '../src/app.css';
import { nextFrame } from './_frames.ts';
import { largeSchema } from './_largeSchema.ts';

let diagram = $state.raw(largeSchema(1, 0));

/** Collects the time between frames, in ms, until the returned function is called. */
function watchFrames(): () => number[] {
  const times: number[] = [];
  let isOn = true;
  let last = performance.now();
  const note = () => {
    const now = performance.now();
    times.push(now - last);
    last = now;
    if (isOn) requestAnimationFrame(note);
  };
  requestAnimationFrame(note);
  return () => {
    isOn = false;
    return times;
  };
}

let stopWatching: () => number[];

const drawn = (element: 'node' | 'edge') => document.querySelectorAll(`.svelte-flow__${element}`).length;

/** Opens a diagram; gives the time until all of it stands, and the time between the frames meanwhile. */
async function open(tables: number, relations: number) {
  diagram = largeSchema(tables, relations);
  const target = document.createElement('div');
  target.style.cssText = 'position: fixed; inset: 0';
  document.body.append(target);
  const frames = watchFrames();
  const start = performance.now();
  const props = {
    get diagram() {
      return diagram;
    },
    onmove: async () => {},
    onconnect: () => {},
    ondisconnect: () => {}
  };
  mount(ErDiagramFlow, { target, props });
  while (drawn('node') < tables || drawn('edge') < relations) await nextFrame();
  const shown = performance.now() - start;
  await nextFrame();
  return { shown, frames: frames() };
}

/** The time until a colleague's move and new relation are on this canvas too. */
async function receive(): Promise<number> {
  const [moved, ...others] = diagram.nodes;
  const edge = { ...diagram.edges[0], id: 'new', source: 'user' as const };
  const start = performance.now();
  diagram = {
    nodes: [{ ...moved, position: { x: -5000, y: -5000 } }, ...others],
    edges: [...diagram.edges, edge]
  };
  const hasArrived = () =>
    document.querySelector('[data-id="new"]') &&
    document
      .querySelector<HTMLElement>('.svelte-flow__node')!
      .style.transform.replaceAll(' ', '')
      .includes('-5000px,-5000px');
  while (!hasArrived()) await nextFrame();
  return performance.now() - start;
}

Object.assign(globalThis, {
  open,
  receive,
  startWatching: () => void (stopWatching = watchFrames()),
  endWatching: () => stopWatching()
});
