/** `npm run dev`: the application from its sources; the screens follow each change while it runs. */
import { runApplication } from './application.ts';

await runApplication({
  name: 'dev',
  prepare: () => import('./messages.ts'),
  host: ['--import', 'tsx', 'host/main.ts'],
  verbose: true
});
