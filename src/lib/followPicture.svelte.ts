import { findPicture, loadPicture } from './pictures';

/** Follows the address of a picture that belongs to the application itself: of a person, an organization. */
export function followPicture(source: () => string | null | undefined): { readonly address?: string } {
  const src = $derived(source() ?? undefined);
  let loaded = $state.raw<{ src: string; address?: string }>();
  $effect(() => {
    if (!src || findPicture(src)) return;
    const asked = src;
    void loadPicture(asked).then((address) => (loaded = { src: asked, address }));
  });
  return {
    get address() {
      if (!src) return undefined;
      return findPicture(src) ?? (loaded?.src === src ? loaded.address : undefined);
    }
  };
}
