import { readFileSync } from 'node:fs';
import { LANGUAGES, type Language } from '@halcyr/shared/languages';
import type { User } from '../documents.ts';
import { TEXTS } from './texts.ts';

export interface PageSettings {
  locale: Language;
  /** Null follows the system. */
  theme: 'light' | 'dark' | null;
  /** The address of the page; its query goes along to the next one. */
  url: URL;
}

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;'
};
const escape = (text: string) => text.replace(/[&<>"']/g, (character) => ESCAPES[character]);

const FONTS = /^\/fonts\/(ibm-plex-sans(?:-arabic)?)-((?:latin|arabic)-[456]00-normal\.woff2)$/;

/** The package file behind a font's address on this site; null for any other address. */
export function fontFile(pathname: string): string | null {
  const [, family, face] = FONTS.exec(pathname) ?? [];
  return family ? `@fontsource/${family}/files/${family}-${face}` : null;
}

function link({ url }: PageSettings, changes: Record<string, string | null>): string {
  const query = new URLSearchParams(url.searchParams);
  for (const [key, value] of Object.entries(changes))
    if (value === null) query.delete(key);
    else query.set(key, value);
  return escape(`${url.pathname}?${query}`);
}

function page(settings: PageSettings, title: string, content: string, hasLanguages = true): string {
  const { locale, theme } = settings;
  const style = readFileSync(new URL('./style.css', import.meta.url), 'utf8');
  const others = LANGUAGES.filter(({ code }) => hasLanguages && code !== locale).map(
    ({ code, label }) => `<a href="${link(settings, { locale: code })}" lang="${code}">${label}</a>`
  );
  const { direction } = LANGUAGES.find(({ code }) => code === locale)!;
  return `<!doctype html>
<html lang="${locale}" dir="${direction}"${theme ? ` data-theme="${theme}"` : ''}>
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>${escape(title)}</title>
  <link rel="icon" href="data:,">
  <style>${style}</style>
</head>
<body>
  <header><span class="name">Halcyr</span></header>
  <main>${content}</main>
  <footer>
    <p>${TEXTS[locale].local}</p>
    ${others.join(' ')}
  </footer>
</body>
</html>`;
}

const fullName = ({ firstName, lastName, email }: User) =>
  [firstName, lastName].filter(Boolean).join(' ') || email;

export function signInPage(settings: PageSettings, people: User[], isSignUp: boolean): string {
  const texts = TEXTS[settings.locale];
  const action = link(settings, {});
  if (isSignUp)
    return page(
      settings,
      texts.signUpTitle,
      `<h1>${texts.signUpTitle}</h1>
      <p class="lead">${texts.signUpLead}</p>
      <form method="post" action="${action}" class="fields">
        <label>${texts.firstName}<input name="firstName" autocomplete="given-name" required autofocus></label>
        <label>${texts.lastName}<input name="lastName" autocomplete="family-name"></label>
        <label class="wide">${texts.email}<input name="email" type="email" autocomplete="email" dir="ltr" required></label>
        <button class="main wide">${texts.create}</button>
      </form>
      <p class="other">${texts.known} <a href="${link(settings, { mode: null })}">${texts.toSignIn}</a></p>`
    );

  const cards = people.map(
    (person) => `<li><button name="user" value="${person._id}">
      <span class="portrait" aria-hidden="true">${escape(fullName(person)[0])}</span>
      <span class="person">
        <strong>${escape(fullName(person))}</strong>
        <span>${escape(person.introduction?.[settings.locale] ?? person.email)}</span>
      </span>
      <svg viewBox="0 0 16 16" aria-hidden="true"><path d="m6 3.5 4.5 4.5L6 12.5"/></svg>
    </button></li>`
  );
  return page(
    settings,
    texts.signInTitle,
    `<h1>${texts.signInTitle}</h1>
    <p class="lead">${texts.signInLead}</p>
    <form method="post" action="${action}"><ul class="people">${cards.join('')}</ul></form>
    <p class="other">${texts.newHere} <a href="${link(settings, { mode: 'sign-up' })}">${texts.toSignUp}</a></p>`
  );
}

/** Sends the browser on to the application, and says what to do when it doesn't go. */
export function returnPage(settings: PageSettings, user: User, address: string): string {
  const texts = TEXTS[settings.locale];
  const [permission, running, command] = texts.steps;
  const start = address.startsWith('halcyr-dev:') ? 'npm run dev' : 'npm start';
  const title = texts.returnTitle(user.firstName ?? fullName(user));
  return page(
    settings,
    title,
    `<h1>${escape(title)}</h1>
    <p class="lead">${texts.returnLead}</p>
    <a class="main" id="open" href="${escape(address)}">${texts.open}</a>
    <section class="help">
      <h2>${texts.nothing}</h2>
      <ol>
        <li>${permission}</li>
        <li>${running}</li>
        <li>${command}
          <div class="command" dir="ltr">
            <code id="command">${start} -- "${escape(address)}"</code>
            <button type="button" id="copy" data-done="${texts.copied}">${texts.copy}</button>
          </div>
        </li>
      </ol>
    </section>
    <p class="other">${texts.close}</p>
    <script>
      location.href = document.getElementById('open').href;
      document.getElementById('copy').onclick = async ({ currentTarget: button }) => {
        await navigator.clipboard.writeText(document.getElementById('command').textContent);
        const label = button.textContent;
        button.textContent = button.dataset.done;
        setTimeout(() => (button.textContent = label), 2000);
      };
    </script>`,
    false
  );
}

/** The pages that the application links to but that only the real site has. */
export function otherPage(settings: PageSettings, pathname: string): string {
  const { pages, standIn } = TEXTS[settings.locale];
  const [title, lead] = pathname.endsWith('/organizations/new')
    ? pages.newOrganization
    : pathname.endsWith('/billing')
      ? pages.billing
      : pathname.endsWith('/settings/llm-keys')
        ? pages.keys
        : pathname.endsWith('/organization')
          ? pages.organization
          : pages.home;
  return page(settings, title, `<h1>${title}</h1><p class="lead">${lead}</p><p class="other">${standIn}</p>`);
}
