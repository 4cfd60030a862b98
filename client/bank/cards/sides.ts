// The two sides of a card.
import { h } from '#ui/h.ts';
import { cardLabel } from '../rules/cards.ts';
import type { BankCard } from '../rules/records.ts';

const METAL = ['gold', 'platinum'];
const WITHOUT_STRIP = ['virtual', 'offline'];

export type Face = Pick<BankCard, 'id' | 'kind' | 'last4' | 'name' | 'design'>;

/** The marks by which the sheet knows a card's look. */
export const lookOf = ({ kind, design = '' }: Face): Record<'kind' | 'design', string> => ({ kind, design });

export function frontOf({ kind, last4, name, design }: Face): HTMLElement {
  const isLight = design ? design === 'linen' : METAL.includes(kind);
  const logo = `/card-assets/zunt-logo-${isLight ? 'metal' : 'gold'}.webp?w=240&c=sized`;
  return h(
    'span',
    { class: 'front' },
    h('span', { class: 'engraving' }),
    h('img', { class: 'logo', src: logo, width: 120, height: 60, alt: 'ZUNT' }),
    h('span', { class: 'kind' }, cardLabel(kind)),
    h('span', { class: 'digits' }, `•••• ${last4}`),
    h('span', { class: 'holder' }, name),
  );
}

/** `slots` is where the card's data stand while they may be seen. */
export const backOf = ({ kind, name }: Face, slots: Record<'number' | 'validThru' | 'cvv', HTMLElement>): HTMLElement =>
  h(
    'span',
    { class: 'back', 'aria-hidden': 'true' },
    !WITHOUT_STRIP.includes(kind) && h('span', { class: 'strip' }),
    slots.number,
    h('small', {}, 'VALID THRU', slots.validThru),
    h('small', {}, 'CVV', slots.cvv),
    h('span', { class: 'holder' }, name),
  );

/** The card alone, for those who may not see its data. */
export const plainFace = (card: Face): HTMLElement =>
  h('div', { class: 'card-face', dataset: { ...lookOf(card), key: `face ${card.id}` } }, h('span', { class: 'sides' }, frontOf(card)));

/** The card with an empty back, to be shown around. */
export const shownFace = (card: Face): HTMLElement =>
  h(
    'div',
    { class: 'card-face', dataset: lookOf(card) },
    h('span', { class: 'sides' }, frontOf(card), backOf(card, { number: h('span', { class: 'digits' }), validThru: h('b'), cvv: h('b') })),
  );
