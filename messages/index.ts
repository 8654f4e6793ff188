/** Every text of the application, one function a key, and the locale that they answer in. */
import { overwriteGetLocale } from './compiled/runtime.js';
import { getLocale } from './locale';

overwriteGetLocale(getLocale);

export { m } from './compiled/messages.js';
export { getLocale, setLocale, isLocale, getTextDirection, type Locale } from './locale';
