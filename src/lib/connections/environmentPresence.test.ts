import { expect, it } from 'vitest';
import {
  computeConnectionTypesByList,
  computeEnvironmentPresence,
  presenceTitle
} from './environmentPresence';

const connections = [
  { _id: 'near', type: 'postgres' },
  { _id: 'far', type: 'db2_luw', runtime: 'connector' as const }
];
const [up, down] = [{ ok: true }, { ok: false }];

it.each([
  ['without connections', [], {}, 'Local connection — Connecting'],
  ['with deleted connections only', ['gone'], { gone: down }, 'Local connection — Connecting'],
  ['with a result missing', ['near', 'far'], { near: up }, 'Worker connection — Connecting'],
  ['with a failure and a result missing', ['near', 'far'], { near: down }, 'Worker connection — Offline'],
  ['with every connection healthy', ['near', 'gone'], { near: up }, 'Local connection — Online']
])('rolls up an environment %s', (_, connectionIds, statuses, title) => {
  const presences = computeEnvironmentPresence([{ _id: 'env', connectionIds }], connections, statuses);
  expect(presenceTitle(presences.get('env')!)).toBe(title);
});

it('tells which drivers an environment needs, and skips deleted connections', () => {
  const subjects = computeConnectionTypesByList(
    [{ _id: 'env', connectionIds: ['gone', 'far'] }],
    connections
  );
  expect([...subjects.get('env')!]).toEqual([{ type: 'db2_luw', runtime: 'connector' }]);
});
