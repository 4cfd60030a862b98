// The open conversation on screen. What somebody reads stays where it is, and what plays goes on, while messages come, change and go.

import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { dayHere, zone } from '#page/rules/local-format.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { OPEN_POPOVER } from '#windows/keyboard/free-escape.ts';
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import { phone } from '../phone.ts';
import { chatPlace, placeQuery } from '../place.ts';
import { dayName } from '../rules/chat-times.ts';
import {
  firstOf,
  messagesOf,
  NO_CONVERSATION,
  type Run,
  runsOf,
  withLatest,
  withMessage,
  withPageBefore,
  withQuotes,
} from '../rules/conversation-model.ts';
import { isGroupKey } from '../rules/conversations.ts';
import { hasOwnWords } from '../rules/message-kinds.ts';
import { messageMarks } from '../rules/message-marks.ts';
import { own } from '../rules/message-text.ts';
import type { ChatMessage, ChatPage } from '../rules/records.ts';
import { state } from '../state.ts';
import { composerState } from '../writing/draft-bar.ts';
import { mend, messageNode } from './message-node.ts';
import { goToFoot, readingPlace, returnAbove, returnTo } from './reading-place.ts';
import { forgetStatus } from './status.ts';

/** So near to the top, the messages before are asked for. */
const TOP = 60;

let conversation = NO_CONVERSATION;
/** The conversation whose older messages are on their way. */
let loading = '';
let reachRows = (): void => {};

/** Somebody was last at the messages themselves: what they sent a while ago arrives without taking them to the foot. */
let isReading = false;

/** When the latest message on screen was sent. */
export const latestShown = (): string => messagesOf(conversation).at(-1)?.sentAt ?? '';

export function renderConversation(latest: readonly ChatMessage[], { more = false } = {}): void {
  composerState();
  const key = `${state.profile} ${state.messageTarget}`;
  const isOpened = conversation.key !== key;
  if (isOpened) forgetStatus();
  const newest = latest.at(-1);
  const isOwnNew = !!newest && newest.id !== conversation.latest.at(-1)?.id && own(newest, state);
  // A chat that opens begins at its foot, wherever the last one was read.
  const place = isOpened ? undefined : readingPlace();
  conversation = withLatest(conversation, { key, latest, more });
  // A chat that was just opened is empty until its messages are there.
  $('#teamMessageList').ariaBusy = String(isOpened && latest.length === 0 && chatPlace().target !== '');
  draw();
  if ((isOwnNew && !isReading) || !place?.anchor) goToFoot();
  else returnTo(place);
}

/** Loads the messages before the first one, once somebody has scrolled up to it. */
async function loadOlder(): Promise<void> {
  const first = firstOf(conversation);
  const place = chatPlace();
  if (!place.target || !first || !conversation.more || loading === place.key || $('#teamMessageList').scrollTop > TOP) return;
  loading = place.key;
  try {
    const page = await api<ChatPage>(`/api/messages?${placeQuery(place)}&before=${encodeURIComponent(first.id)}`);
    // The conversation may have begun afresh meanwhile, after a gap.
    if (!place.isOpen() || firstOf(conversation)?.id !== first.id) return;
    const reading = readingPlace();
    conversation = withPageBefore(conversation, page);
    draw();
    returnAbove(reading);
  } catch (failure) {
    if (place.isOpen()) toast((failure as Error).message, 'error');
  } finally {
    if (loading === place.key) loading = '';
  }
}

/** Shows a message as it stands now, wherever in the conversation, or takes it out. */
export function replaceMessage(id: string, message: ChatMessage | undefined): void {
  const place = readingPlace();
  conversation = withMessage(conversation, id, message);
  draw();
  returnTo(place);
}

export const shownWith = (message: ChatMessage): readonly ChatMessage[] =>
  runsOf(messagesOf(conversation), phone()).find(({ messages }) => messages.some(({ id }) => id === message.id))?.messages ?? [message];

/** What both sides wrote last. It isn't read from the page, which the browser may have translated. */
export function lastWords(most: number): { own: string[]; others: string[] } {
  const written = messagesOf(conversation).filter(hasOwnWords);
  const of = (isOwn: boolean): string[] =>
    written
      .filter((message) => own(message, state) === isOwn)
      .slice(-most)
      .map(({ body }) => body.trim());
  return { own: of(true), others: of(false) };
}

/** Draws again what is known, in another layout say. */
export function redraw(): void {
  const place = readingPlace();
  draw();
  returnTo(place);
}

const DAY_LOOK_MS = 60_000;
let drawnOn = '';
/** Today's messages are yesterday's when the day is over. */
const followDay = (): void => {
  if (drawnOn !== dayHere()) redraw();
};

