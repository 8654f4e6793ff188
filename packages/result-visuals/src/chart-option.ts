import type { Cell, ChartSeries, ChartVisual } from '@halcyr/shared/python-visuals';
import type { EChartsCoreOption } from 'echarts/core';
import { textsOf } from './texts.ts';

/** As many as there may be colour groups. */
export const CHART_PALETTE = [
  '#2563eb',
  '#059669',
  '#d97706',
  '#7c3aed',
  '#db2777',
  '#0891b2',
  '#65a30d',
  '#dc2626',
  '#4f46e5',
  '#0f766e',
  '#c2410c',
  '#9333ea'
];

/** Light enough to leave the colours their part. */
const DECALS = [
  { symbol: 'none' },
  { dashArrayX: [1, 0], dashArrayY: [2, 5], rotation: Math.PI / 6 },
  {
    symbol: 'circle',
    symbolSize: 0.7,
    dashArrayX: [
      [8, 8],
      [0, 8, 8, 0]
    ],
    dashArrayY: [6, 0]
  },
  { dashArrayX: [1, 0], dashArrayY: [2, 5], rotation: -Math.PI / 4 },
  {
    dashArrayX: [
      [5, 5],
      [0, 5, 5, 0]
    ],
    dashArrayY: [5, 0]
  },
  { dashArrayX: [1, 0], dashArrayY: [2, 5], rotation: Math.PI / 2 }
].map((decal) => ({ color: 'rgba(255, 255, 255, 0.4)', ...decal }));

/** The caller's own type and colours for what frames a chart. */
export interface ChartLook {
  font?: string;
  /** Of the grid. */
  line?: string;
  /** Behind the figures under the pointer. */
  panel?: string;
  text?: string;
}

export interface ChartOptions {
  /** Of the figures in the tooltip. */
  locale?: string;
  theme?: string;
  emptyText?: string;
  noGroupText?: string;
  /** What a screen reader says of the chart; absent, the charting library finds English words. */
  description?: string;
  look?: ChartLook;
}

type Point = [x: Cell, y: number | null];

interface DrawnSeries {
  id: string;
  type: ChartSeries['type'];
  name: string;
  data: Point[];
  stack?: string;
  color: string;
}

/** Values of two kinds never share a group, nor do 0 and −0. */
export function colorGroupKey(value: Cell): string {
  if (value === null) return 'null';
  return `${typeof value}:${Object.is(value, -0) ? '-0' : JSON.stringify(value)}`;
}

/** Names each series so that no two are named alike. */
function uniqueNames(bases: string[]): string[] {
  const total = new Map<string, number>();
  for (const base of bases) total.set(base, (total.get(base) ?? 0) + 1);
  const counts = new Map<string, number>();
  const taken = new Set<string>();
  return bases.map((base) => {
    let count = (counts.get(base) ?? 0) + 1;
    let name = base;
    if (total.get(base)! > 1 || taken.has(base)) {
      while (taken.has(`${base} (${count})`)) count++;
      name = `${base} (${count})`;
    }
    counts.set(base, count);
    taken.add(name);
    return name;
  });
}

function drawnSeries(chart: ChartVisual, hasValueAxis: boolean, noGroupText: string): DrawnSeries[] {
  const { colorBy, data: rows, series } = chart;
  const groupOf = (row: ChartVisual['data'][number]) =>
    colorBy === undefined ? '' : colorGroupKey(row[colorBy]);
  const keys = rows.map(groupOf);
  const groups = new Map<string, Cell>(colorBy === undefined ? [['', null]] : []);
  rows.forEach((row, index) => {
    if (colorBy !== undefined && !groups.has(keys[index])) groups.set(keys[index], row[colorBy]);
  });

  const drawn = series.flatMap(({ key, type, label, stack }, place) =>
    [...groups].map(([group, value], groupPlace): DrawnSeries => {
      const ownRowsOnly = colorBy !== undefined && (type === 'line' || (type === 'scatter' && hasValueAxis));
      const data: Point[] = [];
      rows.forEach((row, index) => {
        const isOwn = keys[index] === group;
        if (ownRowsOnly && !isOwn) return;
        const y = isOwn ? ((row[key] as number | null | undefined) ?? null) : null;
        data.push([hasValueAxis ? row[chart.xAxis] : index, y]);
      });
      const base = label ?? key;
      return {
        id: `python-series-${place}-${groupPlace}`,
        type,
        name: colorBy === undefined ? base : `${base} · ${value === null ? noGroupText : String(value)}`,
        data,
        ...(stack && { stack: colorBy === undefined ? stack : JSON.stringify([stack, group]) }),
        color: CHART_PALETTE[(colorBy === undefined ? place : groupPlace) % CHART_PALETTE.length]
      };
    })
  );
  const names = uniqueNames(drawn.map(({ name }) => name));
  return drawn.map((one, index) => ({ ...one, name: names[index] }));
}

