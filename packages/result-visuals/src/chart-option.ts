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

/** Lines and points have no surface for a pattern: strokes and shapes tell them apart besides the colour. */
const STROKES = ['solid', [7, 4], [2, 3], [10, 3, 2, 3], [4, 2], [12, 4]];
const SHAPES = ['circle', 'triangle', 'rect', 'diamond', 'emptyCircle', 'emptyTriangle', 'emptyRect'];

/** The caller's own type and colours for what frames a chart. */
export interface ChartLook {
  font?: string;
  /** Of the grid. */
  line?: string;
  /** Behind the figures under the pointer. */
  panel?: string;
  text?: string;
  /** How wide a name around the chart is drawn, in pixels; absent, it is guessed. */
  measure?(text: string): number;
}

export interface ChartOptions {
  /** Of the figures in the tooltip. */
  locale?: string;
  theme?: string;
  emptyText?: string;
  noGroupText?: string;
  /** What a screen reader says of the chart; absent, the charting library finds English words. */
  description?: string;
  /** Of the chart, in pixels: names below it stand side by side where they have room. */
  width?: number;
  look?: ChartLook;
}

type ColumnType = ChartVisual['columns'][number]['type'];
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
        ...(stack && { stack: JSON.stringify([stack, group]) }),
        color: CHART_PALETTE[(colorBy === undefined ? place : groupPlace) % CHART_PALETTE.length]
      };
    })
  );
  const names = uniqueNames(drawn.map(({ name }) => harmless(name)));
  return drawn.map((one, index) => ({ ...one, name: names[index] }));
}

/**
 * The charting library keeps the widths of texts, and more by the names of series, in plain objects, where a text such
 * as "constructor" finds what every object has. A sign that nobody sees tells them apart.
 */
const harmless = (text: string): string =>
  text.replace(INHERITED, (name) => `${name[0]}\u2060${name.slice(1)}`);
const INHERITED = new RegExp(Object.getOwnPropertyNames(Object.prototype).join('|'), 'g');

const count = (list: boolean[]): number => list.filter(Boolean).length;

/** Of a long row of days or numbers, the places to name: where a year, a month or a day begins, or a round number. */
function roundPlaces(labels: string[], type: 'date' | 'number'): boolean[] | undefined {
  if (type === 'date') {
    const most = 6;
    const begins = [4, 7, 10, 13].map((length) =>
      labels.map((label, index) => label.slice(0, length) !== labels[index - 1]?.slice(0, length))
    );
    const places = begins.find((level) => count(level) >= 4);
    if (!places) return undefined;
    const sizes = places === begins[0] ? [1, 2, 5, 10, 20, 50, 100] : [1, 2, 3, 6, 12, 24];
    const step = sizes.find((size) => count(places) / size <= most);
    let seen = 0;
    return step ? places.map((isBegin) => isBegin && seen++ % step === 0) : undefined;
  }
  const most = 10;
  const numbers = labels.map(Number);
  if (numbers.some((number, index) => index > 0 && !(number > numbers[index - 1]))) return undefined;
  const range = numbers[numbers.length - 1] - numbers[0];
  const unit = 10 ** Math.floor(Math.log10(range / most));
  const step = [1, 2, 5, 10].map((size) => size * unit).find((size) => range / size <= most)!;
  const places = numbers.map((number) => Math.abs(number / step - Math.round(number / step)) < 1e-9);
  return count(places) >= 3 ? places : undefined;
}

const MARGINS = { left: 52, right: 20, top: 48, bottom: 56 };
const LETTER = 6.8;
const guessWidth = (text: string): number => text.length * LETTER;

/** Ends with a letter, and never with half of a character that takes two places. */
function cut(text: string, length: number): string {
  const beginning = text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
  return `${beginning.trimEnd()}…`;
}
const shorten = (text: string, most: number): string => (text.length > most ? cut(text, most - 1) : text);

/** In one line, and read from its own side, Arabic from the right, while the plot isn't mirrored. */
const isolate = (text: string): string => `\u2068${text.replace(/\s+/g, ' ')}\u2069`;

type WidthOf = (text: string) => number;

// The charting library would take every letter that isn't Latin for as wide as a Chinese one: it tears Arabic words
// apart where it breaks lines, and leaves half of a name where it cuts.

/** As much of a text as has room. */
function cutTo(room: number, text: string, widthOf: WidthOf): string {
  const width = widthOf(text);
  if (width <= room) return isolate(text);
  let length = Math.ceil((text.length * room) / width);
  while (length > 0 && widthOf(cut(text, length)) > room) length--;
  return isolate(cut(text, length));
}

