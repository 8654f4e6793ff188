import { getBitsConfig } from 'bits-ui';

/** Where a floating part stands beside its trigger; start and end follow the reading direction. */
export type Side = 'top' | 'bottom' | 'start' | 'end';

/** Takes the reading direction from the context, so call it while the component is being created. */
export function createSideResolver() {
  const { dir } = getBitsConfig();
  return (side: Side) => {
    if (side === 'top' || side === 'bottom') return side;
    return (side === 'start') === (dir.current === 'rtl') ? 'right' : 'left';
  };
}

export const floatingSurface =
  'z-50 rounded-lg bg-panel text-foreground shadow-float outline-none origin-(--bits-floating-transform-origin) animate-float-in data-[state=closed]:animate-float-out';

export const menuItem =
  'flex min-h-7 w-full items-center gap-2 rounded-md px-2 py-1 text-start text-sm outline-none select-none data-disabled:opacity-50 [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-muted-foreground';
