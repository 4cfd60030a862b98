// An invitation in a conversation: what it is for, how it stands, and the answers of the one who was invited.

import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { CHAT_WINDOW, COCKPIT_PART } from '#page/page-flags.ts';
import { soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { loadTeamMessages } from '../conversation/read.ts';
import { openChatMeeting } from '../office-calls/open-meeting.ts';
import { type InvitationResponse, LAST_TIME, localFieldTime, ownTimeOf } from '../rules/invitations.ts';
import type { MeetingInvitation } from '../rules/records.ts';
import { state } from '../state.ts';
import { keepInvitation } from './invitations.ts';
import './invitations.css';

export function invitationCard(invitation: MeetingInvitation): HTMLElement {
  const { id, code, title, when, status, statusText, picture, sent, startsAt, proposedAt, timeZone } = invitation;
  const isPictured = !!picture && (!CHAT_WINDOW || COCKPIT_PART);
  const standing = h('small', { class: 'invitation-status', dataset: { status } }, statusText);
  const words = [title || 'Video meeting', when];
  const inOwnTime = (moment: string): HTMLElement[] => {
    const ownTime = ownTimeOf({ startsAt: moment, timeZone }, Intl.DateTimeFormat().resolvedOptions().timeZone);
    return ownTime ? [h('span', { class: 'invitation-own-time' }, ownTime)] : [];
  };
  const own = inOwnTime(startsAt);
  // What was suggested stands there by the inviter's clock, too.
  const answered = proposedAt ? [standing, ...inOwnTime(proposedAt)] : [standing];
  const actions = h('div', { class: 'invitation-actions' });
  const card = h('div', { class: `invitation-card${isPictured ? ' is-pictured' : ''}` });
  if (isPictured) {
    const address = `/i/${encodeURIComponent(id)}/picture.png`;
    card.append(h('img', { src: address, width: 600, height: 315, loading: 'lazy', alt: words.join(' · ') }), ...own, ...answered);
  } else {
    const [name, moment] = words;
    card.append(
      h('img', { src: '/favicon-180.png', alt: '' }),
      h('span', {}, h('strong', {}, name!), h('span', {}, moment!), ...own, ...answered),
    );
  }
  if (status !== 'rejected') {
    const join = (event: Event): void => {
      event.stopPropagation();
      void openChatMeeting(`/c/${code}`);
    };
    actions.append(h('button', { class: 'button', type: 'button', onclick: join }, icon('i-video'), 'Join'));
  }
  if (!sent) {
    const answer = (label: string, response: InvitationResponse): HTMLElement =>
      h('button', { class: 'text-button', type: 'button', onclick: () => void respondToInvitation(invitation, response, actions) }, label);
    actions.append(answer('Accept', 'accept'), answer('Another time', 'change'), answer('Decline', 'reject'));
  }
  card.append(actions);
  return card;
}

async function respondToInvitation(invitation: MeetingInvitation, response: InvitationResponse, actions: HTMLElement): Promise<void> {
  let proposedAt = '';
  if (response === 'change') {
    const field = actions.querySelector('input');
    if (!field?.value) {
      (field ?? timeField(invitation, actions)).focus({ preventScroll: true });
      actions.scrollIntoView({ block: 'nearest' });
      return;
    }
    proposedAt = new Date(field.value).toISOString();
  }
  const { profile } = state;
  const buttons = [...actions.querySelectorAll('button')];
  for (const button of buttons) button.disabled = true;
  try {
    const body = JSON.stringify({ profile, response, proposedAt });
    const address = `/api/meeting-invitations/${invitation.id}/respond`;
    const answer = await retry(() => api<{ invitation: MeetingInvitation }>(address, { method: 'POST', body, signal: soonHeard() }), {
      waits: [1000, 3000],
    });
    if (state.profile !== profile) return;
    actions.querySelector('input')?.remove();
    keepInvitation({ ...answer.invitation, sent: false });
    await loadTeamMessages();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    for (const button of buttons) button.disabled = false;
  }
}

function timeField({ startsAt }: MeetingInvitation, actions: HTMLElement): HTMLInputElement {
  const field = h('input', {
    class: 'input',
    type: 'datetime-local',
    max: LAST_TIME,
    value: localFieldTime(new Date(startsAt)),
    'aria-label': 'The date and time that suit you',
  });
  actions.prepend(field);
  return field;
}
