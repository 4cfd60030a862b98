// New chat: everybody who can be written to, at a letter's touch.

import { announceFound } from '#page/drawing/announce.ts';
import { searchable } from '#page/rules/searchable.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { isLetter } from '#ui/is-command.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import { callLog } from '../office-calls/call-log.ts';
import { writesByTouch } from '../phone.ts';
import { byLetter, frequentPeople, INDEX, letterFrom, sharedNames, shownName } from '../rules/new-chat.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';
import { groupTools } from './group-tools.ts';
import { meetJoined, nobodyFound, nobodyMark } from './nobody-found.ts';
import { openFoundByKeys } from './open-found.ts';

interface Sheet {
  opener: HTMLButtonElement;
  sheet: HTMLElement;
  search: HTMLInputElement;
  body: HTMLElement;
  ways: HTMLElement;
  pick: HTMLElement;
  people: HTMLElement;
  index: HTMLElement;
  grouping: HTMLElement;
  showTicks(): void;
}

let made: Sheet | undefined;
let reachPeople = (): void => {};
let marks = '';
/** Below these names stands who is meant. */
let shared = new Set<string>();

export function installNewChat(): void {
  const opener = h(
    'button',
    { class: 'icon-button chat-new-open', type: 'button', title: 'New chat', 'aria-label': 'New chat', 'aria-expanded': 'false' },
    icon('i-plus'),
  );
  const find = 'Find by name, nickname, email or number';
  const search = h('input', {
    class: 'chat-new-find',
    type: 'search',
    placeholder: 'Search',
    'aria-label': find,
    title: find,
    autocomplete: 'off',
  });
  const way = (symbol: IconName, label: string, action: () => void): HTMLElement =>
    h('button', { class: 'chat-new-way', type: 'button', title: label, onclick: action }, icon(symbol), h('span', {}, label));
  const grouping = way('i-users', 'New group', () => showGrouping(!isGrouping()));
  grouping.ariaPressed = 'false';
  const ways = h(
    'div',
    { class: 'chat-new-ways' },
    way('i-link', 'Invite by link', inviteByLink),
    grouping,
    way('i-user-plus', 'New contact', () => {
      newChat(false);
      messenger.newContact();
    }),
  );
  const people = h('div', { class: 'chat-new-people' });
  const { tools, showTicks } = groupTools({ close: () => newChat(false) });
  const pick = h('div', { class: 'chat-new-pick' }, tools);
  const body = h('div', { class: 'chat-new-body' }, ways, pick, people);
  const index = h(
    'nav',
    { class: 'chat-new-index', 'aria-label': 'Letters' },
    INDEX.map((letter) => h('button', { type: 'button', tabindex: -1, dataset: { letter } }, letter)),
  );
  const close = h('button', { class: 'icon-button chat-new-close', type: 'button', title: 'Close', 'aria-label': 'Close' }, icon('i-x'));
  const sheet = h(
    'section',
    { id: 'chatNew', class: 'chat-new', 'aria-label': 'New chat', hidden: true },
    h('header', { class: 'chat-new-head' }, h('h2', {}, 'New chat'), close),
    h('span', { class: 'search' }, icon('i-search'), search),
    h('div', { class: 'chat-new-main' }, body, index),
  );
  made = { opener, sheet, search, body, ways, pick, people, index, grouping, showTicks };
  $('#chatMe').after(opener);
  $('#chatContacts').append(sheet);

  opener.addEventListener('click', () => newChat(!!sheet.hidden));
  close.addEventListener('click', leave);
  search.addEventListener('input', () => drawNew(true));
  openFoundByKeys(search, () => byLetter(foundPeople()).flatMap((group) => group.people), choose, leadToPeople);
  // Where a name means several, Tab leads to them. Whoever only writes on there would open the first one with their next blank.
  people.addEventListener('keydown', (event) => {
    if (!isLetter(event)) return;
    search.focus({ preventScroll: true });
    search.select();
  });
  sheet.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    leave();
  });
  reachPeople = arrowRows(people, '.chat-new-person');
  followLetters(index);
}

