// Loads a folder of one mailbox or of all of them, and goes on asking while the server is still filling it.

import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { pause } from '#page/waiting/pause.ts';
import { mayRetry, retry } from '#page/waiting/retry.ts';
import { newest } from '#ui/newest.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { $ } from './dom.ts';
import {
  countedBeside,
  focusCardAt,
  hasNoList,
  isLoading,
  moreButton,
  renderMessages,
  showList,
  showLoading,
  showNoList,
  shownMessages,
} from './list.ts';
import { combinedMail, workAsHome } from './mailbox.ts';
import { clearReader } from './reader-pane.ts';
import { askAgainUntilWhole } from './rules/ask-again.ts';
import { countBeside, unreadIn } from './rules/counts.ts';
import { type HeldList, mergeLists, reachOfAll } from './rules/merge.ts';
import { listSizes } from './rules/paging.ts';
import type { MailListAnswer } from './rules/records.ts';
import { state } from './state.ts';

const requests = newest();
const sizes = listSizes();

/** A list as its mailboxes gave it. */
interface LoadedList {
  key: string;
  /** Which ones it was asked of, and for how many messages each. */
  mailboxes: string;
  top: number;
  /** What each of them gave, and how far its changes had come by then. */
  parts: Map<string, HeldList>;
  changes: Map<string, number | undefined>;
  /** Mailboxes whose part is not whole yet. */
  unfinished: Set<string>;
}
let shownList: LoadedList | undefined;
/** The last list that was asked for, while it is on its way. */
let coming: (() => boolean) | undefined;
/** Names what is shown: the folder, of one mailbox or of all. */
const listKey = (): string => `${combinedMail() ? 'all-mailboxes' : state.profile}|${state.folder}`;

/** Takes a request number. It counts while nothing newer was asked and the same list is wanted. */
function listRequest(): () => boolean {
  const wanted = requests();
  const key = listKey();
  return () => wanted() && listKey() === key;
}

export async function loadMessages(): Promise<void> {
  workAsHome();
  if (!state.profile) return;
  const current = listRequest();
  state.selected = undefined;
  state.selectedIds = new Set();
  clearReader();
  $('#readerPanel').classList.remove('loading');
  showLoading();
  try {
    await loadAllMailboxes(current, sizes.of(listKey()));
  } catch (failure) {
    if (!current()) return;
    const { message } = failure as Error;
    if (mayRetry(failure)) showNoList('No connection', message, 'i-wifi-off', 'Offline');
    else showNoList('Mailbox unavailable', message, 'i-shield', 'Not connected');
    return;
  }
  if (current()) openNewestBeside();
}

/** Asks for the shown list anew. The list, the reader's place in it and the open message stay, also when nothing comes. */
export async function refreshMessages(): Promise<void> {
  if (isLoading() || hasNoList() || shownList?.key !== listKey()) return loadMessages();
  const current = listRequest();
  $('#refreshButton').ariaBusy = 'true';
  try {
    await loadAllMailboxes(current, sizes.of(listKey()));
    if (current()) openNewestBeside();
  } catch (failure) {
    if (!current()) return;
    toast((failure as Error).message, 'error');
    finishList();
  } finally {
    $('#refreshButton').ariaBusy = null;
  }
}

/** By the changes that the server names now: something has come or gone since the shown list was asked for, a whole mailbox perhaps. */
export const hasNews = (changes: Readonly<Record<string, number>>): boolean =>
  !!shownList &&
  (shownList.key !== listKey() ||
    shownList.mailboxes !== idsOf(askedMailboxes()) ||
    [...shownList.changes].some(([id, shown]) => shown !== undefined && (changes[id] ?? shown) !== shown));

/** Shows what has come meanwhile, without a word: what is open, ticked, read or scrolled to stays. */
export async function showNews(): Promise<void> {
  if (isLoading() || hasNoList()) return;
  const current = listRequest();
  await loadAllMailboxes(current, sizes.of(listKey())).catch(() => current() && finishList());
}

export async function loadMoreMessages(): Promise<void> {
  const pressed = document.activeElement === moreButton;
  const isThere = stillThere();
  const firstNew = shownMessages().length;
  const setBusy = (busy: boolean): void => {
    moreButton.disabled = busy;
    moreButton.ariaBusy = String(busy);
  };
  setBusy(true);
  const top = sizes.grow(listKey());
  const current = listRequest();
  try {
    await loadAllMailboxes(current, top);
    // The button went on to the end of the list; whoever pressed it reads on where the new messages begin.
    if (pressed && current() && isThere()) focusCardAt(firstNew);
  } catch {
    // The list stays as it was, and the button asks again.
    if (!current()) return;
    renderMessages();
    finishList();
  } finally {
    setBusy(false);
  }
}
moreButton.addEventListener('click', () => void loadMoreMessages());

