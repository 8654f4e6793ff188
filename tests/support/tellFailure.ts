import { readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { join, resolve } from 'node:path';
import { afterEach } from 'vitest';
import { running } from './application.ts';

const BUILT = resolve(import.meta.dirname, '../../dist/host');
const LAST_LINES = 30;

/** The built host stands on few lines; its maps know the places in the sources. */
function withSources(words: string): string {
  return words.replace(/\S+\/host\/([\w-]+\.c?js):(\d+):(\d+)/g, (place, file, line, column) => {
    const map = new SourceMap(JSON.parse(readFileSync(join(BUILT, `${file}.map`), 'utf8')));
    const entry = map.findEntry(line - 1, column - 1);
    return 'originalSource' in entry
      ? `${join(BUILT, entry.originalSource)}:${entry.originalLine + 1}`
      : place;
  });
}

/** Where a test fails, a picture of each window and the last words of its host tell why. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return;
  const name = `failed ${task.name.replace(/[^\p{L}\d ]/gu, '')}`.slice(0, 100);
  for (const [index, app] of [...running].entries()) {
    const picture = await app.picture(`${name} ${index + 1}`).catch(() => 'gone');
    const words = withSources(app.log().trimEnd().split('\n').slice(-LAST_LINES).join('\n'));
    console.error(`"${task.name}" failed.\nThe window: ${picture}\nThe host's last words:\n${words}`);
  }
});
