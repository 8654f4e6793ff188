export type PaletteView = 'root' | 'pickEnv';

export function createCommandPaletteStore() {
  let open = $state(false);
  let initialView = $state<PaletteView>('root');

  return {
    get open() {
      return open;
    },
    /** The next opening begins at the root list again. */
    set open(next: boolean) {
      open = next;
      if (!next) initialView = 'root';
    },
    /** What the palette shows when it opens. */
    get initialView() {
      return initialView;
    },
    openAt(view: PaletteView): void {
      initialView = view;
      open = true;
    }
  };
}

/** The window's one palette, for whoever wants to open it. */
export const commandPalette = createCommandPaletteStore();
