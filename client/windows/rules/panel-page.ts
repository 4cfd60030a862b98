// Which page a panel shows, and with it who draws the window's close control.

/**
 * `own`: the page's header carries it. `chat`: the desk, until the chat's header takes it over. `letter`: the letter's dialog is
 * all the window there is. Any other page gets it from the desk, unless its markup says that it has one.
 */
type PanelPage = 'chat' | 'letter' | 'own' | 'other';

const OWN_HEADER = ['compose', 'conference', 'settings'];
const CARD_PAGES = ['/marketplace/hall/holvant/card-suite', '/admin/bank/holvant/cards'];

/** Addresses that lead to the chat. */
const LEADS_TO_CHAT = ['/app/chat', '/ixo/open/messages'];

export function panelPage({ pathname, searchParams }: URL): PanelPage {
  const embed = searchParams.get('embed') ?? '';
  if (embed === 'letter') return 'letter';
  if ((pathname === '/' && embed === 'messages') || LEADS_TO_CHAT.includes(pathname)) return 'chat';
  return CARD_PAGES.includes(pathname) || (pathname === '/' && OWN_HEADER.includes(embed)) ? 'own' : 'other';
}

/** How a page is shown, and not what. */
const LOOK = ['embed', 'window', 'desk', 'float', 'room', 'own', 'from'];

/** The mailbox whose chats an address asks for, empty where it names none; undefined where it asks for anything else, such as one chat. */
export function chatsAsked(address: URL): string | undefined {
  const asked = [...address.searchParams].filter(([name]) => !LOOK.includes(name));
  return panelPage(address) === 'chat' && asked.every(([name]) => name === 'profile') ? (asked[0]?.[1] ?? '') : undefined;
}

/** The assistant's addresses of what else of the main client has a window of its own. */
const HIS_ADDRESSES: Readonly<Record<string, string>> = {
  '/ixo/open/mail': 'mail',
  '/ixo/open/letters': 'letter',
  '/ixo/open/contacts': 'contacts',
  '/ixo/open/cloud': 'documents',
  '/ixo/open/settings': 'settings',
};

interface Asked {
  place: string;
  /** Empty where the address names none. */
  mailbox: string;
}

/** The exchange, or such a part of the main client, where an address asks for nothing in particular there. */
export function placeAsked({ pathname, searchParams, hash }: URL): Asked | undefined {
  const place = HIS_ADDRESSES[pathname] ?? (pathname === '/' ? (searchParams.get('embed') ?? '') : pathname);
  const isKnown = place === '/exchange' || Object.values(HIS_ADDRESSES).includes(place);
  const isAll = !hash && [...searchParams.keys()].every((name) => name === 'profile' || LOOK.includes(name));
  return isKnown && isAll ? { place, mailbox: searchParams.get('profile') ?? '' } : undefined;
}

const LEADS_TO_BANK = ['/bank', '/app/bank', '/ixo/open/bank-access', '/marketplace/hall/holvant/bank'];

/** Whether an address asks for the bank itself, and for nothing in particular there. */
export const asksForBank = ({ pathname, searchParams }: URL): boolean =>
  LEADS_TO_BANK.includes(pathname) && !searchParams.has('tile') && !searchParams.has('open');

/**
 * Pages whose window the desk closes, whatever they hold: the main client, with the markup of all its windows at once, and the
 * assistant's own page.
 */
export const countsOnDesk = ({ pathname }: URL): boolean => ['/', '/chatixo/messages', '/ixo/helper'].includes(pathname);
