import { ConvexError } from 'convex/values';
import { expect, it } from 'vitest';
import { convexErrorCode, isConvexAccessDenied, isConvexUnauthenticated } from './errors';

it.each([
  ['a text code', new ConvexError('FORBIDDEN'), 'FORBIDDEN', false, true],
  ['a code in an object', new ConvexError({ code: 'NOT_FOUND' }), 'NOT_FOUND', false, true],
  ['a missing token', new ConvexError('UNAUTHENTICATED'), 'UNAUTHENTICATED', true, false],
  ['that code from elsewhere', { data: 'UNAUTHENTICATED' }, 'UNAUTHENTICATED', false, false],
  [
    'both at once',
    Object.assign(new ConvexError('FORBIDDEN'), { message: 'Not authorized' }),
    'FORBIDDEN',
    true,
    true
  ],
  ['words alone', new Error('Uncaught Error: Not authenticated'), null, true, false],
  ['another failure', new Error('not authenticated'), null, false, false],
  ['data without a code', { data: null }, null, false, false],
  ['nothing', undefined, null, false, false]
])('classifies %s', (_, error, code, isUnauthenticated, isDenied) => {
  expect(convexErrorCode(error)).toBe(code);
  expect(isConvexUnauthenticated(error)).toBe(isUnauthenticated);
  expect(isConvexAccessDenied(error)).toBe(isDenied);
});
