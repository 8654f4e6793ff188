import { getLocale, isLocale, setLocale } from '$messages';

/** Shows the window in the language, for which it is loaded anew. A language without texts changes nothing. */
export function applyLocale(language: string): void {
  if (isLocale(language) && language !== getLocale()) setLocale(language);
}
