import { onMount } from 'svelte';
import { auth } from './auth';

/** In this window's memory alone, since it may hold a password. */
let kept: { userId: string | undefined; path: string; typed: unknown } | null = null;

/**
 * What the same person had typed into the page that is being created, when their session ended. Whoever leaves the page
 * by themselves finds it empty again.
 */
export function keepTyped<Typed>(typed: () => Typed): Typed | undefined {
  const userId = auth.user?.id;
  const before = kept;
  kept = null;
  onMount(() => {
    const path = location.pathname;
    return () => {
      if (location.pathname === path) kept = { userId, path, typed: typed() };
    };
  });
  if (before && before.userId === userId && before.path === location.pathname) return before.typed as Typed;
}

/** Somebody else has signed in. */
export function forgetTyped(): void {
  kept = null;
}
