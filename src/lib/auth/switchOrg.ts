import { goto } from '$app/navigation';
import { auth } from './auth';

/** Makes another organization the active one and goes home with every page load done anew; false if it can't. */
export async function switchActiveOrg(orgId: string): Promise<boolean> {
  if (orgId === auth.organization?.id) return false;
  const result = await auth.switchOrg(orgId);
  if (!result.ok) {
    console.warn('[switchActiveOrg] switch failed:', result.error);
    return false;
  }
  await goto('/', { invalidateAll: true });
  return true;
}
