// A card as an object. It turns over on request, and only then are its data on the page; they go when it lies on its front again.
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { request, say } from '../request.ts';
import { cardLabel } from '../rules/cards.ts';
import type { BankCard, CardDetails } from '../rules/records.ts';

const CARD_TURN_MS = 30_000;
/** By then it lies on its front, whatever the eye still sees. */
const WIPE_MS = 700;
const METAL = ['gold', 'platinum'];
const WITHOUT_STRIP = ['virtual', 'offline'];

type Face = Pick<BankCard, 'id' | 'kind' | 'last4' | 'name'>;

function front({ kind, last4, name }: Face): HTMLElement {
  const logo = `/card-assets/zunt-logo-${METAL.includes(kind) ? 'metal' : 'gold'}.webp?w=240&c=sized`;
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

/** The card alone, for those who may not see its data. */
export const plainFace = (card: Face): HTMLElement =>
  h('div', { class: 'card-face', dataset: { kind: card.kind, key: `face ${card.id}` } }, h('span', { class: 'sides' }, front(card)));

export const cardFace = (card: Face): HTMLElement =>
  lasting(`face ${card.id}`, [card.kind, card.last4, card.name], () => turningFace(card));

function turningFace(card: Face): Part {
  const { id, kind, last4, name } = card;
  const label = `Show the card data of ${cardLabel(kind) ?? 'the card'} ending ${last4}`;
  const slots = { number: h('span', { class: 'digits' }), validThru: h('b'), cvv: h('b') };
  const shownFront = front(card);
  const back = h(
    'span',
    { class: 'back', 'aria-hidden': 'true' },
    !WITHOUT_STRIP.includes(kind) && h('span', { class: 'strip' }),
    slots.number,
    h('small', {}, 'VALID THRU', slots.validThru),
    h('small', {}, 'CVV', slots.cvv),
    h('span', { class: 'holder' }, name),
  );
  const face = h(
    'button',
    { class: 'card-face', type: 'button', 'aria-label': label, dataset: { kind }, onclick: turn },
    h('span', { class: 'sides' }, shownFront, back),
  );
  const presses = newest();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function turnBack(): void {
    clearTimeout(timer);
    delete face.dataset.turned;
    face.ariaLabel = label;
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
      // A name of its own would keep the number from those who hear the page.
      face.removeAttribute('aria-label');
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
