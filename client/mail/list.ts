// Draws the message list: one card a message, and again only those that changed.

import { addressLine, formatDate } from '#page/drawing/format.ts';
import { listState } from '#page/drawing/list-state.ts';
import { avatar } from '#page/people/avatar.ts';
import { dayHere } from '#page/rules/local-format.ts';
import { services } from '#page/services.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { drawLongList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { keepRows } from '#ui/keep-rows.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from './dom.ts';
import { deleteLabel, nameButton, spamAction } from './folder-actions.ts';
import { leaving } from './leaving.ts';
import { openMessageWindow } from './message-window.ts';
import { type Count, unreadIn } from './rules/counts.ts';
import { filterMessages, filterText } from './rules/filter.ts';
import { FOLDER_NAMES } from './rules/folders.ts';
import { messageWeek, threadCounts } from './rules/merge.ts';
import type { MailSummary } from './rules/records.ts';
import { secondClicks } from './rules/second-click.ts';
import { state } from './state.ts';

const cards = h('div', { class: 'message-cards', onclick: onCardsClick, onkeydown: onCardsKeydown });
const allCards = () => cards.querySelectorAll<HTMLElement>('.message-card');
/** Stands under the last card while there may be more. */
export const moreButton: HTMLButtonElement = h('button', { class: 'button load-more', type: 'button', tabindex: '-1' }, 'Load more');
const list = h('div', {}, cards, moreButton);
const keepReachable = arrowRows(list, '.message-card, .load-more:not([hidden])');
const loadingRow = h('div', { class: 'loading-row', 'aria-hidden': 'true' }, h('i'), h('i'), h('i'));

const FROM_HERE = new Set(['sent', 'outbox', 'drafts']);
const isSecondClick = secondClicks();
/** `coming`: there is nothing to draw yet. `missing`: its place says why, and a search must not turn that into an empty folder. */
let listIs: 'there' | 'coming' | 'missing' = 'there';
export const isLoading = (): boolean => listIs === 'coming';
export const hasNoList = (): boolean => listIs === 'missing';
/** Cards can be ticked. A button may hold no other control, so meanwhile they are groups. */
let selecting = false;
const cardRole = (): string => (selecting ? 'group' : 'button');
let beside: Count | undefined;
export const countedBeside = (): Count | undefined => beside;
let counted: { messages?: readonly MailSummary[]; threads: Map<string, number> } = { threads: new Map() };

const searchedWords = (): string => services.shell?.searchedWords() ?? '';

/** What the search field lets through: what the person sees, and all that a bulk action may touch. */
export const shownMessages = (filter = searchedWords()): readonly MailSummary[] => filterMessages(state.messages, filter);

export const countMessages = (count: number): string => `${count} ${count === 1 ? 'message' : 'messages'}`;

export function renderMessages(filter = searchedWords()): void {
  if (listIs !== 'there') return;
  const shown = shownMessages(filter);
  showCounts(shown.length, !!filterText(filter));
  showAllTicked(shown);
  if (shown.length === 0) {
    if (filterText(filter)) place(listState('No matching messages', 'Try a different search term.', 'i-search'));
    else place(listState(`${FOLDER_NAMES[state.folder]} is clear`, 'There are no messages in this folder.'));
    return;
  }
  if (counted.messages !== state.messages) counted = { messages: state.messages, threads: threadCounts(state.messages) };
  const today = dayHere();
  drawLongList(cards, shown, {
    group: messageWeek,
    key: ({ id }) => id,
    mark: (message) => `${cardClass(message)} ${state.selectedIds.has(message.id)} ${today} ${threadSize(message)} ${cardWords(message)}`,
    draw: drawCard,
  });
  moreButton.hidden = !state.moreMail || !!filterText(filter);
  place(list);
  keepReachable();
}

/** "All" is ticked as long as every message shown is. */
function showAllTicked(shown = shownMessages()): void {
  $('#selectAll').checked = shown.length > 0 && shown.every(({ id }) => state.selectedIds.has(id));
}

