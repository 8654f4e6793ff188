import type { ECharts } from 'echarts/core';

interface DrawnText {
  style?: { text?: string; rich?: Record<string, object>; fill?: unknown; lineHeight?: number };
}

const MARGIN = 28;
const LINE = { highest: 20, lowest: 13 };

/**
 * Gives the figures under the pointer the application's type, and lines close enough that all fit into the chart:
 * the charting library has a type of its own for them, and cuts off what stands out.
 */
export function dressTooltip(chart: ECharts, host: HTMLElement): void {
  const canvas = chart.getZr();
  const add = canvas.add.bind(canvas);
  canvas.add = (element) => {
    const { style = {} } = element as DrawnText;
    const { text, rich, fill } = style;
    if (text && rich) {
      const room = (host.clientHeight - MARGIN) / text.split('\n').length;
      const lineHeight = Math.max(LINE.lowest, Math.min(LINE.highest, room));
      const type = { fontFamily: getComputedStyle(host).fontFamily, fontSize: 12, fill, lineHeight };
      style.lineHeight = lineHeight;
      // The weight of the chart's title, which is there already: a canvas waits for no font.
      Object.assign(rich, {
        head: { ...type, fontWeight: 500 },
        name: type,
        value: { ...type, fontWeight: 500, align: 'right', padding: [0, 0, 0, 20] }
      });
    }
    add(element);
  };
}
