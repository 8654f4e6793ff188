import { onDestroy } from 'svelte';
import { createSupersede } from '$lib/utils/supersede';

export type CopyStatus = 'copied' | 'failed';

/** Copies texts and tells for a while how the newest copy went; null says that there is nothing more to tell. */
export function createCopying(tellingMs: number, tell: (status: CopyStatus | null) => void) {
  const supersede = createSupersede();
  let end: ReturnType<typeof setTimeout> | undefined;

  return {
    /** Never rejects. */
    async copy(getText: () => string): Promise<void> {
      const isLatest = supersede();
      let status: CopyStatus = 'copied';
      try {
        await navigator.clipboard.writeText(getText());
      } catch {
        status = 'failed';
      }
      if (!isLatest()) return;
      clearTimeout(end);
      tell(status);
      end = setTimeout(() => tell(null), tellingMs);
    },
    destroy(): void {
      supersede();
      clearTimeout(end);
    }
  };
}

/** Copies for the component that is being created, which confirms it for a while and keeps silent of a failure. */
export function useCopying(getText: () => string, confirmationMs: number) {
  let isCopied = $state(false);
  const { copy, destroy } = createCopying(confirmationMs, (status) => (isCopied = status === 'copied'));
  onDestroy(destroy);

  return {
    get isCopied() {
      return isCopied;
    },
    copy: () => copy(getText)
  };
}
