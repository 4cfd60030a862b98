// The features and site pages that open in a window of their own: what each shows, under which name and at which address.

export interface OwnWindow {
  title: string;
  width: number;
  height: number;
  /** The site page it shows. Without one the window is a second main page that shows this feature alone. */
  path?: string;
  /** The subsystem whose modules such a feature's window loads ahead. Without one it is the mail. */
  subsystem?: 'messenger' | 'letter' | 'contacts' | 'composer' | 'calls' | 'files';
  /** It shows nothing until its dialog, or its chats, are there. */
  waits?: true;
}

export const OWN_WINDOWS = {
  settings: { title: 'Sign-in and security', width: 1000, height: 820 },
  contacts: { title: 'Vadozud Evereravo', width: 1000, height: 820, subsystem: 'contacts', waits: true },
  letter: { title: 'Letter Creator', width: 1100, height: 900, subsystem: 'letter', waits: true },
  documents: { title: 'DOROVarez', width: 1100, height: 820, subsystem: 'files' },
  messages: { title: 'Chat IXO', width: 750, height: 500, subsystem: 'messenger', waits: true },
  mail: { title: 'Email', width: 1100, height: 820 },
  message: { title: 'Email', width: 980, height: 860 },
  compose: { title: 'New message', width: 920, height: 860, subsystem: 'composer', waits: true },
  conference: { title: 'Video conference', width: 1000, height: 760, subsystem: 'calls', waits: true },
  admin: { title: 'ZUNT Land', width: 1280, height: 900, path: '/admin' },
  bank: { title: 'HOLVANT Banking', width: 1200, height: 880, path: '/marketplace/hall/holvant/bank' },
  bankback: { title: 'HOLVANT Banking · Back office', width: 1280, height: 900, path: '/admin/bank/holvant' },
  xchg: { title: 'ZUNT XCHG', width: 1440, height: 900, path: '/exchange/market' },
  futures: { title: 'ZUNT XCHG Futures', width: 1440, height: 900, path: '/exchange/futures' },
  register: { title: 'ZUNT XCHG Register', width: 1440, height: 900, path: '/exchange/register?tab=plc' },
  tower02: { title: 'Tower 02', width: 1440, height: 900, path: '/marketplace/hall/corplegal/tower02' },
  land: { title: 'ZUNT Land', width: 1440, height: 900, path: '/marketplace' },
  contracts: { title: 'Your contracts', width: 1100, height: 860, path: '/marketplace/contracts' },
  products: { title: 'Products', width: 1280, height: 900, path: '/admin' },
  bond: { title: 'Green Bond', width: 1280, height: 900, path: '/admin' },
  membership: { title: 'Professional membership', width: 1100, height: 860, path: '/marketplace/membership' },
  business: { title: 'Vuvevozu Vizozar', width: 1280, height: 900, path: '/admin/vendors' },
  cards: { title: 'Cardwright', width: 1240, height: 900, path: '/marketplace/hall/holvant/card-suite' },
} satisfies Record<string, OwnWindow>;

export function ownWindow(key: string): OwnWindow | undefined {
  return Object.hasOwn(OWN_WINDOWS, key) ? OWN_WINDOWS[key as keyof typeof OWN_WINDOWS] : undefined;
}

/** Where a window is asked for. */
export interface Asking {
  origin: string;
  /** The active mailbox, empty while there is none. */
  profile: string;
}

/** The short hash of a mailbox, message or draft id in the names of its windows. */
export function ownWindowKey(value: string): string {
  let hash = 5381;
  for (const character of value) hash = (Math.imul(hash, 33) ^ character.charCodeAt(0)) >>> 0;
  return hash.toString(36);
}

/** One window for each kind and mailbox, one for each site page; a suffix tells several of one kind apart. */
export function windowName(key: string, row: OwnWindow, profile: string, suffix = ''): string {
  return [key, !row.path && profile && ownWindowKey(profile), suffix].filter(Boolean).join('-');
}

/** The address for the launcher, which adds itself how the page is shown. */
export function launchAddress(key: string, row: OwnWindow, params: Record<string, string>, { origin, profile }: Asking): URL {
  return withQuery(new URL(row.path ?? '/', origin), { ...(!row.path && { embed: key, profile }), ...params });
}

/** The address for a desk, which shows the page in a panel. */
export function deskAddress(key: string, row: OwnWindow, params: Record<string, string>, { origin, profile }: Asking): URL {
  // How the page is shown is the desk's to say, and a pairing key is only for a desk that the asking page reaches itself.
  const { own: _own, host: _host, from: _from, ...wanted } = params;
  return withQuery(new URL(row.path ?? '/', origin), { ...shownOnDesk(key, row, profile), ...wanted });
}

function shownOnDesk(key: string, { path }: OwnWindow, profile: string): Record<string, string> {
  if (!path) return { embed: key, window: '1', desk: '1', ...(key === 'messages' && { float: '1', room: '1' }), profile };
  if (path === '/admin') return { embed: '1', desk: '1' };
  if (key === 'bank') return { from: 'room' };
  if (key === 'bankback' || key === 'cards') return { from: 'window' };
  return { window: '1' };
}

function withQuery(address: URL, query: Record<string, string>): URL {
  for (const [name, value] of Object.entries(query)) if (value) address.searchParams.set(name, value);
  return address;
}
