// One message as a bubble.
import { formatDate } from '#page/drawing/format.ts';
import { h } from '#ui/h.ts';
import { messenger } from '../given.ts';
import { clock } from '../rules/chat-times.ts';
import { isPicture, own, pictureOnly, senderColour, spokenWords } from '../rules/message-text.ts';
import type { ChatMessage } from '../rules/records.ts';
import { state } from '../state.ts';
import { albumOf } from './album.ts';
import { filesOf } from './files.ts';
import { contentOf } from './message-kinds.ts';
import { quoteOf } from './quote.ts';
import { reactionsOf } from './reactions.ts';
import { ticks } from './ticks.ts';

interface BubbleOptions {
  /** What the bubble stands for: several messages for an album of pictures sent one after the other. */
  run?: readonly ChatMessage[];
  /** It carries its sender's face. */
  face?: boolean;
}

/** `group` tells that others read along, so that messages name their senders. */
export function messageNode(message: ChatMessage, group: boolean, { run = [message], face = false }: BubbleOptions = {}): HTMLElement {
  const isOwn = own(message, state);
  const names = message.fromBank || (group && !isOwn);
  const article = h('article', { class: isOwn ? 'own' : '', tabindex: -1, dataset: { messageId: message.id } });
  if (run.length > 1) Object.assign(article.dataset, { messageIds: run.map(({ id }) => id).join(' '), lastId: run.at(-1)!.id });
  if (names) article.style.setProperty('--sender', senderColour(message.senderProfileId || message.sender || ''));

  if (message.deletedAt) {
    article.classList.add('is-deleted');
    article.append(h('p', {}, isOwn ? 'You deleted this message' : 'This message was deleted'));
  } else {
    const header = [
      names && h('strong', { class: 'chat-sender' }, message.sender || 'Team member'),
      message.forwarded && h('small', { class: 'chat-forwarded' }, 'Forwarded'),
      message.replyTo && quoteOf(message.replyTo),
    ].filter((part) => part instanceof Node);
    article.append(...contentOf(message, article, header, filesIn(message, run, article)));
  }
  // One Tab reaches the conversation, the arrows each message; only there its own controls are stops.
  for (const control of article.querySelectorAll<HTMLElement>('a, button, input, video, audio, iframe')) control.tabIndex = -1;
  mend(article, message, group, { run, face });
  return article;
}

/** Brings what can change under a playing sound or film up to date: reactions, the time, the ticks, the face. */
export function mend(article: HTMLElement, message: ChatMessage, group: boolean, { run = [message], face = false }: BubbleOptions): void {
  const isOwn = own(message, state);
  const words = spokenWords(run, state.meetingInvitations);
  article.ariaLabel = `${isOwn ? 'You' : message.sender || 'Team member'}: ${words}, ${clock(run.at(-1)!.sentAt)}`;
  for (const old of article.querySelectorAll(':scope > :is(.chat-sender-face, .chat-meta, .chat-reactions, .chat-forward)')) old.remove();
  if (group && !isOwn && face) article.prepend(senderFace(message));
  const meta = metaOf(message, run.at(-1)!, isOwn);
  article.append(meta);
  // The last line of the words leaves room for it.
  article.style.setProperty('--meta', JSON.stringify(meta.textContent));
  if (message.deletedAt) return;

  const reactions = reactionsOf(message);
  article.classList.toggle('has-reactions', !!reactions);
  if (reactions) article.append(reactions);
  const isForwardable = messenger.messageForwardable(message);
  article.classList.toggle('has-forward', isForwardable);
  if (!isForwardable) return;
  const forward = messenger.messageIconButton('forward', 'Forward', () => messenger.startForward(message));
  forward.tabIndex = -1;
  article.append(forward);
}

function metaOf(message: ChatMessage, last: ChatMessage, isOwn: boolean): HTMLElement {
  const { editedAt, deletedAt } = message;
  return h(
    'span',
    { class: 'chat-meta' },
    !!editedAt && !deletedAt && h('em', { class: 'chat-edited' }, 'edited'),
    h('time', { datetime: last.sentAt, title: formatDate(last.sentAt, true) }, clock(last.sentAt)),
    isOwn && !deletedAt && ticks(last),
  );
}

/** The files of a message, and how the bubble changes for them. */
function filesIn(message: ChatMessage, run: readonly ChatMessage[], article: HTMLElement): HTMLElement | undefined {
  const { attachments = [], body, replyTo } = message;
  if (attachments.length === 0) return undefined;
  const isAlbum = pictureOnly(message);
  article.classList.toggle('is-album-message', isAlbum);
  const plays = attachments.some(({ voice, contentType }) => voice || /^(?:video|audio)\//.test(contentType));
  const isWide = attachments.some((file) => isPicture(file) || file.contentType.startsWith('video/'));
  if (!body && !replyTo && !plays) {
    article.classList.add('is-bare-message');
    article.classList.toggle('is-file-message', !attachments.some((file) => isPicture(file) || file.contentType === 'application/pdf'));
  } else if (isWide) article.classList.add('is-media-message');
  return isAlbum ? albumOf(run) : filesOf(message);
}

function senderFace(message: ChatMessage): HTMLElement {
  const face = h('span', { class: 'avatar chat-avatar chat-sender-face', 'aria-hidden': 'true' });
  const entry = messenger.chatEntries().find(({ kind, profileId }) => kind === 'member' && profileId === message.senderProfileId);
  messenger.renderChatAvatar(face, { name: message.sender || entry?.name || '', face: entry?.face });
  return face;
}
