/** Keeps the line below a tab list under the label of the selected tab. */
export function followUnderline(selectedId: () => string) {
  return (list: HTMLElement): (() => void) => {
    const id = selectedId();
    const place = () => {
      const tab = [...list.querySelectorAll<HTMLElement>('[data-tab]')].find(
        ({ dataset }) => dataset.tab === id
      );
      const label = tab?.firstElementChild?.getBoundingClientRect();
      if (!label) return;
      const left = label.left - list.getBoundingClientRect().left + list.scrollLeft;
      list.style.setProperty('--underline-left', `${left}px`);
      list.style.setProperty('--underline-width', `${label.width}px`);
    };
    const sizes = new ResizeObserver(place);
    sizes.observe(list);
    list.addEventListener('scroll', place, { passive: true });
    place();
    return () => {
      sizes.disconnect();
      list.removeEventListener('scroll', place);
    };
  };
}