type Item = Run | { day: string; key: string };

function draw(): void {
  drawnOn = dayHere();
  const list = $('#teamMessageList');
  const group = isGroupKey(state.messageTarget);
  const messages = withQuotes(messagesOf(conversation));
  list.classList.toggle('has-earlier', conversation.more);
  list.classList.toggle('is-group', group);
  const items = runsOf(messages, phone()).flatMap((run): Item[] =>
    run.startsDay ? [{ day: dayName(run.messages[0]!.sentAt), key: `day ${run.key}` }, run] : [run],
  );
  drawList(list, items, {
    key: ({ key }) => key,
    mark: (item) =>
      'day' in item ? item.day : [contentMark(item, group), messageMarks(item.messages), item.startsTurn, item.endsTurn].join(),
    draw: (item, old) => ('day' in item ? h('div', { class: 'chat-day' }, item.day) : bubble(item, group, old)),
  });
  reachRows();
  const { chosenMessage } = state;
  if (!chosenMessage) return;
  state.chosenMessage = messages.find(({ id }) => id === chosenMessage.id);
  messenger.showChosenMessage();
}

const contents = new WeakMap<HTMLElement, string>();

/** Changes with everything in a bubble that cannot be mended while a film or a voice message plays in it. */
function contentMark({ messages }: Run, group: boolean): string {
  const [{ deletedAt, editedAt, invitation, replyTo }] = messages as [ChatMessage];
  const { status, statusText, when, picture } = (invitation && state.meetingInvitations.get(invitation.id)) ?? {};
  return [
    state.profile,
    zone(),
    group,
    messages.map(({ id }) => id).join(' '),
    deletedAt,
    editedAt,
    replyTo?.text,
    status,
    statusText,
    when,
    picture,
  ].join();
}

/** Somebody picks another time for an invitation whose picture has just come. */
function keepTime(old: HTMLElement, node: HTMLElement): void {
  const field = old.querySelector('.invitation-actions > input');
  if (field) node.querySelector('.invitation-actions')?.prepend(field);
}

function bubble(run: Run, group: boolean, old: HTMLElement | undefined): HTMLElement {
  const { messages, startsTurn, endsTurn } = run;
  const [message] = messages as [ChatMessage];
  const options = { run: messages, face: endsTurn };
  const content = contentMark(run, group);
  const isKept = old && contents.get(old) === content;
  if (isKept) mend(old, message, group, options);
  const node = isKept ? old : messageNode(message, group, options);
  if (old && !isKept) keepTime(old, node);
  contents.set(node, content);
  node.classList.toggle('starts-turn', startsTurn);
  return node;
}

export function installConversation(): void {
  const list = $('#teamMessageList');
  reachRows = arrowRows(list, 'article', { isNewestLast: true });
  // At the very top nothing scrolls any more.
  for (const kind of ['scroll', 'wheel', 'touchmove', 'keydown'] as const)
    list.addEventListener(kind, () => void loadOlder(), { passive: true });
  for (const kind of ['pointerdown', 'keydown', 'wheel'] as const)
    document.addEventListener(
      kind,
      ({ target }) => {
        isReading = list.contains(target as Node);
      },
      { capture: true, passive: true },
    );
  setInterval(followDay, DAY_LOOK_MS);
  document.addEventListener('visibilitychange', followDay);
  const choose = (target: Element): void => {
    const article = target.closest<HTMLElement>('#teamMessageList > article:not(.is-deleted)');
    const message = article && messagesOf(conversation).find(({ id }) => id === article.dataset.messageId);
    // A sticker that opens nothing is all there is of its message.
    if (message && !target.closest('a, button:not(.is-still), video, audio, iframe, input')) messenger.chooseMessage(message);
  };
  list.addEventListener('click', ({ target }) => choose(target as Element));
  // On a phone there is hardly any room beside a menu or the assistant's panel but messages: a tap there only closes it.
  let open: Element | null;
  const noteOpen = ({ pointerType }: PointerEvent): void => {
    open = pointerType === 'touch' ? document.querySelector(OPEN_POPOVER) : null;
  };
  const onlyClose = (press: MouseEvent): void => {
    const isClosed = open && !open.matches(':popover-open');
    // What a key presses next comes without a finger.
    open = null;
    if (!isClosed) return;
    press.preventDefault();
    press.stopPropagation();
  };
  list.addEventListener('pointerdown', noteOpen, { capture: true });
  list.addEventListener('click', onlyClose, { capture: true });
  list.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || !(event.target as Element).matches('article')) return;
    event.preventDefault();
    choose(event.target as Element);
  });
}
