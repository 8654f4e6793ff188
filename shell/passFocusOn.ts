/** For an icon that moves under a press, and so takes the focus of the button or link around it with a click. */
export function passFocusOn({ currentTarget }: { currentTarget: HTMLElement }): void {
  currentTarget.closest<HTMLElement>('a, button')?.focus();
}