/** A few names are all written out, aslant where they are long; of many, as many as have room. */
function labelPlacing(labels: string[]): object {
  const longest = Math.max(0, ...labels.map(({ length }) => length));
  if (labels.length > 16) return { hideOverlap: true };
  if (longest * labels.length < 70) return { interval: 0 };
  return { interval: 0, rotate: 30, width: 84, overflow: 'truncate' };
}

/** The whole description of a chart, for the charting library to draw in place of the one before. */
export function buildChartOption(
  chart: ChartVisual,
  { locale = 'en-US', theme, emptyText, noGroupText, description, look = {} }: ChartOptions = {}
): EChartsCoreOption {
  const texts = textsOf(locale);
  const isDark = theme === 'dark';
  const color = isDark ? '#e5e7eb' : '#374151';
  const { xAxis, xAxisLabel, yAxisLabel, columns, series, data } = chart;
  const xIsNumber = columns.find(({ name }) => name === xAxis)?.type === 'number';
  const hasValueAxis = xIsNumber && series.every(({ type }) => type === 'scatter');
  const hasData = data.some((row) => series.some(({ key }) => (row[key] ?? null) !== null));
  const labels = data.map((row) => (row[xAxis] === null ? '' : String(row[xAxis])));
  const figures = new Intl.NumberFormat(locale, { maximumFractionDigits: 4 });
  const axis = (name: string | undefined, nameGap: number, isValue: boolean) => ({
    ...(name && { name, nameLocation: 'middle', nameGap }),
    axisLabel: { color, hideOverlap: true },
    nameTextStyle: { color },
    ...(look.line && {
      axisLine: { lineStyle: { color: look.line } },
      axisTick: { lineStyle: { color: look.line } },
      splitLine: { show: isValue, lineStyle: { color: look.line } }
    })
  });

  const drawn = drawnSeries(chart, hasValueAxis, noGroupText ?? texts.noGroup);
  // Each row belongs to one group, so the bars of the others leave their place empty.
  const sharesPlace = chart.colorBy !== undefined && series.filter(({ type }) => type === 'bar').length === 1;

  return {
    animation: false,
    aria: {
      enabled: true,
      decal: { show: drawn.length > 1, decals: DECALS },
      ...(description && { label: { description } })
    },
    color: CHART_PALETTE,
    backgroundColor: 'transparent',
    textStyle: { color, ...(look.font && { fontFamily: look.font }) },
    tooltip: {
      trigger: 'axis',
      renderMode: 'richText',
      axisPointer: { type: 'shadow' },
      ...(look.panel && {
        backgroundColor: look.panel,
        borderColor: look.line,
        padding: [8, 10],
        textStyle: { color: look.text, fontSize: 12 }
      }),
      valueFormatter: (value: unknown) =>
        typeof value === 'number' && Number.isFinite(value) ? figures.format(value) : '—'
    },
    legend: { type: 'scroll', top: 8, textStyle: { color } },
    grid: { left: 52, right: 20, top: 48, bottom: 56 },
    xAxis: {
      type: hasValueAxis ? 'value' : 'category',
      ...axis(xAxisLabel, 30, hasValueAxis),
      ...(!hasValueAxis && { data: labels, axisLabel: { color, ...labelPlacing(labels) } })
    },
    // A bar's length says nothing unless it begins at zero.
    yAxis: {
      type: 'value',
      scale: !series.some(({ type }) => type === 'bar'),
      ...axis(yAxisLabel, 42, true)
    },
    series: drawn.map((one) => ({
      ...one,
      ...(one.type === 'line' && { connectNulls: false, showSymbol: false }),
      ...(one.type === 'bar' && { barMaxWidth: 48, ...(sharesPlace && { barGap: '-100%' }) })
    })),
    ...(!hasData && {
      graphic: {
        type: 'text',
        left: 'center',
        top: 'middle',
        style: { text: emptyText ?? texts.noData, fill: isDark ? '#d1d5db' : '#4b5563' }
      }
    })
  };
}
