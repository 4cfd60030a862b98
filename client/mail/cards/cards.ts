// The business cards of the active mailbox, in the address book: each turns, and is sent from there.
import { openChannel } from '#windows/channel.ts';
import { pagesAround } from '#windows/frames.ts';
import '../identity/identity.css';
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { BusinessCard } from '../services.ts';
import { state } from '../state.ts';
import { renderContactSendCard } from './contact-row.ts';
import { businessCardSay } from './say.ts';
import { sendBusinessCardEmail, sendBusinessCardMessage, sendBusinessCardWhatsApp } from './send.ts';

export async function loadBusinessCards(): Promise<void> {
  const { profile } = state;
  if (!profile || !$$('#businessCardList')[0]) return;
  const { cards = [] } = await api<{ cards?: BusinessCard[] }>(`/api/business-cards?${new URLSearchParams({ profile })}`);
  if (state.profile !== profile) return;
  state.businessCards = cards;
  renderBusinessCards();
  renderContactSendCard();
}

function renderBusinessCards(): void {
  const [list] = $$('#businessCardList');
  // Another design is another page in the frame.
  if (list)
    drawList(list, state.businessCards, { key: ({ id }) => id, mark: ({ name, savedAt }) => `${name} ${savedAt}`, draw: cardEntry });
}

/** Chromium takes the person marked last also when the open list is left by Escape. The key is heard only after that. */
const LEFT_MS = 400;
/** It also does when somebody presses beside the list, and that press is heard right after. Nobody presses twice so soon. */
const PRESSED_MS = 150;

function cardEntry(card: BusinessCard): HTMLElement {
  const { id, name, view } = card;
  const item = h('article', { class: 'business-card-item', 'data-card-id': id });
  const choice = h('select', { class: 'business-card-message input', 'aria-label': 'Send in Chat IXO' });
  const fillChoice = (): void => {
    const people = state.messageDirectory.map((member) => h('option', { value: `direct:${member.id}` }, member.name));
    const groups = state.messageGroups.map((group) => h('option', { value: `group:${group.id}` }, group.name));
    choice.replaceChildren(h('option', { value: '' }, 'Chat IXO'), ...people, ...groups);
  };
  fillChoice();
  choice.addEventListener('focus', () => {
    if (state.messageDirectory.length > 0) return fillChoice();
    void services.messenger
      ?.loadMessageDirectory()
      .then(fillChoice)
      .catch(() => {});
  });
  // Going through the closed list by keys would send the card to each person on the way.
  choice.addEventListener('keydown', (event) => {
    const { key, altKey, ctrlKey, metaKey } = event;
    const goesOn = (key.length === 1 && key !== ' ') || /^(?:Arrow|Page|Home|End)/.test(key);
    if (!goesOn || altKey || ctrlKey || metaKey || !('showPicker' in choice)) return;
    event.preventDefault();
    choice.showPicker();
  });
  choice.addEventListener('change', () => {
    const target = choice.value;
    choice.value = '';
    if (!target) return;
    const going = setTimeout(() => void sendBusinessCardMessage(card, target), LEFT_MS);
    choice.addEventListener('keyup', ({ key }) => /^(?:Escape|Tab)$/.test(key) && clearTimeout(going), { once: true });
    const chosenAt = performance.now();
    const leave = (): void => {
      if (performance.now() - chosenAt < PRESSED_MS) clearTimeout(going);
    };
    for (const page of pagesAround()) page.addEventListener('pointerdown', leave, { capture: true, once: true });
  });
  const way = (label: string, send: (card: BusinessCard, item: HTMLElement, control: HTMLButtonElement) => Promise<void>) => {
    const control = h('button', { class: 'button', type: 'button', onclick: () => void send(card, item, control) }, label);
    return control;
  };
  item.append(
    h('iframe', { class: 'business-card-view', src: view, title: `${name} · Cardwright`, loading: 'lazy', tabindex: -1 }),
    h('strong', {}, name),
    h('div', { class: 'actions' }, choice, way('WhatsApp', sendBusinessCardWhatsApp), way('Email', sendBusinessCardEmail)),
    h(
      'button',
      {
        class: 'icon-button business-card-remove',
        type: 'button',
        title: 'Remove',
        'aria-label': `Remove ${name}`,
        onclick: () => void removeBusinessCard(card),
      },
      icon('i-trash-2'),
    ),
  );
  return item;
}

async function removeBusinessCard({ id }: BusinessCard): Promise<void> {
  const { profile } = state;
  try {
    const address = `/api/business-cards/${encodeURIComponent(id)}?${new URLSearchParams({ profile })}`;
    await sendUntilHeard(() => api(address, { method: 'DELETE', signal: soonHeard() }));
    await loadBusinessCards();
  } catch (failure) {
    businessCardSay((failure as Error).message, true);
  }
}

// The card suite tells of a card that was saved.
openChannel('zunt-business-cards').hear(() => void loadBusinessCards().catch(() => {}));
