// The panel in the chat's head from which a meeting is scheduled.
import { phoneWays } from '#contacts/rules/reach.ts';
import { $$ } from '#page/dom.ts';
import { stepWhileOpen } from '#windows/back-steps.ts';
import { loadTeamMessages } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { type InvitationChannel, localFieldTime, nextHour } from '../rules/invitations.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';
import { showGuestConversation } from './guest-conversation.ts';
import { sendMeetingInvitation } from './invitations.ts';
import { forgetSignalInvitation, inviteBySignal } from './signal.ts';

const channelButtons = (): HTMLButtonElement[] => $$<HTMLButtonElement>('[data-invite-channel]', $('#chatInvitePanel'));

const inviteStep = stepWhileOpen(() => showChatInvite(false));

export function showChatInvite(open: boolean): void {
  inviteStep(open);
  $('#chatInvitePanel').hidden = !open;
  $('#chatInvite').setAttribute('aria-expanded', String(open));
  const at = $('#chatInviteAt');
  if (open && !at.value) at.value = localFieldTime(nextHour(new Date()));
}

export const toggleChatInvite = (): void => showChatInvite(!!$('#chatInvitePanel').hidden);

/** Offers the ways on which this person can be reached. */
export function offerInviteChannels({ kind, phone = '', email }: ChatEntry): void {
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
  const link = { at: new Date().toISOString(), title: 'Call link', channel: 'message', told: 'Call link sent to' } as const;
  const sent = await sendMeetingInvitation(entry, link);
  if (sent && state.chatEntry?.key === entry.key) await loadTeamMessages();
}

export async function sendChatInvitation(channel: InvitationChannel): Promise<void> {
  const { chatEntry: entry } = state;
  if (!entry || entry.kind === 'group') return;
  const [at, title] = [$('#chatInviteAt'), $('#chatInviteTitle')];
  if (!at.value) {
    at.focus();
    return;
  }
  if (channel === 'signal') return inviteBySignal(entry, { at: at.value, title: title.value.trim() });
  const buttons = channelButtons();
  for (const button of buttons) button.disabled = true;
  const sent = await sendMeetingInvitation(entry, { at: at.value, title: title.value.trim(), channel });
  for (const button of buttons) button.disabled = false;
  if (state.chatEntry?.key !== entry.key) return;
  if (sent) title.value = '';
  if (entry.kind === 'contact') await showGuestConversation(entry);
  else if (sent) {
    showChatInvite(false);
    await loadTeamMessages();
  }
}
