// The panel in the chat's head from which a meeting is scheduled. What is written in it belongs to its chat.
import { phoneWays } from '#contacts/rules/reach.ts';
import { $$ } from '#page/dom.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { loadTeamMessages } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { chatKey } from '../place.ts';
import { type InvitationChannel, LAST_TIME, meetingTime } from '../rules/invitations.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';
import { showGuestConversation } from './guest-conversation.ts';
import { mayBeRead, sendMeetingInvitation } from './invitations.ts';
import { forgetSignalInvitation, inviteBySignal } from './signal.ts';

const channelButtons = (): HTMLButtonElement[] => $$<HTMLButtonElement>('[data-invite-channel]', $('#chatInvitePanel'));

interface Written {
  at: string;
  title: string;
}
/** Of the other chats, by their keys. */
const written = new Map<string, Written>();
let shownFor = '';

const standing = (): Written => ({ at: $('#chatInviteAt').value, title: $('#chatInviteTitle').value });

/** A page left open overnight would offer yesterday. */
function offerTime(): void {
  const at = $('#chatInviteAt');
  at.max = LAST_TIME;
  if (!$('#chatInvitePanel').hidden && at !== document.activeElement) at.value = meetingTime(at.value);
}
document.addEventListener('visibilitychange', () => document.hidden || offerTime());

const inviteStep = stepWhileOpen(() => showChatInvite(false));

export function showChatInvite(open: boolean): void {
  inviteStep(open);
  $('#chatInvitePanel').hidden = !open;
  $('#chatInvite').setAttribute('aria-expanded', String(open));
  offerTime();
}

export const toggleChatInvite = (): void => showChatInvite(!!$('#chatInvitePanel').hidden);

/** Another chat is open: offers the ways on which this person can be reached. */
export function offerInviteChannels({ key, kind, phone = '', email }: ChatEntry): void {
  const chat = chatKey(key);
  if (shownFor !== chat) {
    written.set(shownFor, standing());
    const { at, title } = written.get(chat) ?? { at: '', title: '' };
    $('#chatInviteAt').value = at;
    $('#chatInviteTitle').value = title;
    shownFor = chat;
  }
  const ways: Record<string, boolean> = {
    message: kind === 'member',
    whatsapp: !!phoneWays(phone),
    signal: !!phoneWays(phone),
    email: !!email,
  };
  forgetSignalInvitation();
  for (const button of channelButtons()) button.hidden = !ways[button.dataset.inviteChannel ?? ''];
}

/** What is typed in the panel stays there. */
export async function sendCallLink(): Promise<void> {
  const { chatEntry: entry } = state;
  if (entry?.kind !== 'member') return;
  const sent = await sendMeetingInvitation(entry, { title: 'Call link', channel: 'message', told: 'Call link sent to' });
  if (sent && state.chatEntry?.key === entry.key) await loadTeamMessages();
}

export async function sendChatInvitation(channel: InvitationChannel): Promise<void> {
  const { chatEntry: entry } = state;
  if (!entry || entry.kind === 'group') return;
  const field = $('#chatInviteAt');
  const sending = standing();
  const { at, title } = sending;
  if (!at) {
    field.focus();
    return;
  }
  if (meetingTime(at) !== at) {
    sayAtField(field, 'This time has passed');
    return;
  }
  const wanted = { at, title: title.trim() };
  if (channel === 'signal') return inviteBySignal(entry, wanted);
  if (entry.kind !== 'contact' && !mayBeRead()) return;
  const chat = chatKey(entry.key);
  const buttons = channelButtons();
  for (const button of buttons) button.disabled = true;
  const sent = await sendMeetingInvitation(entry, { ...wanted, channel });
  for (const button of buttons) button.disabled = false;
  const isOpen = shownFor === chat;
  // Somebody may have written the next one since.
  const now = isOpen ? standing() : written.get(chat);
  const isSame = now?.at === at && now.title === title;
  if (sent && now?.title === title) {
    now.title = '';
    if (isOpen) $('#chatInviteTitle').value = '';
  }
  if (!isOpen) return;
  if (entry.kind === 'contact') await showGuestConversation(entry);
  else if (sent) {
    if (isSame) showChatInvite(false);
    await loadTeamMessages();
  }
}