/** A text in lines of a column; a word that is wider goes on in the next one. */
function linesOf(room: number, text: string, widthOf: WidthOf): string[] {
  const isFitting = (line: string) => widthOf(line.trimEnd()) <= room;
  const words = text.replace(/\s+/g, ' ').split(/(?<= )/);
  const lines = [''];
  for (const piece of words.flatMap((word) => (isFitting(word) ? word : [...word]))) {
    const line = lines.pop()!;
    if (line === '' || isFitting(line + piece)) lines.push(line + piece);
    else lines.push(line.trimEnd(), piece);
  }
  return lines;
}

/** A few names are all written out, aslant where they don't fit side by side; of many, as many as have room. */
function labelPlacing(labels: string[], columnType: ColumnType, width: number, widthOf: WidthOf): object {
  // Months come as texts.
  const type = labels.every((label) => /^\d{4}-\d\d/.test(label)) ? 'date' : columnType;
  const plot = width - MARGINS.left - MARGINS.right;
  const room = plot / labels.length - 6;
  const upTo = (most: number) => ({ formatter: (label: string) => cutTo(most, label, widthOf) });
  if (labels.length <= 16) {
    const isWhole = labels.every((label) => label.split(/\s+/).every((word) => widthOf(word) <= room));
    const lines = isWhole
      ? Math.max(1, ...labels.map((label) => linesOf(room, label, widthOf).length))
      : Infinity;
    if (lines === 1) return { interval: 0, formatter: isolate };
    if (lines <= 3 || room > 80) {
      const most = lines <= 3 ? Infinity : Math.floor((2.5 * room) / LETTER);
      const formatter = (label: string) =>
        linesOf(room, shorten(label, most), widthOf).map(isolate).join('\n');
      return { interval: 0, lineHeight: 14, formatter };
    }
    // Where they stand closer they lean more, and still closer together they would run into each other.
    const slant = room > 20 ? { rotate: 30, ...upTo(94) } : { rotate: 45, ...upTo(66) };
    if (type !== 'date' && room > 12) return { interval: 0, ...slant };
  }
  // Not even two would have room side by side.
  if (plot < 2 * 84) {
    const interval = Math.ceil((18 * labels.length) / plot) - 1;
    return { interval, rotate: 45, ...upTo(66) };
  }
  const places = type === 'date' || type === 'number' ? roundPlaces(labels, type) : undefined;
  return {
    hideOverlap: true,
    // The plot's edge would cut the last one.
    alignMaxLabel: 'right',
    ...upTo(84),
    ...(places && { interval: (index: number) => places[index] })
  };
}

interface PointedAt {
  seriesIndex: number;
  seriesName: string;
  marker: string;
  value: Point;
}

const LONGEST_NAME = 40;

/** One line of its own, whose signs the charting library takes for no style. */
const plainLine = (text: string): string => isolate(shorten(text.replaceAll('}', '❵'), LONGEST_NAME));

