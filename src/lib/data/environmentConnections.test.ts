import type { Connection } from '@halcyr/shared/dataService';
import { expect, it, vi } from 'vitest';
import { primeInputsFor } from './environmentConnections';

it('gives the connections of the environment in the order of the organization, and all their ids', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((_id) => ({ _id, type: 'postgres' }) as Connection);
  const missingReasonForConnections = vi.fn(() => 'No driver');
  const capabilities = { as400: { available: false, drivers: [] } };
  const inputs = primeInputsFor(
    { organizationId: 'org', connectionListId: 'env' },
    { connectionIds: ['gone', 'c', 'a'] },
    [a, b, c],
    { capabilities, missingReasonForConnections },
    'ui'
  );
  expect(inputs.connections).toEqual([a, c]);
  expect(missingReasonForConnections).toHaveBeenCalledWith([a, c]);
  expect(inputs).toMatchObject({
    missingReason: 'No driver',
    context: { connectionIds: ['gone', 'c', 'a'], capabilities, owner: 'ui' }
  });
});
