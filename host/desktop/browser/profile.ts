import { mkdirSync, readFileSync, readlinkSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '../system/replaceFile.ts';

interface Preferences {
  [name: string]: unknown;
}

/**
 * The browser must not offer to keep what the user types, database passwords above all, nor to translate it or to
 * copy a link to marked text. It keeps no history, shows no bubble over the page for a saved file, and loads nothing
 * ahead of a click.
 */
const CHOICES: Preferences = {
  history: { saving_disabled: true },
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  download_bubble: { partial_view_enabled: false },
  scroll_to_text_fragment_enabled: false,
  net: { network_prediction_options: 2 },
  // As the host's own files are saved, and as a browser without a profile does anyway.
  download: { prompt_for_download: true }
};

/** Makes sure that a browser's data folder is there and holds our choices. */
export function prepareProfile(folder: string): void {
  unlock(folder);
  const file = join(folder, 'Default', 'Preferences');
  const before = read(file);
  const after = merge(before ?? {}, CHOICES);
  mkdirSync(join(folder, 'Default'), { recursive: true, mode: 0o700 });
  forgetPages(join(folder, 'Default'));
  if (before && JSON.stringify(after) === JSON.stringify(before)) return;
  replaceFile(file, JSON.stringify(after));
}

/**
 * Pages are called after conversations, and these after questions: that would stay in clear after signing out. For the
 * list of open pages the browser has no switch, but a file in place of its folder keeps it from writing one.
 */
function forgetPages(folder: string): void {
  const pages = join(folder, 'Sessions');
  if (statSync(pages, { throwIfNoEntry: false })?.isFile()) return;
  for (const name of ['Sessions', 'History', 'History-journal'])
    rmSync(join(folder, name), { recursive: true, force: true });
  writeFileSync(pages, '');
}

/**
 * A browser that was killed leaves its lock behind, with the computer's name in it. Once that has changed, or the data
 * have moved to another computer, every later browser would refuse the profile for good.
 */
function unlock(folder: string): void {
  const lock = join(folder, 'SingletonLock');
  try {
    const [, computer] = /^(.*)-\d+$/.exec(readlinkSync(lock)) ?? [];
    if (computer !== hostname()) rmSync(lock);
  } catch {
    // There is none.
  }
}

/** The main version of the browser that used the profile last; 0 where none did. */
export function lastUserOf(folder: string): number {
  try {
    return parseInt(readFileSync(join(folder, 'Last Version'), 'utf8'), 10) || 0;
  } catch {
    return 0;
  }
}

/** Begins a profile anew. Of ours it holds little: the organization that was chosen last. */
export function replaceProfile(folder: string): void {
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  prepareProfile(folder);
}

/** Null where there are none, or none that the browser itself could read. */
function read(file: string): Preferences | null {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return null;
  }
}

function merge(preferences: Preferences, choices: Preferences): Preferences {
  const merged = { ...preferences };
  for (const [name, choice] of Object.entries(choices))
    merged[name] =
      typeof choice === 'object' ? merge((merged[name] ?? {}) as Preferences, choice as Preferences) : choice;
  return merged;
}
