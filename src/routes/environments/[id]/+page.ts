import type { PageLoad } from './$types';

export const prerender = false;

export const load: PageLoad = ({ params, url }) => ({
  connectionListId: params.id,
  section: url.searchParams.get('section')
});
