// The one bank page of a window: what the server said of it, and what its person has chosen.
import type { BankView, Fee } from './rules/records.ts';

interface BankPage {
  root: HTMLElement;
  /** The screen of the chosen tile. */
  view: HTMLElement;
  status: HTMLElement;
  /** The bank's own staff. */
  back: boolean;
  /** The whole bank is kept in the tab, for visitors. */
  demo: boolean;
  /** Shown to somebody who is not signed in. */
  isAnonymous: boolean;
  division: string;
  /** Where the bank's server answers. */
  api: string;
  types: [key: string, label: string][];
  currencies: string[];
  /** As they were when the page came. */
  fees: Fee[];
  /** Tiles that only tell something. */
  features: Record<string, Feature>;
  building: { number: string; name: string };
  /** On whose behalf things are kept in this tab. */
  owner: string;

  /** Every screen is drawn from the latest of these; absent until the first has come. */
  data?: BankView;
  /** When these came, for what runs on from then. */
  dataAt: number;
  /** The origin of the platform's public site. */
  publicSite: string;
  tile: string;
  /** Counts how often a tile was opened: what a screen asks for itself is read again then. */
  visits: number;
  /** The account that is open. */
  selected: string;
  /** The form for another account is shown. */
  opening: boolean;

  /** For staff alone: whom an account can be opened for, whose accounts are open, what the list is searched for, and the bank's own holdings. */
  users: { email: string; name: string }[];
  customer: string;
  search: string;
  holding: string;
  addingHolding: boolean;
}

export interface Feature {
  title: string;
  icon?: string;
  more: string[];
}

/** Filled by `readPage` before anything is drawn. */
export const bank = {} as BankPage;

export function readPage(root: HTMLElement): void {
  const {
    mode,
    division = '',
    types,
    currencies,
    fees,
    features,
    number = '',
    name = '',
    demoOwner = '',
    demoAnonymous,
    publicSite,
  } = root.dataset;
  const query = new URLSearchParams(location.search);
  const find = (selector: string): HTMLElement => root.querySelector<HTMLElement>(selector)!;
  Object.assign(bank, {
    root,
    view: find('[data-view]'),
    status: find('[data-status]'),
    back: mode === 'back',
    demo: mode === 'demo',
    isAnonymous: demoAnonymous === 'true',
    division,
    api: mode === 'back' ? `/admin/api/bank/${encodeURIComponent(division)}` : `/marketplace/api/bank/${encodeURIComponent(division)}/me`,
    types: JSON.parse(types || '[]'),
    currencies: JSON.parse(currencies || '[]'),
    fees: JSON.parse(fees || '[]'),
    features: JSON.parse(features || '{}'),
    building: { number, name },
    owner: demoOwner,
    data: undefined,
    dataAt: 0,
    publicSite: publicSite || location.origin,
    tile: mode === 'back' && query.get('checkout') === 'services' ? 'pos' : query.get('tile') === 'portfolio' ? 'portfolio' : 'accounts',
    visits: 0,
    selected: '',
    opening: query.get('open') === 'account',
    users: [],
    customer: '',
    search: '',
    holding: '',
    addingHolding: false,
  } satisfies BankPage);
}

export const typeLabel = (type: string): string => bank.types.find(([key]) => key === type)?.[1] ?? type;

/** The kinds of account whose box is ticked. */
export const shownTypes = (): Set<string> =>
  new Set([...bank.root.querySelectorAll<HTMLInputElement>('[data-type]:checked')].map((box) => box.dataset.type!));

/** The account that is open, else the first. */
export const shownAccount = (): BankView['accounts'][number] | undefined =>
  bank.data?.accounts.find(({ id }) => id === bank.selected) ?? bank.data?.accounts[0];

let draw = (): void => {};
/** Says how the page is drawn; screens only ask for it. */
export const drawWith = (drawing: () => void): void => {
  draw = drawing;
};
export const render = (): void => draw();

/** Leads from one screen to another, just as its tile does. */
export const openTile = (tile: string): void => bank.root.querySelector<HTMLElement>(`[data-tile="${tile}"]`)!.click();