function leave(): void {
  newChat(false);
  made?.opener.focus();
}

const isGrouping = (): boolean => made!.sheet.classList.contains('is-grouping');

/** With New group on, people are ticked instead of opened. */
function showGrouping(on: boolean): void {
  made!.grouping.ariaPressed = String(on);
  made!.sheet.classList.toggle('is-grouping', on);
  drawNew(true);
}

function pickChanged(): void {
  for (const tick of made!.people.querySelectorAll<HTMLElement>('.chat-row-tick'))
    tick.ariaPressed = String(state.chatTicked.has(tick.dataset.profile!));
  document.dispatchEvent(new Event('zunt-chat-pick'));
}

const sheetStep = stepWhileOpen(() => newChat(false));

export function newChat(open: boolean): void {
  if (!made) return;
  const { sheet, opener, search, people } = made;
  sheet.hidden = !open;
  opener.setAttribute('aria-expanded', String(open));
  $('#chatContacts').classList.toggle('is-new', open);
  sheetStep(open);
  if (!open) {
    people.replaceChildren();
    // Nobody stays ticked unseen.
    if (state.chatTicked.size > 0) {
      state.chatTicked = new Set();
      pickChanged();
    }
    return;
  }
  search.value = '';
  void meetJoined();
  showGrouping(false);
  if (!writesByTouch()) search.focus({ preventScroll: true });
}

const leadToPeople = (): void => made!.people.querySelector<HTMLElement>('.chat-new-person')?.focus();

/** Several people of one name are told apart here. */
export function askWhichOne(name: string): void {
  newChat(true);
  made!.search.value = name;
  drawNew(true);
  leadToPeople();
}

/** The server answers with the page of the invitation, which takes this one's place. */
function inviteByLink(): void {
  const form = h('form', { method: 'post', action: '/chatixo/invite', hidden: true });
  document.body.append(form);
  form.submit();
}

/** Everybody whom the search lets through. */
function foundPeople(): ChatEntry[] {
  const needle = searchable(made!.search.value.trim());
  const isListed = ({ kind }: ChatEntry): boolean => kind === 'member' || (kind === 'contact' && !isGrouping());
  return messenger.chatEntries().filter((entry) => isListed(entry) && messenger.chatEntryMatches(entry, needle));
}

/** Draws the people when something of them changed, or `again` from the top. */
export function drawNew(again: boolean): void {
  if (!made || made.sheet.hidden) return;
  const { search, body, ways, people, index } = made;
  // Another chat may stand beside it now.
  made.showTicks();
  const needle = search.value.trim();
  const found = foundPeople();
  const frequent = needle ? [] : frequentPeople(found, state.messageLatest, callLog());
  const now = [
    needle,
    isGrouping(),
    !!state.forwarding,
    found.length === 0 && nobodyMark(),
    ...frequent.map(({ key }) => key),
    '|',
    ...found.flatMap((entry) => [entry.key, shownName(entry), entry.face]),
  ].join();
  if (!again && now === marks) return;
  marks = now;
  shared = sharedNames(found);
  const groups = byLetter(found);
  near ??= watchSections(body);
  const top = again ? 0 : body.scrollTop;
  people.replaceChildren(
    ...(frequent.length > 0 ? [section('Frequently contacted', frequent)] : []),
    ...groups.map((group) => section(group.letter, group.people, group.letter)),
    ...(found.length === 0 ? [nobodyFound(again)] : []),
  );
  // Tab may lead to them at once.
  if (needle) drawPeople(people.firstElementChild!);
  reachPeople();
  announceFound(search.value, found.length);
  ways.hidden = !!needle;
  index.hidden = !!needle || groups.length < 2;
  body.scrollTop = top;
}

/** More than fit on a screen. The others of a letter come in the next frames, so that no key waits for them. */
const AT_ONCE = 40;

