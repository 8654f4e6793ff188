import { onMount } from 'svelte';
import { auth } from './auth';

/** In this window's memory alone, since it may hold a password. */
let kept: { owner: string; path: string; typed: unknown } | null = null;

const ownerNow = () => `${auth.user?.id} ${auth.organization?.id}`;

/**
 * What the same person had typed into the page that is being created, when their session ended. Whoever leaves the page
 * by themselves finds it empty again.
 */
export function keepTyped<Typed>(typed: () => Typed): Typed | undefined {
  const owner = ownerNow();
  const before = kept;
  kept = null;
  onMount(() => {
    const path = location.pathname;
    return () => {
      // In another organization they may not see this page, and it goes before its address does.
      const hasSwitched = auth.organization && ownerNow() !== owner;
      if (location.pathname === path && !hasSwitched) kept = { owner, path, typed: typed() };
    };
  });
  if (before && before.owner === owner && before.path === location.pathname) return before.typed as Typed;
}

/** Somebody else has signed in. */
export function forgetTyped(): void {
  kept = null;
}
