import type { Application } from './application.ts';

/** Signs out and somebody else in, at the same computer. */
export async function handOver({ page, services }: Application, from: string, to: string): Promise<void> {
  await page.getByRole('button', { name: from }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.waitFor();
  services.switches.signInAs = services.store.list('users', ({ firstName }) => firstName === to)[0]._id;
  await signIn.click();
  await page.getByRole('heading', { name: `Hi ${to}!` }).waitFor();
}
