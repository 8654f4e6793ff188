import { onDestroy } from 'svelte';

/** Copies for the component that is being created, which confirms it for a while. */
export function useCopying(getText: () => string, confirmationMs: number) {
  let isCopied = $state(false);
  let reset: ReturnType<typeof setTimeout> | undefined;
  onDestroy(() => clearTimeout(reset));

  return {
    get isCopied() {
      return isCopied;
    },
    /** Never rejects; without the right to copy it does nothing. */
    async copy(): Promise<void> {
      try {
        await navigator.clipboard.writeText(getText());
      } catch {
        return;
      }
      isCopied = true;
      clearTimeout(reset);
      reset = setTimeout(() => (isCopied = false), confirmationMs);
    }
  };
}
