// The chat list.

import { withoutTurns } from '#page/drawing/format.ts';
import { listState } from '#page/drawing/list-state.ts';
import { COCKPIT_PART } from '#page/page-flags.ts';
import { searchable } from '#page/rules/searchable.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { keepRows } from '#ui/keep-rows.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { wakeDesk } from '../column/wake.ts';
import { followMailbox } from '../conversation/backgrounds.ts';
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import { callLog, refreshCalls } from '../office-calls/call-log.ts';
import { isHandset } from '../phone.ts';
import type { OrderedChat } from '../rules/chat-order.ts';
import { countText, type LastWords, lastWords, shownChats, waitingElsewhere } from '../rules/chat-rows.ts';
import { rowTime } from '../rules/chat-times.ts';
import { shownName } from '../rules/new-chat.ts';
import type { CallLogEntry, ChatEntry } from '../rules/records.ts';
import { actionsOf } from '../rules/row-actions.ts';
import { state } from '../state.ts';
import { leftWords } from '../writing/unsent.ts';
import { type Arranged, arrangedChats } from './arranged.ts';
import { drawNew } from './new-chat.ts';
import { nobodyFound } from './nobody-found.ts';
import { act } from './row-actions.ts';
import { installRowGestures } from './row-gestures.ts';
import { mustWait, slider } from './row-slide.ts';

/** Rows are made as somebody scrolls down to them: a search can find thousands. */
const AT_ONCE = 60;
let drawnRows = AT_ONCE;
let drawnNeedle = '';
let showArchived = false;
let reachRows = (): void => {};

interface Row extends OrderedChat {
  words?: LastWords;
  time: string;
}
type Item = Row | { archivedCount: number };

let listed: readonly OrderedChat[] = [];
/** The chats of the list, also those further down that are not drawn yet. */
export const listedChats = (): ChatEntry[] => listed.map(({ entry }) => entry);

export function installChatList(): void {
  const list = $('#chatContactList');
  reachRows = arrowRows(list, '.chat-contact');
  installRowGestures({ arranged, drawAgain: renderChatList });
  list.addEventListener('scroll', () => {
    if (list.scrollHeight - list.scrollTop - list.clientHeight > list.clientHeight) return;
    if (list.childElementCount < drawnRows) return;
    drawnRows += AT_ONCE;
    renderChatList();
  });
}

const arranged = (): Arranged => arrangedChats(renderChatList);

/** Chats that still change their places would open another one than was pressed. */
const isComing = (): boolean => state.chatsRead === undefined || (state.chatsRead && arranged().hasFailed === undefined);

export function renderChatList(): void {
  followMailbox();
  if (mustWait()) return;
  refreshCalls(renderChatList);
  const { pins, archived } = arranged();
  const entries = messenger.chatEntries();
  showOpenChat(entries);
  const needle = searchable(messenger.chatSearch().trim());
  const isNew = needle !== drawnNeedle;
  if (isNew) {
    drawnNeedle = needle;
    drawnRows = AT_ONCE;
    $('#chatContactList').scrollTop = 0;
  }
  const latest = state.messageLatest;
  const matches = messenger.chatEntryMatches;
  const left = leftWords();
  const waiting = state.waitingChat;
  const shown = shownChats({ entries, latest, pins, archived, showArchived, left, waiting, needle, matches });
  const { chats, archivedCount, showsArchived } = shown;
  if (showArchived !== showsArchived) openArchive(showsArchived);

  const waits = !needle && isComing();
  listed = waits ? [] : steady(chats);
  const items: Item[] = rowsOf(listed.slice(0, drawnRows), entries, left);
  if (!needle && !waits && archivedCount > 0) items.unshift({ archivedCount });
  const keepPlace = keepRows($('#chatContactList'), '.chat-contact');
  drawList($('#chatContactList'), items, {
    key: (item) => ('entry' in item ? item.entry.key : 'archived'),
    mark: (item) => ('entry' in item ? rowMark(item) : `${item.archivedCount} ${showArchived}`),
    draw: (item) => ('entry' in item ? chatRow(item) : archivedRow(item.archivedCount)),
  });
  keepPlace();
  reachRows();
  $('#chatListState').replaceChildren(...(items.length > 0 ? [] : [whyEmpty(needle, isNew)]));
  $('#chatForwardBar').hidden = !state.forwarding;
  $('#chatContacts').classList.toggle('is-forwarding', !!state.forwarding);
  const back = document.querySelector('#chatBackCount');
  if (back) back.textContent = waitingElsewhere(latest, state.chatEntry?.key);
  if (COCKPIT_PART) wakeDesk(latest);
  drawNew(false);
}

/** Where each chat stands while a message waits for the one that it goes to. */
const places = new Map<string, number>();

/** One press sends a message on: news that came just before it would else lay another chat under the finger. */
function steady(chats: readonly OrderedChat[]): readonly OrderedChat[] {
  if (!state.forwarding) {
    places.clear();
    return chats;
  }
  for (const { entry } of chats) if (!places.has(entry.key)) places.set(entry.key, places.size);
  return chats.toSorted((one, other) => places.get(one.entry.key)! - places.get(other.entry.key)!);
}

/** The open chat follows the list, such as when a face has come or somebody got another name or address. */
function showOpenChat(entries: readonly ChatEntry[]): void {
  const before = state.chatEntry;
  const now = before && entries.find(({ key }) => key === before.key);
  if (!now || now === before) return;
  state.chatEntry = now;
  if (now.face !== before.face || shownName(now) !== shownName(before))
    messenger.renderChatAvatar($('#chatHeadAvatar'), { name: now.name, face: now.face, group: now.kind === 'group' });
  $('#chatHeadName').textContent = shownName(now);
  if (now.kind !== before.kind || now.email !== before.email || now.phone !== before.phone) messenger.showWays(now);
}

