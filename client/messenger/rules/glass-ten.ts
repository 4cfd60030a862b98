// The ten glass buttons that lead from the chat to the platform's other places: the same in the chat and on the office desk.
import { ownWindowKey } from '#page/rules/own-window-table.ts';

const NAMES = {
  chatixo: 'ChatIXO',
  email: 'Email',
  letter: 'Letter',
  zuvedizuz: 'ZUVEDizuz',
  zuntland: 'ZUNTLand',
  bank: 'Bank',
  shop: 'Shop',
  'robot-trading': 'Robot Trading',
  aiwebsearch: 'AiWebsearch',
  apps: 'APPs',
} as const;

export type GlassId = keyof typeof NAMES;

/** Id and name of each, in their order. */
export const GLASS_TEN = Object.freeze(Object.entries(NAMES).map((pair) => Object.freeze(pair))) as readonly (readonly [GlassId, string])[];

/** The markup of one button; `more` is extra attribute text. Its picture holds its name, and nothing lies over it but the water. */
function glassTen(id: string, label: string, more = ''): string {
  const picture = `/glass-ten/${id}`;
  return `<button type="button" class="glass-ten" data-glass="${id}" aria-label="${label}" ${more} title="${label}"><span class="glass-ten-surface"><img src="${picture}-128.webp" srcset="${picture}-128.webp 128w, ${picture}.webp 256w" sizes="96px" width="128" height="128" alt="" draggable="false" decoding="async" fetchpriority="low"><span class="glass-ten-water" aria-hidden="true"></span></span></button>`;
}

/** Where each button leads. */
export const GLASS_AREAS: Readonly<Record<GlassId, string>> = {
  chatixo: 'messages',
  email: 'mail',
  letter: 'letter',
  zuvedizuz: 'home',
  zuntland: 'land',
  bank: 'pay',
  shop: 'shop',
  'robot-trading': 'trading',
  aiwebsearch: 'search',
  apps: 'apps',
};

/** All ten, each with the area it leads to. */
export const glassRow = (): string => GLASS_TEN.map(([id, label]) => glassTen(id, label, `data-area="${GLASS_AREAS[id]}"`)).join('');

export interface Place {
  address: string;
  name: string;
  title: string;
  width: number;
  height: number;
}

/** The areas that open as a window of their own. */
const PLACES: Readonly<Record<string, Place & { ofMailbox?: boolean }>> = {
  mail: { address: '/?embed=mail', name: 'mail', title: 'Email', width: 1100, height: 820, ofMailbox: true },
  home: { address: '/?app=1&view=mail', name: 'zuvedizuz', title: 'ZUVEdizuz', width: 1440, height: 900 },
  land: { address: '/marketplace', name: 'land', title: 'ZUNT Land', width: 1440, height: 900 },
  pay: { address: '/bank', name: 'bank-access', title: 'ZUNT Bank', width: 560, height: 760 },
  shop: { address: '/my-shop', name: 'shop', title: 'Shop', width: 1440, height: 900 },
  letter: { address: '/?embed=letter', name: 'letter', title: 'Letters', width: 1100, height: 900, ofMailbox: true },
  trading: { address: '/exchange#exTradingScreen', name: 'trading', title: 'TRADING', width: 1440, height: 900 },
  search: { address: '/search', name: 'search', title: 'AI Search', width: 1100, height: 820 },
};

/** Inside the platform's apps one chooses between them; anywhere else one gets them. A text is an address for the whole window. */
export function appsPlace(userAgent: string, opensWindows: boolean): Place | string {
  if (!userAgent.includes('ZUNTLandApp')) return { address: '/register#download', name: 'apps', title: 'APPs', width: 1100, height: 900 };
  return opensWindows ? { address: '/app?own=1', name: 'zunt-app-selector', title: 'APPs', width: 720, height: 540 } : '/app';
}

/** What an area's window shows. Mail and letters have one for each mailbox. */
export function placeOf(area: string, profile: string): Place | undefined {
  if (!Object.hasOwn(PLACES, area)) return undefined;
  const { ofMailbox, ...place } = PLACES[area]!;
  if (!ofMailbox || !profile) return place;
  return { ...place, address: `${place.address}&profile=${encodeURIComponent(profile)}`, name: `${place.name}-${ownWindowKey(profile)}` };
}
