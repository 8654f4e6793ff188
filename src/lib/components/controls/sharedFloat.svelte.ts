interface Subject<Content> {
  anchor: HTMLElement;
  content: Content;
}

/**
 * One floating part for many triggers, where a long list would otherwise carry hundreds: it belongs to the trigger
 * that the pointer or the keyboard's focus rests on.
 */
export function createSharedFloat<Content>({ openDelay = 350, closeDelay = 120 } = {}) {
  let subject = $state.raw<Subject<Content> | null>(null);
  let isOpen = $state(false);
  let openTimer: ReturnType<typeof setTimeout> | undefined;
  let closeTimer: ReturnType<typeof setTimeout> | undefined;
  /** The trigger under the pointer, until the pointer moves there: some come under one that rests. */
  let entered: EventTarget | null = null;

  /** The pointer has reached the floating part itself. */
  const stay = () => clearTimeout(closeTimer);

  function rest(anchor: HTMLElement, content: Content): void {
    clearTimeout(openTimer);
    if (isOpen && subject?.anchor === anchor) return stay();
    openTimer = setTimeout(() => {
      stay();
      subject = { anchor, content };
      isOpen = true;
    }, openDelay);
  }

  function leave(): void {
    clearTimeout(openTimer);
    clearTimeout(closeTimer);
    closeTimer = setTimeout(() => (isOpen = false), closeDelay);
  }

  return {
    get subject() {
      return subject;
    },
    get isOpen() {
      return isOpen;
    },
    set isOpen(next: boolean) {
      clearTimeout(openTimer);
      isOpen = next;
    },
    rest,
    stay,
    leave,
    /** The handlers of a trigger. */
    trigger: (content: Content) => ({
      onpointerenter: ({ currentTarget }: PointerEvent) => {
        entered = currentTarget;
      },
      onpointermove: ({ pointerType, currentTarget }: PointerEvent) => {
        if (entered !== currentTarget) return;
        entered = null;
        if (pointerType !== 'touch') rest(currentTarget as HTMLElement, content);
      },
      onpointerleave: leave,
      onfocus: ({ currentTarget }: FocusEvent) => {
        const element = currentTarget as HTMLElement;
        if (element.matches(':focus-visible')) rest(element, content);
      },
      onblur: leave
    }),
    dispose(): void {
      clearTimeout(openTimer);
      clearTimeout(closeTimer);
    }
  };
}