function whyEmpty(needle: string, isNew: boolean): HTMLElement {
  if (needle && state.chatsRead) return nobodyFound(isNew);
  if (isComing()) return h('p', { class: 'chat-list-loading' }, 'Loading chats…');
  if (state.chatsRead) return listState('No chats yet', 'Search for somebody to write to.', 'i-message-square');
  return listState('No chats to show', 'They could not be loaded.', 'i-message-square', messenger.loadMessageLatest);
}

function rowsOf(chats: readonly OrderedChat[], entries: readonly ChatEntry[], left: ReadonlyMap<string, string>): Row[] {
  const calls = new Map<string, CallLogEntry>();
  for (const call of callLog()) if (!calls.has(call.key)) calls.set(call.key, call);
  const names = namesOf(entries);
  return chats.map((chat): Row => {
    const { entry, last } = chat;
    const unsent = left.get(entry.key);
    const words =
      unsent === undefined
        ? last && lastWords(entry.key, last, calls.get(entry.key), (profile) => names.get(profile))
        : { text: `Not sent: ${unsent}`, at: last?.sentAt ?? '', missed: true };
    return { ...chat, words, time: rowTime(words?.at) };
  });
}

let namesFrom: readonly ChatEntry[] = [];
let names = new Map<string | undefined, string>();

/** What each mailbox is called here. */
function namesOf(entries: readonly ChatEntry[]): Map<string | undefined, string> {
  if (namesFrom !== entries) {
    namesFrom = entries;
    names = new Map(entries.map(({ profileId, nickname, name }) => [profileId, nickname || name]));
  }
  return names;
}

const isOpen = ({ key }: ChatEntry): boolean => state.chatEntry?.key === key;
/** Messages are passed on to members and groups only. */
const isOut = ({ kind }: ChatEntry): boolean => !!state.forwarding && (kind === 'contact' || kind === 'former');

function rowMark({ entry, last, words, time }: Row): string {
  const { name, nickname, face } = entry;
  const offers = actionsOf(entry, arranged()).map(({ label }) => label);
  return JSON.stringify([name, nickname, face, offers, last?.unread, last?.online, words, time, isOpen(entry), isOut(entry)]);
}

function chatRow({ entry, last, pin, words, time }: Row): HTMLElement {
  const { key, kind, name, nickname, face } = entry;
  const unread = last?.unread ?? 0;
  const picture = h('span', { class: 'avatar chat-avatar' });
  messenger.renderChatAvatar(picture, { name, face, group: kind === 'group' });
  const button = h(
    'button',
    {
      class: `row chat-contact chat-contact-${kind}${unread > 0 ? ' has-unread' : ''}${words ? '' : ' is-unwritten'}`,
      type: 'button',
      tabindex: -1,
      'aria-current': isOpen(entry) && 'true',
      disabled: isOut(entry),
      dataset: { chatKey: key },
      onclick: () => void messenger.selectChat(entry),
    },
    h('span', { class: 'chat-face' }, picture, last?.online && h('i', { role: 'img', 'aria-label': 'online', title: 'online' })),
    h('span', { class: 'title' }, nickname || name),
    words && h('time', { class: 'time', datetime: words.at }, time),
    words && h('span', { class: `detail${words.missed ? ' chat-row-missed' : ''}` }, withoutTurns(words.text)),
    h(
      'span',
      { class: 'chat-row-marks' },
      pin >= 0 && h('i', { class: 'chat-row-pin-room' }),
      unread > 0 && h('span', { class: 'badge', 'aria-label': `${unread} unread` }, countText(unread)),
    ),
  );
  const item = h('li', { class: pin >= 0 ? 'is-pinned' : '' }, button, pinButton(entry, pin >= 0, unread));
  if (isHandset()) slider(item, entry, actionsOf(entry, arranged()));
  return item;
}

function pinButton(entry: ChatEntry, isPinned: boolean, unread: number): HTMLElement {
  const label = isPinned ? 'Unpin' : 'Pin to the top';
  const button = h(
    'button',
    { class: 'chat-row-pin', type: 'button', tabindex: -1, title: label, 'aria-label': label, 'aria-pressed': String(isPinned) },
    icon('i-pin'),
  );
  // It stands beside the count.
  button.style.setProperty('--signs', String(unread > 0 ? countText(unread).length : 0));
  button.addEventListener('click', (event) => {
    event.stopPropagation();
    void act(entry, { action: 'pin', isOn: isPinned });
  });
  return button;
}

const archiveStep = stepWhileOpen(() => {
  openArchive(false);
  renderChatList();
});

function openArchive(on: boolean): void {
  showArchived = on;
  archiveStep(on);
}

function archivedRow(count: number): HTMLElement {
  const press = (): void => {
    openArchive(!showArchived);
    renderChatList();
  };
  return h(
    'li',
    { class: 'chat-archived' },
    h(
      'button',
      {
        id: 'chatArchivedRow',
        class: 'row chat-contact chat-archived-row',
        type: 'button',
        tabindex: -1,
        'aria-expanded': String(showArchived),
        onclick: press,
      },
      h('span', { class: 'chat-face' }, icon('i-archive')),
      h('span', { class: 'title' }, 'Archived'),
      !showArchived && h('span', { class: 'time' }, String(count)),
    ),
  );
}