/** Shows that a list is on its way. Nothing of the last one can be opened or moved meanwhile. */
export function showLoading(): void {
  listIs = 'coming';
  state.messages = [];
  $('#folderTitle').textContent = FOLDER_NAMES[state.folder];
  showBulkActions();
  $('#messageTotal').textContent = 'Loading…';
  place(loadingRow);
}

/** `others` are the folder's messages beside these; without it nobody knows how many there are. */
export function showList(messages: MailSummary[], moreMail: boolean, others: Count | undefined): void {
  listIs = 'there';
  beside = others;
  const keepPlace = keepRows($('#messageList'), '.message-card');
  state.messages = messages;
  state.moreMail = moreMail;
  renderMessages();
  keepPlace();
}

/** Shows why there is no list. */
export function showNoList(title: string, reason: string, symbol: IconName, count: string): void {
  listIs = 'missing';
  state.messages = [];
  $('#messageTotal').textContent = count;
  place(listState(title, reason, symbol));
}

/** Puts these into the list's place, and leaves it alone when they stand there already. */
function place(...wanted: HTMLElement[]): void {
  const { children } = $('#messageList');
  if (children.length !== wanted.length || wanted.some((element, index) => children[index] !== element))
    $('#messageList').replaceChildren(...wanted);
}

/** A count that is not known to be true is not shown. */
function showCounts(shown: number, searching: boolean): void {
  const all = searching ? !state.moreMail && beside && shown : beside && shown + beside.all;
  $('#messageTotal').textContent = typeof all === 'number' ? countMessages(all) : '';
  if (state.folder !== 'inbox') return;
  const unread = beside ? unreadIn(state.messages) + beside.unread : 0;
  $('#inboxCount').textContent = String(unread);
  $('#inboxCount').hidden = unread === 0;
}

const threadSize = ({ conversationId = '' }: MailSummary): number => counted.threads.get(conversationId) ?? 0;
const cardClass = ({ id, isRead }: MailSummary): string =>
  `row message-card${isRead ? '' : ' unread'}${id === state.selected?.id ? ' selected' : ''}${leaving.has(id) ? ' leaving' : ''}`;

const words = new WeakMap<MailSummary, string>();
/** What a card says, as one text. */
function cardWords(message: MailSummary): string {
  let text = words.get(message);
  if (text === undefined) {
    const { subject, preview, from, to, receivedAt, sentAt, hasAttachments, importance } = message;
    text = [subject, preview, from?.name, from?.address, addressLine(to), receivedAt || sentAt, hasAttachments, importance].join('\n');
    words.set(message, text);
  }
  return text;
}

const drawnWords = new WeakMap<HTMLElement, string>();
/** A card that is there already keeps its place, the focus and, where it says the same, all that is in it. */
function drawCard(message: MailSummary, old?: HTMLElement): HTMLElement {
  const { id, isRead } = message;
  const card = old ?? h('div', { role: cardRole(), tabindex: '-1', dataset: { messageId: id } });
  const text = `${dayHere()} ${threadSize(message)} ${cardWords(message)}`;
  if (drawnWords.get(card) !== text) card.replaceChildren(...cardParts(message));
  drawnWords.set(card, text);
  card.className = cardClass(message);
  if (id === state.selected?.id) card.setAttribute('aria-current', 'true');
  else card.removeAttribute('aria-current');
  // The assistant walks towards what waits to be read.
  if (isRead) delete card.dataset.ixoInterest;
  else card.dataset.ixoInterest = 'unread-message';
  card.querySelector('input')!.checked = state.selectedIds.has(id);
  return card;
}