/** The people of a letter are drawn when it comes near: among thousands, most are never seen. */
const waiting = new WeakMap<Element, () => void>();
let near: IntersectionObserver | undefined;
const watchSections = (root: Element): IntersectionObserver =>
  new IntersectionObserver(
    (seen) => {
      for (const { target, isIntersecting } of seen) if (isIntersecting) drawPeople(target);
    },
    { root, rootMargin: '800px' },
  );

function drawPeople(part: Element): void {
  near?.unobserve(part);
  const draw = waiting.get(part);
  waiting.delete(part);
  draw?.();
}

function section(title: string, people: readonly ChatEntry[], letter?: string): HTMLElement {
  const list = h('ol');
  const part = h('section', { dataset: letter ? { letter } : {} }, h('h3', {}, title), list);
  part.style.setProperty('--rows', String(people.length));
  const draw = (from = 0): void => {
    const next = from + AT_ONCE;
    list.append(...people.slice(from, next).map(person));
    reachPeople();
    part.classList.toggle('is-coming', next < people.length);
    if (next < people.length) requestAnimationFrame(() => part.isConnected && draw(next));
  };
  // The few at the top are seen first.
  if (!letter) draw();
  else {
    // It has its height from the start: a jump to a letter would else end further down.
    part.classList.add('is-coming');
    waiting.set(part, draw);
    near?.observe(part);
  }
  return part;
}

function person(entry: ChatEntry): HTMLElement {
  const name = shownName(entry);
  const picture = h('span', { class: 'avatar chat-avatar' });
  messenger.renderChatAvatar(picture, { name, face: entry.face });
  const tick = isGrouping() && tickOf(entry, name);
  const disabled = !!state.forwarding && entry.kind === 'contact';
  const button = h(
    'button',
    { class: 'row chat-new-person', type: 'button', tabindex: -1, disabled, dataset: { chatKey: entry.key }, onclick: () => choose(entry) },
    picture,
    h('span', { class: 'title' }, name),
    shared.has(name) && h('span', { class: 'detail' }, entry.detail),
  );
  return h('li', { class: tick ? 'has-tick' : undefined }, button, tick);
}

/** Opens the chat with somebody, or ticks them for a group. */
function choose(entry: ChatEntry): void {
  if (isGrouping()) turnTick(entry);
  else {
    newChat(false);
    void messenger.selectChat(entry);
  }
}

function turnTick({ profileId = '' }: ChatEntry): void {
  if (!state.chatTicked.delete(profileId)) state.chatTicked.add(profileId);
  pickChanged();
}

function tickOf(entry: ChatEntry, name: string): HTMLElement {
  const { profileId = '' } = entry;
  return h(
    'button',
    {
      class: 'chat-row-tick',
      type: 'button',
      'aria-label': `Tick ${name}`,
      'aria-pressed': String(state.chatTicked.has(profileId)),
      dataset: { profile: profileId },
      onclick: () => turnTick(entry),
    },
    icon('i-check'),
  );
}

/** A finger drawn along the letters runs through the names. */
function followLetters(index: HTMLElement): void {
  const jump = (at: Element | null): void => {
    const letter = at?.closest<HTMLElement>('.chat-new-index > button')?.dataset.letter;
    if (!letter || !made) return;
    const { body, pick, people } = made;
    const parts = [...people.querySelectorAll<HTMLElement>(':scope > [data-letter]')];
    const wanted = letterFrom(
      letter,
      parts.map(({ dataset }) => dataset.letter!),
    );
    const part = parts.find(({ dataset }) => dataset.letter === wanted);
    if (part) drawPeople(part);
    // What can be done with the ticked people stays at the top.
    if (part) body.scrollTop += part.getBoundingClientRect().top - body.getBoundingClientRect().top - pick.offsetHeight;
  };
  index.addEventListener('pointerdown', (event) => {
    index.setPointerCapture(event.pointerId);
    jump(document.elementFromPoint(event.clientX, event.clientY));
  });
  index.addEventListener('pointermove', ({ pointerId, clientX, clientY }) => {
    if (index.hasPointerCapture(pointerId)) jump(document.elementFromPoint(clientX, clientY));
  });
  index.addEventListener('click', ({ target }) => jump(target as Element));
}
