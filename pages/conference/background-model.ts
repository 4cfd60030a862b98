// Which background shows when, for pages that come from other releases.
export { changeSelection, currentCard, day } from '#backgrounds/rules/background-model.ts';
export { cards } from '#backgrounds/rules/cards.ts';
