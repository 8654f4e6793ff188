import type { BrokerMe } from '$lib/schemas/auth';

/** How the signed-in user is shown. */
export interface Identity {
  name: string;
  email: string;
  /** Empty when there is no picture; the initials stand in. */
  imageUrl: string;
  initials: string;
}

/** The first character whole, also where it takes two units of text. */
const first = (text: string | null | undefined) => [...(text ?? '')][0] ?? '';

export function identityOf(user: BrokerMe['user'] | null): Identity {
  const initials = first(user?.firstName) + first(user?.lastName);
  return {
    name: user?.fullName ?? user?.email ?? 'User',
    email: user?.email ?? '',
    imageUrl: user?.imageUrl ?? '',
    initials: initials || first(user?.email).toUpperCase() || 'U'
  };
}