function cardParts(message: MailSummary): HTMLElement[] {
  const { subject, preview, waits, from, to, hasAttachments, importance } = message;
  const fromHere = FROM_HERE.has(state.folder);
  const meant = message.waitsFor?.length ? message.waitsFor : to;
  const person = fromHere ? meant[0] : from;
  const people = fromHere ? addressLine(meant) || 'No recipient' : from?.name || from?.address || 'Unknown sender';
  const date = message.receivedAt || message.sentAt;
  const thread = threadSize(message);
  const flags = [
    importance === 'high' && h('span', { class: 'priority' }, 'Priority'),
    thread > 1 && h('span', { class: 'thread-size', title: `${thread} messages in this conversation` }, thread),
    hasAttachments && h('span', { role: 'img', 'aria-label': 'With attachments', title: 'With attachments' }, icon('i-paperclip')),
  ].filter((flag) => flag !== false);
  // The words behind it tell the direction.
  const answers = /^(?:re|fwd?):/i.exec(subject)?.[0] ?? '';
  return [
    h('label', { class: 'message-tick' }, h('input', { type: 'checkbox', tabindex: '-1', 'aria-label': `Select ${subject}` })),
    avatar({ name: person?.name, address: person?.address }),
    h('span', { class: 'visually-hidden unread-word' }, 'Unread'),
    h('span', { class: 'title' }, people),
    h('time', { class: 'time', datetime: date }, formatDate(date)),
    h(
      'span',
      { class: 'about' },
      h('span', { class: 'subject', dir: 'auto' }, answers && h('bdi', {}, answers), subject.slice(answers.length)),
      ...(flags.length > 0 ? [h('span', { class: 'flags' }, flags)] : []),
    ),
    h('span', { class: 'detail', dir: 'auto' }, waits || preview || 'No preview available'),
  ];
}

const cardOf = ({ target }: Event): HTMLElement | null => (target as Element).closest<HTMLElement>('.message-card');

function onCardsClick(event: MouseEvent): void {
  const id = cardOf(event)?.dataset.messageId;
  if (!id) return;
  if (event.target instanceof HTMLInputElement) {
    if (event.target.checked) state.selectedIds.add(id);
    else state.selectedIds.delete(id);
    showAllTicked();
  } else if ((event.target as Element).closest('.message-tick')) {
    // The tick around which it lies hears of it next.
  } else if (isSecondClick(`${state.folder} ${id}`, event.timeStamp)) openMessageWindow(id);
  else void services.mail?.openMessage(id);
}

function onCardsKeydown(event: KeyboardEvent): void {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  const card = cardOf(event);
  if (!card || event.target !== card) return;
  event.preventDefault();
  void services.mail?.openMessage(card.dataset.messageId!);
}

/** Ticks every message that is shown, or none at all. */
export function tickAll(on: boolean): void {
  state.selectedIds = new Set(on ? shownMessages().map(({ id }) => id) : []);
  renderMessages();
}

/** Where a message stands in the list; -1 when it is not shown. */
export const placeOf = (id: string): number => shownMessages().findIndex((message) => message.id === id);

/** Gives the focus to the card at a place, or to the last one. */
export function focusCardAt(place: number): void {
  const all = [...allCards()];
  (all[place] ?? all.at(-1))?.focus({ preventScroll: true });
}

/** What the buttons above the ticked messages do depends on where those are. */
function showBulkActions(): void {
  const { symbol, label } = spamAction(state.folder);
  nameButton($('[data-bulk="spam"]')!, label);
  $('[data-bulk="spam"]')!.replaceChildren(icon(symbol));
  nameButton($('[data-bulk="trash"]')!, deleteLabel(state.folder === 'trash'));
}

const selectingStep = stepWhileOpen(() => setListSelecting(false));

export function setListSelecting(on: boolean): void {
  selecting = on;
  selectingStep(on);
  for (const card of allCards()) card.setAttribute('role', cardRole());
  $('.message-list-panel')!.classList.toggle('selecting', on);
  $('#listSelectButton').textContent = on ? 'Done' : 'Select';
  $('#listSelectButton').setAttribute('aria-pressed', String(on));
  if (on || state.selectedIds.size === 0) return;
  state.selectedIds = new Set();
  renderMessages();
}
