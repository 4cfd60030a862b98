/** The cards that a member can order, in the order in which they are offered. */
export const CARD_KINDS = {
  virtual: 'Virtual card',
  physical: 'Physical card',
  gold: 'Gold metal card',
  platinum: 'Platinum metal card',
  black: 'Black metal card',
  offline: 'Offline card',
};
/** How a card can look. Without one it has the look of its kind. */
export const CARD_DESIGNS = { '': 'Classic', harbour: 'Harbour', meadow: 'Meadow', dusk: 'Dusk', linen: 'Linen', night: 'Night' };

/** A card in the page on which its look is chosen. */
export interface SuiteCard {
  id: string;
  kind: string;
  last4: string;
  name: string;
  design: string;
  /** The number of its account. */
  account: string;
}

export const MAX_CARDS = 10;
export const LONGEST_CARD_NAME = 26;

/** As much of a holder's name as a card has room for, in whole words. */
export function cardNameOf(holder: string): string {
  const name = holder.replace(/\s+/g, ' ').trim();
  if (name.length <= LONGEST_CARD_NAME) return name;
  const end = name.lastIndexOf(' ', LONGEST_CARD_NAME);
  return name.slice(0, end > 0 ? end : LONGEST_CARD_NAME);
}

/** What a merchant's business is. */
export const SECTORS = {
  travel: 'Travelling',
  shop: 'Shop',
  restaurant: 'Restaurant & café',
  fuel: 'Fuel',
  online: 'Online',
  entertainment: 'Entertainment',
  health: 'Health',
  services: 'Services',
  other: 'Other',
};

const labelIn = (labels: Record<string, string>, key: string): string | undefined => (Object.hasOwn(labels, key) ? labels[key] : undefined);

/** Undefined for a kind that this page does not know yet. */
export const cardLabel = (kind: string): string | undefined => labelIn(CARD_KINDS, kind);
export const sectorLabel = (sector: string): string => labelIn(SECTORS, sector) ?? sector;

/** The most hours for which an offline card's code can be valid. */
export const LONGEST_LOAD = 48;
export const hoursText = (hours: number): string => (hours === 1 ? '1 hour' : `${hours} hours`);
