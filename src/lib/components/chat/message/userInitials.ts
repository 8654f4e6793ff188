/** At most two letters that stand for a name where there is no picture. */
export function userInitials(name: string): string {
  const initials = name.trim().split(/\s+/).slice(0, 2).map(firstLetter).join('');
  return initials || firstLetter(name) || 'U';
}

const firstLetter = (text: string): string => ([...text][0] ?? '').toUpperCase();
