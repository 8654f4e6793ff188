import { expect, it, vi } from 'vitest';
import {
  backToConversationHref,
  breadcrumbsFor,
  openDiagramHref,
  pageTitle,
  type Location,
  type Rename
} from './breadcrumbs';

const at = (path: string) => new URL(path, 'http://localhost');
const save = vi.fn(async () => {});
const rename: Rename = { environment: save, conversation: save, share: save, connection: save };

/** The trail as one line: links in brackets, what can be renamed with a star. */
function trail(path: string, params: Record<string, string> = {}, data: Partial<Location> = {}): string {
  return breadcrumbsFor({ url: at(path), params, ...data }, rename)
    .map(({ label, href, editable }) => (href ? `[${label}](${href})` : label) + (editable ? '*' : ''))
    .join(' / ');
}

const chat = { conversationId: 'c' };
const shared = { shareId: 's' };

it.each<[string, Record<string, string>, Partial<Location>, string]>([
  ['/', {}, {}, 'Home'],
  ['/environments', {}, {}, 'Environments'],
  ['/environments/e', { id: 'e' }, {}, '[Environments](/environments) / …'],
  [
    '/environments/e',
    { id: 'e' },
    { environment: { name: 'Sales' } },
    '[Environments](/environments) / Sales*'
  ],
  ['/chat/c', chat, {}, 'New conversation*'],
  [
    '/chat/c',
    chat,
    { environment: { name: 'Sales' }, conversation: { name: '  ' } },
    'Sales / New conversation*'
  ],
  ['/chat/c', chat, { conversation: { name: ' Margins ' } }, 'Margins*'],
  ['/shared/s', shared, {}, '[Saved](/shared?scope=saved) / …*'],
  [
    '/shared/s',
    shared,
    { share: { title: 'Mine', sharedBy: 'me', sharedWith: 'me' } },
    '[Saved](/shared?scope=saved) / Mine*'
  ],
  [
    '/shared/s',
    shared,
    { share: { title: 'Theirs', sharedBy: 'you', sharedWith: 'me' } },
    '[Shared with me](/shared) / Theirs*'
  ],
  ['/connections', {}, {}, 'Connections'],
  ['/connections/x', { id: 'x' }, {}, '[Connections](/connections) / Connection'],
  [
    '/connections/x',
    { id: 'x' },
    { connection: { name: 'Ledger' } },
    '[Connections](/connections) / Ledger*'
  ],
  ['/connections/add', {}, {}, 'Halcyr'],
  ['/shared', {}, {}, 'Halcyr']
])('%s %j %j', (path, params, data, line) => {
  expect(trail(path, params, data)).toBe(line);
});

it.each([
  ['/environments/e', { id: 'e' }, 'Environments – Halcyr'],
  ['/shared/s', shared, 'Saved – Halcyr'],
  ['/shared', {}, 'Shared with me – Halcyr'],
  ['/shared?scope=saved', {}, 'Saved – Halcyr'],
  ['/connections/add', {}, 'Add Database – Halcyr']
])('calls the page %s by a name while its own has not come: %j, %s', (path, params, title) => {
  expect(pageTitle(at(path), breadcrumbsFor({ url: at(path), params }, rename))).toBe(title);
});

it('edits the whole title of a share, though it shows the cut one', async () => {
  const title = 'Revenue '.repeat(20).trim();
  const [, crumb] = breadcrumbsFor({ url: at('/shared/s'), params: shared, share: { title } }, rename);
  expect(crumb.label).toHaveLength(80);
  expect(crumb.editable?.value).toBe(title);
  await crumb.editable?.onSave('New');
  expect(save).toHaveBeenCalledWith('s', 'New');
});

it('leads from a conversation to its diagram and back', () => {
  const conversation = { _id: 'c', connectionListId: 'e' };
  expect(openDiagramHref(at('/chat/c'), undefined)).toBeNull();
  expect(openDiagramHref(at('/chat/c'), conversation)).toBe('/environments/e?section=diagram&from=c');
  expect(backToConversationHref(at('/environments/e?from=c'))).toBe('/chat/c');
  expect(backToConversationHref(at('/environments/e?from=..%2Fconnections%3Fx'))).toBe(
    '/chat/..%2Fconnections%3Fx'
  );
  expect(backToConversationHref(at('/environments/e'))).toBeNull();
});
