// The pages of the site: which markup stands at which address. Every page looks after its own sign-in; the routes behind it check it.
import { createHash } from 'node:crypto';
import { type Owners, writtenOwners } from '#page/rules/page-owner.ts';
import { FIXED_ADDRESSES } from '../../../../pages/addresses.ts';
import { forGuests, isVisit, toSignIn } from '../people/access.ts';
import { isStranger, signedIn } from '../people/sessions.ts';
import type { App, Asked, Platform } from '../platform.ts';
import { pictureRoutes } from './pictures.ts';
import { answerUnlessKept } from './unchanged.ts';

const PAGES: Record<string, string> = {
  '/': 'main',
  '/chatixo/messages': 'main',
};

/** Received mail stands in an inline frame and inherits this policy, so inline styles and outside pictures are let in; scripts are the site's own. */
const contentPolicy = (markup: string): string =>
  [
    "default-src 'self'",
    // In a frame, too, a number is called and an email begun: else an empty page would take the place of the one with the link.
    "frame-src 'self' mailto: sms: tel:",
    `script-src 'self' 'wasm-unsafe-eval' ${inlineScripts(markup).join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    // What the page itself holds is read in the same way as what lies on the server, such as a picture that somebody saves.
    "connect-src 'self' data: blob:",
    "img-src 'self' https: data: blob:",
    // Films and sounds that the page itself holds, before they are sent.
    "media-src 'self' blob:",
    "font-src 'self' https: data:",
    "object-src 'none'",
    "base-uri 'none'",
    "frame-ancestors 'self'",
  ].join('; ');

/** The scripts that the build wrote into the markup, as a policy names them. */
const inlineScripts = (markup: string): string[] =>
  [...markup.matchAll(/<script>(.*?)<\/script>/gs)].map(([, code]) => `'sha256-${createHash('sha256').update(code!).digest('base64')}'`);

export const escapeText = (text: string): string => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** Whoever is signed in on this device. */
function ownersOf(asked: Asked, platform: Platform): string {
  const owners: Owners = {};
  for (const kind of ['member', 'admin'] as const) {
    const person = signedIn(asked, platform, kind);
    if (person) owners[kind] = person.id;
  }
  return writtenOwners(owners);
}

const policies = new Map<string, string>();

/** Answers with a page. `words` take the place of `{{name}}` in its markup, `part` that of `<!-- drawn here -->`; `data` goes into its one JSON block. Scripts and frames of the origins `outside` are let in. What is the same for everybody (`isForAll`) is packed once for all. */
export async function page(
  asked: Asked,
  platform: Platform,
  name: string,
  {
    words = {},
    part = '',
    data,
    outside = [],
    isForAll = false,
  }: { words?: Record<string, string>; part?: string; data?: unknown; outside?: string[]; isForAll?: boolean } = {},
): Promise<Response> {
  let markup = await platform.site.markup(name, asked);
  // Read before anything is written into the markup.
  const policy = policies.get(markup) ?? contentPolicy(markup);
  policies.set(markup, policy);
  markup = markup.replace(/\{\{(\w+)\}\}/g, (_, word: string) => escapeText(words[word] ?? ''));
  markup = markup.replace('<!-- drawn here -->', () => part);
  const { publicSite, bankDesk } = platform.settings;
  const marks = {
    ...(publicSite && bankDesk && { 'public-site': publicSite, 'bank-service': bankDesk }),
    ...(!isForAll && { 'page-owner': ownersOf(asked, platform) }),
  };
  const written = Object.entries(marks).map(([name, value]) => ` data-${name}="${escapeText(value)}"`);
  markup = markup.replace('<html', () => `<html${written.join('')}`);
  if (data !== undefined) {
    const json = JSON.stringify(data).replaceAll('<', '\\u003c');
    markup = markup.replace('<!-- page data -->', () => `<script type="application/json" id="pageData">${json}</script>`);
  }
  return answerUnlessKept(asked, markup, {
    'Content-Type': 'text/html; charset=utf-8',
    'Content-Security-Policy': policy.replace(/(?:frame|script)-src 'self'/g, ['$&', ...outside].join(' ')),
    'X-Frame-Options': 'SAMEORIGIN',
    'Referrer-Policy': 'same-origin',
    // A foreign page that opened this one could put another in its place later. The one that waits for a messenger's must be found again.
    ...(asked.req.path !== '/window-loading' && { 'Cross-Origin-Opener-Policy': 'same-origin-allow-popups' }),
    'Cache-Control': 'no-cache',
  });
}

export function pageRoutes(app: App, platform: Platform): void {
  const { memberDomain, preferredDomains, mailConfirmation, stunServers, publicSite } = platform.settings;
  const dataFor: Record<string, unknown> = { main: { memberDomain, preferredDomains, mailConfirmation, stunServers, publicSite } };
  for (const [address, name] of Object.entries(PAGES)) {
    app.get(address, forGuests, (asked) => {
      // Strangers need not load a member's page to learn that they have to sign in. Its chat leads guests elsewhere.
      const isGuestChat = address === '/' && asked.req.query('embed') === 'messages';
      if (isVisit(asked) && isStranger(asked, platform) && !isGuestChat) return toSignIn(asked);
      return page(asked, platform, name, { data: dataFor[name], isForAll: true });
    });
  }
  if (platform.settings.exampleData) app.get('/demo/parts', forGuests, (asked) => page(asked, platform, 'parts'));

  pictureRoutes(app);
  for (const address of Object.keys(FIXED_ADDRESSES)) {
    app.get(address, forGuests, async (asked) => {
      const kind = asked.req.header('Accept')?.includes('text/css') ? 'sheet' : 'script';
      const file = await platform.site.fixed(address, kind);
      if (!file) return asked.notFound();
      asked.header('Vary', 'Accept');
      asked.header('Cache-Control', 'no-cache');
      return asked.redirect(file);
    });
  }
}
