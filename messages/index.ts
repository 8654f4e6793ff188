/** Every text of the application, one function a key, and the locale that they answer in. */
export { m } from './compiled/messages.js';
export { getLocale, setLocale, isLocale, getTextDirection, locales } from './compiled/runtime.js';
export type { Locale } from './compiled/runtime.js';
