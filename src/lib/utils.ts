import { clsx, type ClassValue } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

const merge = extendTailwindMerge({
  extend: {
    theme: { shadow: ['float'], leading: ['prose'] },
    classGroups: { duration: [{ duration: ['fast', 'base', 'slow'] }] }
  }
});

/** Joins class names; where two set the same property, the later one wins. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
