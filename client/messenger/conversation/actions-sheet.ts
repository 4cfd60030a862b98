// What can be done with the chosen message.
import { toast } from '#page/drawing/toast.ts';
import { copyText } from '#page/forms/copy-field.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import { invitationOf, isEditable, own, plainOf, quotedWords } from '../rules/message-text.ts';
import { REACTIONS } from '../rules/reactions.ts';
import type { ChatDraft, ChatMessage } from '../rules/records.ts';
import { state } from '../state.ts';
import { react } from './reactions.ts';
import { bubbleOf, keepInSight } from './reading-place.ts';

let drawn = '';

export function showActions(): void {
  const sheet = $('#chatActions');
  const { chosenMessage: message } = state;
  const isShown = !!message?.id && !message.deletedAt;
  const isAnother = isShown && (sheet.hidden || sheet.dataset.message !== message.id);
  sheet.hidden = !isShown;
  sheet.dataset.message = message?.id ?? '';
  // Whoever is in it with the keyboard stays there while other messages come.
  const now = isShown ? JSON.stringify([message, state.profile, isEditable(message, state, Date.now())]) : '';
  if (now !== drawn) sheet.replaceChildren(...(isShown ? [reactionsRow(message), actionsRow(message)] : []));
  drawn = now;
  if (isAnother) keepInSight(message.id);
}

const button = (properties: Parameters<typeof h>[1], press: () => unknown, ...content: (Node | string)[]): HTMLElement => {
  const onclick = (event: Event): void => {
    event.stopPropagation();
    void press();
  };
  return h('button', { type: 'button', ...properties, onclick }, ...content);
};

const reactionsRow = (message: ChatMessage): HTMLElement =>
  h(
    'div',
    { class: 'chat-reacts' },
    REACTIONS.map((emoji) => {
      const isMine = message.reactions?.[state.profile] === emoji;
      return button(
        { class: 'chat-react', 'aria-label': `React ${emoji}`, 'aria-pressed': String(isMine) },
        () => {
          // The sheet goes with the answer.
          goOnAt(() => bubbleOf(message.id));
          return react(message, emoji);
        },
        emoji,
      );
    }),
  );

function actionsRow(message: ChatMessage): HTMLElement {
  const action = (symbol: IconName, label: string, press: () => unknown): HTMLElement => button({}, press, icon(symbol), label);
  return h(
    'div',
    { class: 'chat-acts' },
    action('i-reply', 'Reply', () => draft(replyTo(message))),
    isEditable(message, state, Date.now()) && action('i-pencil', 'Edit', () => edit(message)),
    !!message.body && action('i-copy', 'Copy', () => copy(message)),
  );
}

function draft(next: ChatDraft, text?: string): void {
  messenger.beginDraft(next, text);
  messenger.chooseMessage();
  $('#teamMessageBody').focus();
}

function edit(message: ChatMessage): void {
  const words = messenger.newestWords(message);
  draft({ editing: message.id, who: 'Edit message', what: words, picture: '' }, words);
}

function replyTo(message: ChatMessage): ChatDraft {
  const invitation = invitationOf(message, state.meetingInvitations);
  const picture = invitation ? (invitation.picture ? `/i/${encodeURIComponent(invitation.id)}/picture.png` : '/favicon-180.png') : '';
  const who = own(message, state) ? 'You' : (message.sender ?? '');
  return { replyTo: message.id, who, what: quotedWords(message, state.meetingInvitations), picture };
}

async function copy(message: ChatMessage): Promise<void> {
  if (await copyText(message.invitation ? plainOf(message, state.meetingInvitations) : message.body)) toast('Copied');
  else toast('Could not copy', 'error');
}
