/** The cards that a member can order, in the order in which they are offered. */
export const CARD_KINDS = {
  virtual: 'Virtual card',
  physical: 'Physical card',
  gold: 'Gold metal card',
  platinum: 'Platinum metal card',
  black: 'Black metal card',
  offline: 'Offline card',
};
export const MAX_CARDS = 10;
