import type { Attachment } from 'svelte/attachments';
import { getMotionDomProjectionParent, setMotionDomProjectionParent } from '../components/contexts';
import { MotionDomProjectionAdapter } from './projectionAdapter';

/**
 * For an element that scrolls and isn't a motion element itself: those inside then don't take a scroll for a move.
 * Called while the component of the element is set up; gives what is attached to the element.
 */
export function useLayoutScroll(): Attachment<HTMLElement> {
  if (typeof window === 'undefined') return () => {};
  const adapter = new MotionDomProjectionAdapter({ parent: getMotionDomProjectionParent() });
  setMotionDomProjectionParent(adapter);
  return (element) => {
    adapter.updateOptions({ layoutScroll: true });
    adapter.mount(element);
    return () => adapter.unmount();
  };
}