const askedMailboxes = (): readonly HeldList['mailbox'][] =>
  combinedMail() ? state.mailboxes : [state.mailboxes.find(({ id }) => id === state.profile) ?? { id: state.profile }];
const idsOf = (mailboxes: readonly { id: string }[]): string => mailboxes.map(({ id }) => id).join();

/** Shows what the mailboxes answer. Rejects when none of them does. */
async function loadAllMailboxes(current: () => boolean, top: number): Promise<void> {
  const { folder } = state;
  const asked = askedMailboxes();
  const ask = (id: string) => api<MailListAnswer>(`/api/mail?${new URLSearchParams({ profile: id, folder, top: String(top) })}`);
  coming = current;
  const answers = await Promise.allSettled(asked.map(({ id }) => ask(id)));
  if (!current()) return;
  coming = undefined;
  if (answers.every(({ status }) => status === 'rejected')) throw (answers[0] as PromiseRejectedResult).reason;

  const list: LoadedList = { key: listKey(), mailboxes: idsOf(asked), top, parts: new Map(), changes: new Map(), unfinished: new Set() };
  shownList = list;
  for (const [index, answer] of answers.entries()) {
    const mailbox = asked[index]!;
    if (answer.status === 'fulfilled') hold(list, mailbox, answer.value);
    else if (state.messages.some((message) => message.profile === mailbox.id)) hold(list, mailbox, { incomplete: true });
    if (answer.status === 'fulfilled' && !answer.value.incomplete) continue;
    list.unfinished.add(mailbox.id);
    void askAgainUntilWhole({
      ask: () => ask(mailbox.id),
      current,
      take: (later) => {
        if (!later.incomplete) list.unfinished.delete(mailbox.id);
        hold(list, mailbox, later);
        show(list);
      },
      wait: pause,
    });
  }
  show(list);
}

/** Takes what a mailbox answered into a list. */
function hold({ parts, changes }: LoadedList, mailbox: HeldList['mailbox'], { messages = [], ...answer }: MailListAnswer): void {
  const there = new Set(messages.map(({ id }) => id));
  changes.set(mailbox.id, answer.changes);
  // Somebody may have read it here while the list was on its way.
  const read = new Set(state.messages.flatMap(({ id, isRead }) => (isRead ? id : [])));
  for (const message of messages) message.isRead ||= read.has(message.id);
  // What is shown already stays until the whole list says that it has gone.
  const stays = answer.incomplete ? state.messages.filter((message) => message.profile === mailbox.id && !there.has(message.id)) : [];
  parts.set(mailbox.id, { ...answer, mailbox, messages: [...messages, ...stays] });
}

function show({ parts, top, unfinished }: LoadedList): void {
  const lists = [...parts.values()];
  const { shown, later } = reachOfAll(mergeLists(lists), lists, top);
  const beside = unfinished.size > 0 ? undefined : countBeside(lists, top);
  showList(
    shown,
    lists.some(({ messages }) => messages.length >= top),
    beside && { all: beside.all + later.length, unread: beside.unread + unreadIn(later) },
  );
  services.composer?.rememberMessageRecipients?.(state.messages);
}

/** Whatever ended the questions for a list that was not whole, or still on its way: the rest of it comes all the same. */
function finishList(wasComing = false): void {
  if (!shownList?.unfinished.size && !wasComing) return;
  const current = listRequest();
  void retry(() => loadAllMailboxes(current, sizes.of(listKey()))).catch(() => {});
}

/**
 * Takes messages that have left the folder out of the list. Lists that are still on their way are late from now on: they could
 * bring them back.
 */
export function dropFromList(ids: readonly string[]): void {
  const gone = new Set(ids);
  const left = state.messages.filter(({ id }) => !gone.has(id));
  if (isLoading() || hasNoList() || (left.length === 0 && state.moreMail)) {
    void loadMessages();
    return;
  }
  const wasComing = !!coming?.();
  requests();
  for (const id of gone) state.selectedIds.delete(id);
  showList(left, !!state.moreMail, countedBeside());
  finishList(wasComing);
}

/** Where the reader stands beside the list, it shows the newest message, which stays unread. */
function openNewestBeside(): void {
  const [first] = state.messages;
  if (!first || state.selected) return;
  const list = $('.message-list-panel')!.getBoundingClientRect();
  const reader = $('#readerPanel').getBoundingClientRect();
  if (list.width > 0 && reader.width > 0 && reader.left >= list.right - 1) void services.mail?.openMessage(first.id, { peek: true });
}
