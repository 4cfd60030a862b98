// A card as an object. It turns over on request, and only then are its data on the page; they go when it lies on its front again.
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { request } from '../request.ts';
import { cardLabel } from '../rules/cards.ts';
import type { CardDetails } from '../rules/records.ts';
import { say } from '../status-line.ts';
import { backOf, type Face, frontOf, lookOf } from './sides.ts';

const CARD_TURN_MS = 30_000;
/** By then it lies on its front, whatever the eye still sees. */
const WIPE_MS = 700;
/** Which card a control means. */
export const cardTitle = ({ kind, last4 }: Pick<Face, 'kind' | 'last4'>): string => `${cardLabel(kind) ?? 'the card'} ending ${last4}`;

export const cardFace = (card: Face): HTMLElement =>
  lasting(`face ${card.id}`, [card.kind, card.last4, card.name, card.design], () => turningFace(card));

function turningFace(card: Face): Part {
  const { id } = card;
  const label = `Show the card data of ${cardTitle(card)}`;
  const slots = { number: h('span', { class: 'digits' }), validThru: h('b'), cvv: h('b') };
  const shownFront = frontOf(card);
  const back = backOf(card, slots);
  const face = h(
    'button',
    { class: 'card-face', type: 'button', title: label, dataset: lookOf(card), onclick: turn },
    h('span', { class: 'sides' }, shownFront, back),
  );
  const presses = newest();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function turnBack(): void {
    clearTimeout(timer);
    delete face.dataset.turned;
    face.title = label;
    back.ariaHidden = 'true';
    shownFront.ariaHidden = null;
    timer = setTimeout(() => {
      for (const slot of Object.values(slots)) slot.textContent = '';
    }, WIPE_MS);
  }

  async function turn(): Promise<void> {
    const wanted = presses();
    if (face.dataset.turned !== undefined) return turnBack();
    try {
      const details = await request<CardDetails>(`/cards/${encodeURIComponent(id)}/details`);
      if (!wanted() || !face.isConnected) return;
      clearTimeout(timer);
      for (const [key, slot] of Object.entries(slots)) slot.textContent = details[key as keyof CardDetails];
      face.title = '';
      back.ariaHidden = null;
      shownFront.ariaHidden = 'true';
      face.dataset.turned = '';
      timer = setTimeout(turnBack, CARD_TURN_MS);
    } catch (failure) {
      if (wanted()) say((failure as Error).message, true);
    }
  }
  return { node: face };
}
