/** `npm start`: the application in its packaged form, set to the local services. */
import { resolve } from 'node:path';
import { runApplication } from './application.ts';
import { buildApplication } from './build.ts';
import { localSettings, writeSettings } from './localSettings.ts';

await runApplication({
  name: 'start',
  async prepare() {
    await buildApplication(localSettings());
    writeSettings(resolve(import.meta.dirname, '../dist'), localSettings());
  },
  host: ['dist/host/main.cjs']
});