/** The whole description of a chart, for the charting library to draw in place of the one before. */
export function buildChartOption(
  chart: ChartVisual,
  { locale = 'en-US', theme, emptyText, noGroupText, description, width = 560, look = {} }: ChartOptions = {}
): EChartsCoreOption {
  const texts = textsOf(locale);
  const widthOf = look.measure ?? guessWidth;
  const isDark = theme === 'dark';
  const color = isDark ? '#e5e7eb' : '#374151';
  const { xAxis, xAxisLabel, yAxisLabel, colorBy, columns, series, data } = chart;
  const xType = columns.find(({ name }) => name === xAxis)!.type;
  const hasValueAxis = xType === 'number' && series.every(({ type }) => type === 'scatter');
  const values = data.flatMap((row) => series.map(({ key }) => row[key] as number | null | undefined));
  const hasData = values.some((value) => (value ?? null) !== null);
  const labels = data.map((row) => (row[xAxis] === null ? '' : harmless(String(row[xAxis]))));
  // Small ones with their first digits: a bar that one sees isn't 0.
  const figures = new Intl.NumberFormat(locale, {
    maximumFractionDigits: 4,
    maximumSignificantDigits: 4,
    roundingPriority: 'morePrecision'
  });
  const axisFigures = (numbers: (Cell | undefined)[]) => {
    // Marks stand at round figures: written whole, no two of them read alike, however close together they are.
    const format = new Intl.NumberFormat(locale, {
      ...(numbers.some((value) => Math.abs(Number(value)) >= 1e6) && { notation: 'compact' }),
      maximumSignificantDigits: 15
    });
    return (value: number) => isolate(format.format(value));
  };
  const axis = (
    name: string | undefined,
    [nameGap, maxWidth]: [number, number],
    numbers?: (Cell | undefined)[]
  ) => ({
    ...(name && { name: harmless(name), nameLocation: 'middle', nameGap, nameTruncate: { maxWidth } }),
    axisLabel: { color, hideOverlap: true, ...(numbers && { formatter: axisFigures(numbers) }) },
    nameTextStyle: { color },
    ...(look.line && {
      axisLine: { lineStyle: { color: look.line } },
      axisTick: { lineStyle: { color: look.line } },
      splitLine: { show: numbers !== undefined, lineStyle: { color: look.line } }
    })
  });

  const drawn = drawnSeries(chart, hasValueAxis, noGroupText ?? texts.noGroup);
  // Each row belongs to one group, so the bars of the others leave their place empty.
  const sharesPlace = colorBy !== undefined && series.filter(({ type }) => type === 'bar').length === 1;

  /** The figures under the pointer, in styles that the caller gives; of a row in one group, those of that group. */
  const tellPoints = (points: PointedAt[]): string => {
    const own = points.filter(({ value }) => colorBy === undefined || value[1] !== null);
    const [place] = points[0].value;
    const head = hasValueAxis ? figures.format(place as number) : labels[place as number];
    const lines = own.map(
      ({ marker, seriesName, value }) =>
        `${marker}{name|${plainLine(seriesName)}}{value|${value[1] === null ? '—' : figures.format(value[1])}}`
    );
    return [`{head|${plainLine(head)}}`, ...lines].join('\n');
  };

  return {
    animation: false,
    aria: {
      enabled: true,
      // On bars as thin as hairs nobody sees a pattern, and drawing thousands takes long.
      decal: { show: drawn.length > 1 && data.length * drawn.length <= 600, decals: DECALS },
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
      formatter: tellPoints
    },
    legend: {
      type: 'scroll',
      top: 8,
      itemWidth: 18,
      itemHeight: 10,
      itemGap: 14,
      pageIconSize: 10,
      pageIconColor: color,
      pageIconInactiveColor: `${color}55`,
      pageTextStyle: { color },
      inactiveColor: `${color}66`,
      lineStyle: { inactiveColor: `${color}66` },
      textStyle: { color },
      formatter: (name: string) => cutTo(180, name, widthOf),
      // Lines show no points, so their entries show none either.
      data: drawn.map(({ name, type }) => ({ name, ...(type === 'line' && { itemStyle: { opacity: 0 } }) }))
    },
    grid: MARGINS,
    xAxis: {
      type: hasValueAxis ? 'value' : 'category',
      // Years would all stand at the far end.
      scale: true,
      ...axis(
        xAxisLabel,
        [30, width - MARGINS.left],
        hasValueAxis ? data.map((row) => row[xAxis]) : undefined
      ),
      ...(!hasValueAxis && {
        data: labels,
        axisLabel: { color, ...labelPlacing(labels, xType, width, widthOf) }
      })
    },
    // A bar's length says nothing unless it begins at zero.
    yAxis: {
      type: 'value',
      scale: !series.some(({ type }) => type === 'bar'),
      ...axis(yAxisLabel, [42, 190], values)
    },
    series: drawn.map((one, index) => ({
      ...one,
      ...(one.type === 'line' && lineOf(one.data, index)),
      ...(one.type === 'scatter' && {
        symbol: SHAPES[index % SHAPES.length],
        symbolSize: data.length > 300 ? 5 : 8
      }),
      // Hundreds of bars are drawn at once, which takes a fifth of the time; they would be thinner than a pixel then.
      ...(one.type === 'bar' && {
        barMaxWidth: 48,
        large: true,
        barMinWidth: 1,
        ...(sharesPlace && { barGap: '-100%' })
      })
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

/** Without marks on its points, but for one that stands alone: no line would show it. */
function lineOf(data: Point[], index: number): object {
  const isGap = (place: number) => (data[place]?.[1] ?? null) === null;
  const isAlone = (_: Point, place: number) => !isGap(place) && isGap(place - 1) && isGap(place + 1);
  return {
    connectNulls: false,
    lineStyle: { type: STROKES[index % STROKES.length], width: 2 },
    ...(data.some(isAlone)
      ? {
          symbolSize: 0,
          showAllSymbol: true,
          data: data.map((value, place) =>
            isAlone(value, place) ? { value, symbol: 'circle', symbolSize: 6 } : value
          )
        }
      : { showSymbol: false })
  };
}
