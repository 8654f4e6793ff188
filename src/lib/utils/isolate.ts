/** Keeps a name or a time in the other script from reordering the sentence around it. */
export const isolate = (text: string): string => `\u2068${text}\u2069`;
