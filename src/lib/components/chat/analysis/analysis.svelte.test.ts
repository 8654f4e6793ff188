import { afterEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { buildChartOption } from '@halcyr/result-visuals/chart-option';
import { ChartVisualSchema } from '@halcyr/shared/python-visuals';
import { desktopBridge } from '$lib/desktopBridge';
import { loadChartCore } from './chartCore';
import { chartLook, pageTheme } from './chartLook';
import { dressTooltip } from './chartTooltip';
import Fixture from './analysis-fixture.svelte';

afterEach(() => void vi.restoreAllMocks());

const chart = {
  kind: 'chart',
  title: 'Sales',
  xAxis: 'month',
  series: [
    { key: 'web', type: 'bar' },
    { key: 'shop', type: 'line' }
  ],
  columns: [
    { name: 'month', type: 'string' },
    { name: 'web', type: 'number' },
    { name: 'shop', type: 'number' }
  ],
  data: [{ month: 'May', web: -20.5, shop: null }]
};
const kpi = (title: string) => ({ kind: 'kpi', title, value: 6, format: 'number', decimals: 0 });
const box = (id: string, ...figs: number[]) => ({ id, span: 2, figs });
const tab = (id: string, ...boxes: object[]) => ({
  id,
  label: `Tab ${id}`,
  grids: [{ id: `${id}-g`, boxes }]
});

it('draws a chart when it comes into view, and tells its figures without it', async () => {
  const screen = await render(Fixture, { result: { visuals: [chart] } });
  const picture = screen.getByRole('img', { name: 'Sales. Shows web, shop by month, 1 entries.' });
  const drawn = () => picture.element().querySelector('canvas');
  await vi.waitFor(() => expect(drawn()).toBeTruthy());
  const canvas = drawn();
  // The answer goes on below it.
  await screen.rerender({ pane: {} });
  expect(drawn()).toBe(canvas);
  await screen.getByText('View data').click();
  await expect.element(screen.getByRole('cell', { name: '-20.5' })).toBeVisible();
  await expect.element(screen.getByRole('cell', { name: '—' })).toBeVisible();

  // What was opened is open when one comes back.
  await screen.rerender({ isShown: false });
  await screen.rerender({ isShown: true });
  await expect.element(screen.getByRole('cell', { name: '-20.5' })).toBeVisible();
});

it('draws texts that every object has a property for like any others, and leaves those properties alone', async () => {
  const names = Object.getOwnPropertyNames(Object.prototype);
  const properties = () =>
    [Object.prototype, ...names.map((name) => Reflect.get({}, name))].map(Object.getOwnPropertyNames);
  const before = properties();
  const init = await loadChartCore();
  const host = document.body.appendChild(document.createElement('div'));
  host.style.cssText = 'width: 560px; height: 224px';
  const drawn = init(host);
  for (const type of ['bar', 'line']) {
    for (const name of names) {
      const [one, other] = chart.series.map(({ key }) => ({ key, type, stack: name }));
      const series = [{ ...one, label: name }, other];
      const data = [name, `after ${name}`].map((month) => ({ month, web: 1, shop: 2 }));
      const labels = { xAxisLabel: name, yAxisLabel: name };
      const option = buildChartOption(ChartVisualSchema.parse({ ...chart, ...labels, series, data }));
      drawn.setOption(option, { notMerge: true });
      drawn.dispatchAction({ type: 'showTip', seriesIndex: 0, dataIndex: 0 });
      for (const { name } of option.series as { name: string }[])
        drawn.dispatchAction({ type: 'legendToggleSelect', name });
      const [legend] = drawn.getOption().legend as { selected: object }[];
      expect(Object.values(legend.selected)).toEqual([false, false]);
    }
  }
  drawn.dispose();
  expect(properties()).toEqual(before);
});

it('is framed in the colours of the theme that the page has taken', async () => {
  const panels: (string | undefined)[] = [];
  const end = $effect.root(() => {
    $effect(() => void panels.push(chartLook(pageTheme()).panel));
  });
  await vi.waitFor(() => expect(panels).toHaveLength(1));
  document.documentElement.classList.add('dark');
  await vi.waitFor(() => expect(new Set(panels).size).toBe(2));
  document.documentElement.classList.remove('dark');
  end();
});

it('writes what is under the pointer small enough to stand in the chart', () => {
  const host = document.body.appendChild(document.createElement('div'));
  host.style.height = '224px';
  const canvas = { add: vi.fn() };
  dressTooltip({ getZr: () => canvas } as never, host);
  const style = { text: 'line\n'.repeat(10), rich: {}, lineHeight: 0 };
  const { add } = canvas;
  add({ style });
  expect(style.lineHeight * 11).toBeLessThan(224);
});

it('shows returned values beside a long error', async () => {
  const result = {
    result: { list: Array(2000).fill('value') },
    exitCode: 1,
    stderr: 'line\n'.repeat(20_000)
  };
  const screen = await render(Fixture, { result });
  await screen.getByRole('button').first().click();
  const values = screen.getByText('"value"').element();
  expect(values.getBoundingClientRect().height).toBeGreaterThan(100);
});

it('leads through the tabs of a dashboard by the keyboard, and finds the last one again', async () => {
  const sections = [1, 2, 3].map((fig) => ({ fig, kind: 'kpi', item: kpi(`Figure ${fig}`) }));
  const nested = { id: 'n', span: 4, tabs: [tab('x', box('xb', 2)), tab('y', box('yb', 3))] };
  const dashboard = {
    kind: 'dashboard',
    title: 'Year',
    tabs: [tab('a', box('b', 1)), tab('c', nested)],
    sections
  };
  const screen = await render(Fixture, { result: { dashboard } });
  await screen.getByRole('tab', { name: 'Tab a' }).click();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(screen.getByRole('tab', { name: 'Tab c' })).toHaveFocus();
  await screen.getByRole('tab', { name: 'Tab y' }).click();
  await expect.element(screen.getByRole('group', { name: 'Figure 3' })).toBeVisible();
  await screen.rerender({ isShown: false });
  await screen.rerender({ isShown: true });
  await expect.element(screen.getByRole('group', { name: 'Figure 3' })).toBeVisible();
  await expect.element(screen.getByRole('group', { name: 'Figure 1' })).not.toBeInTheDocument();
});

it('breaks words that are longer than their place', async () => {
  const word = 'Jahresumsatz'.repeat(16);
  const figure = { ...kpi(word), comparison: { value: 1, format: 'number', decimals: 0, label: word } };
  const sections = [
    { fig: 1, kind: 'kpi', item: figure },
    { fig: 2, kind: 'table', title: word, filename: 'a.parquet', tableError: 'table_unavailable' }
  ];
  const dashboard = { kind: 'dashboard', title: word, tabs: [tab('a', box('b', 1), box('c', 2))], sections };
  const { container } = await render(Fixture, { result: { visuals: [figure], dashboard } });
  const wide = [...container.querySelectorAll('p, h4, header')].filter((text) => text.scrollWidth > 700);
  expect(container.querySelectorAll('.dashboard-result')).toHaveLength(1);
  expect(wide).toEqual([]);
});

it('saves a report once at a time, and keeps silent when the user thinks better of it', async () => {
  const download = vi.spyOn(desktopBridge.artifacts, 'download');
  const reports = [{ kind: 'report', title: 'Year', artifactId: 'a1', pages: 2, sizeBytes: 1000 }];
  await render(Fixture, { result: { reports } });
  const button = page.getByRole('button', { name: 'Download PDF' });
  const answers = [
    [{ ok: false, cancelled: true }, ''],
    [{ ok: false, error: 'gone' }, 'Could not download this report.'],
    [{ ok: true, filePath: '/a' }, 'Report saved.']
  ] as const;
  for (const [answer, text] of answers) {
    download.mockResolvedValueOnce(answer as never);
    await button.click();
    await expect.element(button).toBeEnabled();
    expect(
      page
        .getByRole('status')
        .elements()
        .map((element) => element.textContent?.trim())
        .join('')
    ).toContain(text);
  }
  expect(download).toHaveBeenCalledWith({ artifactId: 'a1', shared: false });
});
