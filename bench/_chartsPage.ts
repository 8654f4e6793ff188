import * as echarts from 'echarts';
import { flushSync, mount, unmount } from 'svelte';
import ToolResultBlock from '$lib/components/chat/tool-result/ToolResultBlock.svelte';
import { analyses } from '../src/routes/(dev)/results/analyses';
import '../src/app.css';
import { nextFrame, painted } from './_frames.ts';

type Kind = 'line' | 'bar';

const NAMES = ['a', 'b', 'c', 'd', 'e'];
const rows = Array.from({ length: 1000 }, (_, row) => ({
  day: `Day ${row}`,
  ...Object.fromEntries(
    NAMES.map((name, column) => [name, Math.round(900 + 500 * Math.sin(row / 90 + column))])
  )
}));

const chartText = (type: Kind) =>
  JSON.stringify({
    ok: true,
    visuals: [
      {
        kind: 'chart',
        title: 'Orders',
        xAxis: 'day',
        series: NAMES.map((key) => ({ key, type })),
        columns: ['day', ...NAMES].map((name) => ({ name, type: name === 'day' ? 'string' : 'number' })),
        data: rows
      }
    ]
  });

/** Charts are made just before a frame is painted: the next task comes after it. */
async function untilDrawn(count: number): Promise<void> {
  await new Promise<void>((resolve) => {
    const changes = new MutationObserver(() => {
      if (document.querySelectorAll('canvas').length < count) return;
      changes.disconnect();
      resolve();
    });
    changes.observe(document.body, { childList: true, subtree: true });
  });
  await new Promise((resolve) => setTimeout(resolve));
}

/** Milliseconds until the charting library alone shows the rows. */
async function drawBare(type: Kind): Promise<number> {
  const host = document.body.appendChild(document.createElement('div'));
  host.style.cssText = 'width: 600px; height: 224px';
  await painted();
  const start = performance.now();
  const chart = echarts.init(host);
  chart.setOption({
    animation: false,
    xAxis: { type: 'category', data: rows.map(({ day }) => day) },
    yAxis: {},
    series: NAMES.map((name) => ({ type, data: rows.map((row) => (row as Record<string, unknown>)[name]) }))
  });
  await painted();
  const time = performance.now() - start;
  chart.dispose();
  host.remove();
  return time;
}

/** Milliseconds from a result's text until its charts are on the screen. */
async function open(text: string, charts: number): Promise<{ time: number; close: () => Promise<void> }> {
  const target = document.body.appendChild(document.createElement('div'));
  target.style.width = '664px';
  await painted();
  const start = performance.now();
  const card = mount(ToolResultBlock, { target, props: { text, toolName: 'run_code' } });
  flushSync();
  await untilDrawn(charts);
  const time = performance.now() - start;
  return {
    time,
    close: async () => {
      await unmount(card);
      target.remove();
    }
  };
}

async function drawOurs(type: Kind): Promise<number> {
  const { time, close } = await open(chartText(type), 1);
  await close();
  return time;
}

async function openDashboard(): Promise<number> {
  const { time, close } = await open(analyses.dashboard.text, 2);
  await close();
  return time;
}

/** The times between the frames while a page with a dashboard scrolls up and down. */
async function scrollDashboard(): Promise<number[]> {
  const { close } = await open(analyses.dashboard.text, 2);
  document.body.style.paddingBottom = '1000px';
  const frames: number[] = [];
  let last = await nextFrame();
  for (let step = 0; step < 120; step++) {
    window.scrollTo(0, 800 * Math.abs(Math.sin(step / 20)));
    const now = await nextFrame();
    frames.push(now - last);
    last = now;
  }
  await close();
  return frames;
}

Object.assign(window, { drawBare, drawOurs, openDashboard, scrollDashboard });
