import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '../system/replaceFile.ts';

/** The browser must not offer to keep what the user types, database passwords above all, nor to translate it. */
const PREFERENCES = {
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false }
};

/** Makes sure that a browser's data folder is there, with our choices in a new one. */
export function prepareProfile(folder: string): void {
  const preferences = join(folder, 'Default', 'Preferences');
  if (existsSync(preferences)) return;
  mkdirSync(join(folder, 'Default'), { recursive: true, mode: 0o700 });
  replaceFile(preferences, JSON.stringify(PREFERENCES));
}
