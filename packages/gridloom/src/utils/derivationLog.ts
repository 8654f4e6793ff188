const KEYS = [
  'tableAttrs',
  'tableHeadAttrs',
  'tableBodyAttrs',
  'visibleColumns',
  'columnedRows',
  'rows',
  'injectedRows',
  'pageRows',
  'injectedPageRows',
  'headerRows'
] as const;
export type DerivationKey = (typeof KEYS)[number];
type Figures = Record<DerivationKey, number>;

const total = (figures: Figures) => Object.values(figures).reduce((sum, figure) => sum + figure, 0);

/** Counts how often each step of a view model is derived anew, and for how long. */
export function createDerivationLog() {
  const derivationCalls = {} as Figures;
  const derivationTimings = {} as Figures;
  const resetCounters = () => {
    for (const key of KEYS) derivationCalls[key] = derivationTimings[key] = 0;
  };
  resetCounters();

  return {
    derivationCalls,
    derivationTimings,
    resetCounters,
    getTotalCalls: () => total(derivationCalls),
    getTotalMs: () => total(derivationTimings),
    measure<T>(key: DerivationKey, run: () => T): T {
      const start = performance.now();
      try {
        return run();
      } finally {
        derivationCalls[key] += 1;
        derivationTimings[key] += performance.now() - start;
      }
    }
  };
}
