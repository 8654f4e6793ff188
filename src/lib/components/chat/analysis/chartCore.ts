/** The charting library is large, so it comes with the first chart that is about to be drawn. */
type CreateChart = typeof import('echarts/core').init;

let pending: Promise<CreateChart> | undefined;

async function load(): Promise<CreateChart> {
  const [core, charts, components, renderers] = await Promise.all([
    import('echarts/core'),
    import('echarts/charts'),
    import('echarts/components'),
    import('echarts/renderers')
  ]);
  core.use([
    charts.BarChart,
    charts.LineChart,
    charts.ScatterChart,
    components.GridComponent,
    components.LegendComponent,
    components.TooltipComponent,
    components.AriaComponent,
    components.GraphicComponent,
    renderers.CanvasRenderer
  ]);
  return core.init;
}

/** One load for all charts; a failed one is tried anew for the next. */
export function loadChartCore(): Promise<CreateChart> {
  pending ??= load().catch((error) => {
    pending = undefined;
    throw error;
  });
  return pending;
}
