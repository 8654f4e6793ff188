import { expect, it } from 'vitest';
import { identityOf } from './identity';

const nobody = { id: 'u', firstName: null, lastName: null, fullName: null, imageUrl: null };

it.each([
  [nobody, 'User', 'U'],
  [{ ...nobody, email: 'desk@example.com' }, 'desk@example.com', 'D'],
  [{ ...nobody, firstName: 'omar', fullName: 'omar' }, 'omar', 'o'],
  [{ ...nobody, firstName: 'عمر', lastName: '𝒦halil', fullName: 'عمر 𝒦halil' }, 'عمر 𝒦halil', 'ع𝒦']
])('shows %j as "%s" with the initials "%s"', (user, name, initials) => {
  expect(identityOf(user)).toMatchObject({ name, initials });
});
