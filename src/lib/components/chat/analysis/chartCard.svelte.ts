import type { ECharts, EChartsCoreOption } from 'echarts/core';
import { untrack } from 'svelte';
import type { ConversationPaneActivity } from '$lib/chat/paneActivity';
import { isRecord } from '$lib/utils/json';
import { loadChartCore } from './chartCore';
import { dressTooltip } from './chartTooltip';

/** What the user chose on a chart. */
export interface ChartChoices {
  viewData: boolean;
  /** By the series' names: whether the legend shows them. */
  legends?: Record<string, boolean>;
  table?: { data?: { row: 0; offset: number; left: number; rowCount: number } };
}

interface ChartCardOptions {
  option(): EChartsCoreOption;
  /** Kept beyond the card's life; absent where nothing is. */
  slot: ChartChoices | undefined;
  activity: Pick<ConversationPaneActivity, 'hold'>;
  load?: typeof loadChartCore;
}

const VIEWPORT = '[data-testid="conversation-viewport-viewport"]';
const NEARBY = '100px 0px';
const WIDTH_STEP = 40;

/** Draws a chart once its place is near the reader and has a size, and keeps it until the card goes away. */
export function createChartCard({ option, slot, activity, load = loadChartCore }: ChartCardOptions) {
  let hasFailed = $state(false);
  let width = $state<number>();
  let chart = $state.raw<ECharts>();

  function legendOf({ series, legend }: EChartsCoreOption): object | undefined {
    const stored = untrack(() => slot?.legends);
    if (!stored) return legend as object | undefined;
    const names = (series as { name?: unknown }[]).map(({ name }) => name);
    const selected = Object.fromEntries(Object.entries(stored).filter(([name]) => names.includes(name)));
    if (Object.keys(selected).length < Object.keys(stored).length) slot!.legends = selected;
    return { ...(legend as object), selected };
  }

  /** Follows the card's place on the page. */
  function draw(host: HTMLElement): () => void {
    // Whatever the pane looks up for it: the chart isn't made anew when that changes, as it does with each new word.
    const release = untrack(() => activity.hold());
    let isAlive = true;
    let isNear = false;
    let isCreating = false;
    let frame = 0;
    let size = { width: 0, height: 0 };
    let sharpness = 0;

    const mayCreate = () =>
      isAlive && !hasFailed && !chart && isNear && size.width > 0 && size.height > 0 && host.isConnected;

    function fail(): void {
      if (!isAlive) return;
      hasFailed = true;
      chart?.dispose();
      chart = undefined;
      release();
    }

    function attempt(): void {
      if (!mayCreate() || isCreating) return;
      isCreating = true;
      frame = requestAnimationFrame(() => void create().finally(() => (isCreating = false)));
    }

    async function create(): Promise<void> {
      try {
        const init = await load();
        if (!mayCreate()) return;
        sharpness = devicePixelRatio;
        chart = init(host, null, { devicePixelRatio });
        dressTooltip(chart, host);
        release();
        chart.on('legendselectchanged', (event) => {
          const { selected } = event as { selected?: unknown };
          if (!isAlive || !slot || !isRecord(selected)) return;
          const flags = Object.entries(selected).filter(([, isShown]) => typeof isShown === 'boolean');
          slot.legends = Object.fromEntries(flags) as Record<string, boolean>;
        });
      } catch {
        fail();
      }
    }

    function apply(drawn: ECharts): void {
      try {
        const current = option();
        drawn.setOption({ ...current, legend: legendOf(current) }, { notMerge: true });
      } catch {
        fail();
      }
    }

    const places = new IntersectionObserver(
      (entries) => {
        isNear = chart !== undefined || entries.some(({ isIntersecting }) => isIntersecting);
        attempt();
      },
      { root: host.closest(VIEWPORT), rootMargin: NEARBY }
    );
    const sizes = new ResizeObserver((entries) => {
      size = entries.at(-1)!.contentRect;
      // In steps, since each makes the whole chart anew.
      if (size.width > 0) width = Math.floor(size.width / WIDTH_STEP) * WIDTH_STEP;
      // A window that was zoomed needs finer pixels, which a chart only gets from its beginning.
      if (chart && sharpness !== devicePixelRatio) {
        chart.dispose();
        chart = undefined;
      }
      if (!chart) return attempt();
      try {
        chart.resize();
      } catch {
        fail();
      }
    });
    places.observe(host);
    sizes.observe(host);
    // What to draw is worked out once there is something to draw it on.
    $effect(() => {
      if (chart) apply(chart);
    });

    return () => {
      isAlive = false;
      places.disconnect();
      sizes.disconnect();
      cancelAnimationFrame(frame);
      chart?.dispose();
      chart = undefined;
      release();
    };
  }

  return {
    get hasFailed() {
      return hasFailed;
    },
    /** What the chart has at least; unknown until it is laid out. */
    get width() {
      return width;
    },
    /** For the element that the chart is drawn in. */
    draw
  };
}
