// The mailbox's business cards, to be sent with one press.
import { tellEmbeddingPage } from '#page/own-windows/embedding-page.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { speakingAs } from '#page/people/person.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { whenPageLost } from '#windows/lost/lost-pages.ts';
import { takesAreas } from '../shell/glass-bar.ts';
import { state } from '../state.ts';
import { sendBusinessCard } from './send-sticker.ts';

export function drawCardChoices(grid: HTMLElement): void {
  const { businessCards } = state;
  grid.replaceChildren(...(businessCards.length > 0 ? businessCards.map(choice) : [noCards()]));
}

function choice({ id, name, view }: (typeof state.businessCards)[number]): HTMLElement {
  const card = h('iframe', { src: view, title: name, loading: 'lazy', tabindex: -1 });
  whenPageLost(card);
  return h(
    'button',
    { class: 'chat-sticker-choice', type: 'button', title: name, onclick: () => void sendBusinessCard(id) },
    card,
    h('span', {}, name),
  );
}

const isFramed = window !== window.parent;

const noCards = (): HTMLElement =>
  h(
    'div',
    { class: 'chat-cards-none state' },
    icon('i-id-card'),
    h('p', {}, 'You have no business card yet. Make yours in Cardwright - it is then sent from here, turning in 3D.'),
    isFramed && h('button', { class: 'button', type: 'button', onclick: makeCard }, 'Make my card'),
  );

function makeCard(): void {
  if (takesAreas()) tellEmbeddingPage('goto', { area: 'cards' });
  else openOwnWindow('cards', { from: 'window', own: '1', profile: speakingAs() });
}
