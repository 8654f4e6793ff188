import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { fileURLToPath } from 'node:url';
import { LANGUAGE_CODES } from '@halcyr/shared/languages';
import type { Id, Session } from '../documents.ts';
import type { Service, ServiceContext } from '../service.ts';
import { bearerToken, listen, type Listening, readForm, sendJson } from '../listen.ts';
import { signUp } from '../seed.ts';
import { fontFile, otherPage, type PageSettings, returnPage, signInPage } from './pages.ts';

const SCHEME = /^halcyr(-dev)?$/;

/** The web site: signs people in for the application and hands out its tokens. */
export function createWebSite(context: ServiceContext): Service {
  const { store, tokens, switches } = context;
  let listening: Listening;

  /** Where the application takes over, signed in as this user. */
  function callbackAddress(userId: Id, scheme: string, state: string): string {
    const sessionId = store.insert('sessions', { userId })._id;
    const { token, exp } = tokens.mint(sessionId);
    const query = new URLSearchParams({ sessionId, token, exp: String(exp), state });
    return `${scheme}://auth/callback?${query}`;
  }

  async function signIn(request: IncomingMessage, response: ServerResponse, url: URL): Promise<void> {
    const scheme = url.searchParams.get('scheme') ?? 'halcyr';
    const state = url.searchParams.get('state') ?? '';
    if (!SCHEME.test(scheme)) return void response.writeHead(400).end('Unknown application.');

    if (switches.signInAs) {
      const Location = callbackAddress(switches.signInAs, scheme, state);
      return void response.writeHead(302, { Location }).end();
    }
    const settings = settingsOf(request, url);
    if (request.method === 'POST') {
      const { user: chosen = '', ...form } = await readForm(request);
      const [firstName, lastName, email] = ['firstName', 'lastName', 'email'].map(
        (name) => form[name]?.trim() ?? ''
      );
      const user =
        store.get('users', chosen) ??
        // Whoever clicks twice, or comes back this way, has one account all the same.
        store.list('users', (row) => row.email === email)[0] ??
        (firstName && email ? signUp(context, { firstName, lastName, email }) : null);
      // Somebody chosen on a page from before the data began anew is nobody here.
      if (user)
        return sendPage(response, returnPage(settings, user, callbackAddress(user._id, scheme, state)));
    }
    sendPage(response, signInPage(settings, listAccounts(), url.searchParams.get('mode') === 'sign-up'));
  }

  /** The people to try things out with, and whoever has created an account; the others only fill their organization. */
  function listAccounts() {
    const admins = new Set(
      store.list('memberships', ({ role }) => role === 'org:admin').map(({ userId }) => userId)
    );
    return store.list('users', ({ _id, introduction }) => introduction !== undefined || admins.has(_id));
  }

  function me({ userId }: Session) {
    const { clerkUserId, firstName, lastName, email, imageUrl } = store.get('users', userId)!;
    const organizations = store
      .list('memberships', (row) => row.userId === userId)
      .map(({ organizationId, role }, index) => {
        const { clerkOrgId: id, name, slug, imageUrl = null } = store.get('organizations', organizationId)!;
        return { id, name, slug, imageUrl, role, isActive: index === 0 };
      });
    const fullName = [firstName, lastName].filter(Boolean).join(' ') || null;
    return {
      user: { id: clerkUserId, email, firstName, lastName, fullName, imageUrl: imageUrl ?? null },
      organizations,
      activeOrganization: organizations[0] ?? null
    };
  }

  function answerApi(request: IncomingMessage, response: ServerResponse, call: string): void {
    const session = store.get('sessions', bearerToken(request) ?? '');
    if (!session || session.revokedAt !== undefined)
      return sendJson(response, 401, { error: 'session_revoked' });
    switch (call) {
      case 'POST /api/refresh-token':
        return sendJson(response, 200, tokens.mint(session._id));
      case 'GET /api/me':
        return sendJson(response, 200, me(session));
      case 'POST /api/sign-out':
        store.patch('sessions', session._id, { revokedAt: context.clock() });
        return sendJson(response, 200, {});
      default:
        return sendJson(response, 404, { error: 'not_found' });
    }
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? '/', 'http://localhost');
    const { pathname } = url;
    if (pathname.startsWith('/api/')) return answerApi(request, response, `${request.method} ${pathname}`);
    if (pathname === '/auth/device') return signIn(request, response, url);
    const font = fontFile(pathname);
    if (font) {
      response.writeHead(200, { 'Content-Type': 'font/woff2', 'Cache-Control': 'max-age=86400' });
      return void response.end(await readFile(fileURLToPath(import.meta.resolve(font))));
    }
    if (pathname.startsWith('/releases/')) return sendRelease(response, pathname);
    sendPage(response, otherPage(settingsOf(request, url), pathname));
  }

  return {
    async start() {
      listening = await listen(context.ports.web, { request: answer });
      context.ports.web = listening.port;
    },
    async stop() {
      await listening?.close();
    }
  };
}

function settingsOf(request: IncomingMessage, url: URL): PageSettings {
  const { searchParams } = url;
  const wanted = [searchParams.get('locale'), request.headers['accept-language']?.slice(0, 2)];
  const theme = searchParams.get('theme');
  return {
    locale: wanted.map((code) => LANGUAGE_CODES.find((known) => known === code)).find(Boolean) ?? 'en',
    theme: theme === 'light' || theme === 'dark' ? theme : null,
    url
  };
}

/** The feed of updates, as `npm run package` has made it last. */
async function sendRelease(response: ServerResponse, pathname: string): Promise<void> {
  // The path of a URL can't lead out of the folder.
  const file = new URL(`../../dist-package${pathname}`, import.meta.url);
  const content = await readFile(file).catch(() => null);
  response.writeHead(content ? 200 : 404).end(content);
}

function sendPage(response: ServerResponse, html: string): void {
  response.writeHead(200, {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    'Referrer-Policy': 'no-referrer',
    'X-Frame-Options': 'DENY'
  });
  response.end(html);
}
