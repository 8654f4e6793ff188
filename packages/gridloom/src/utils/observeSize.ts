/** Calls `onResize` now and whenever the element's size changes, until the returned function is called. */
export function observeSize(
  element: Element,
  onResize: (entries: readonly ResizeObserverEntry[]) => void
): () => void {
  const observer = new ResizeObserver(onResize);
  observer.observe(element);
  return () => observer.disconnect();
}
