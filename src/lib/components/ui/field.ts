/** The box that something is entered into. */
export const fieldSurface =
  'w-full min-w-0 rounded-md border border-input bg-panel px-2.5 text-sm transition-colors outline-none focus:border-ring disabled:opacity-50 aria-invalid:border-destructive';
