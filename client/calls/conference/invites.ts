// Inviting others to the room: for a date, or into the conference that runs, with a picture of who is there.
import type { SendResult } from '#composer/rules/records.ts';
import { waitingNotice } from '#composer/rules/send-answer.ts';
import { phoneWays } from '#contacts/rules/reach.ts';
import { type InvitationChannel, LAST_TIME, meetingTime } from '#messenger/rules/invitations.ts';
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { mailConfirmation } from '#page/page-settings.ts';
import { nameSpokenIn } from '#page/people/person.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { isOneAddress, snapshotLayout } from '../rules/conference.ts';
import type { ConferenceInvitation } from '../rules/room.ts';
import { state } from '../state.ts';
import { tiles } from './tiles.ts';

const people = () => (services.messenger?.chatEntries() ?? []).filter(({ kind }) => kind === 'member' || kind === 'contact');
const roomName = (): string => $('#conferenceRoom').value.trim().toUpperCase();

/** A window left open overnight would offer yesterday. */
function offerTime(): void {
  const start = $('#conferenceStartsAt');
  start.max = LAST_TIME;
  if (start !== document.activeElement) start.value = meetingTime(start.value);
}
document.addEventListener('visibilitychange', () => document.hidden || offerTime());

export async function fillConferenceInvitees(): Promise<void> {
  offerTime();
  const inviter = nameSpokenIn(state.profile);
  $('#conferenceInviteHeading').textContent = inviter ? `Invite as ${inviter}` : 'Invite';
  fillInvitees();
  await Promise.allSettled([
    state.messageDirectory.length === 0 && services.messenger?.loadMessageDirectory(),
    // Those outside the platform stand in the address book alone.
    services.contacts?.loadContacts(),
  ]);
  fillInvitees();
}

function fillInvitees(): void {
  const select = $('#conferenceInvitee');
  const { value } = select;
  select.replaceChildren(
    new Option('Participant', ''),
    // A list goes to whoever's line begins as somebody types: to another one where theirs began with the other name.
    ...people().flatMap(({ key, name, nickname }) =>
      [name, ...(nickname ? [`${nickname} · ${name}`] : [])].map((line) => new Option(line, key)),
    ),
  );
  select.value = value;
  if (select.selectedIndex < 0) select.value = '';
}

export async function sendConferenceInvitation(channel: InvitationChannel): Promise<void> {
  const refused = (words: string, field?: HTMLElement): void => {
    field?.focus();
    toast(words, 'error');
  };
  const select = $('#conferenceInvitee');
  const entry = people().find(({ key }) => key === select.value);
  if (!entry) return refused('Choose the participant', select);
  const start = $('#conferenceStartsAt');
  if (!start.value) return refused('Choose the date and time', start);
  if (meetingTime(start.value) !== start.value) return refused('Choose a date and time to come', start);
  const { name, kind, phone = '', email } = entry;
  if (channel === 'message' && kind !== 'member') return refused(`${name} is not on ZUNT - send it by WhatsApp or email`);
  if (channel === 'whatsapp' && !phoneWays(phone)) return refused(`${name} has no WhatsApp number`);
  if (channel === 'email' && !email) return refused(`${name} has no email address`);
  const room = roomName();
  if (!room) {
    // Everybody who is invited would come into a room of their own.
    sayAtField($('#conferenceRoom'), 'Enter a name for the room');
    return;
  }
  const title = $('#conferenceInviteTitle');
  const written = title.value;
  const wanted = { at: start.value, title: written.trim(), channel, room };
  const buttons = document.querySelectorAll<HTMLButtonElement>('[data-conference-invite]');
  for (const button of buttons) button.disabled = true;
  const invitation = await services.messenger?.sendMeetingInvitation(entry, wanted);
  for (const button of buttons) button.disabled = false;
  if (invitation && title.value === written) title.value = '';
}

/** The link made last, with the mailbox and the room that it is for: another room needs another one. */
let made: { profile: string; room: string; invitation: ConferenceInvitation } | undefined;

async function invitationFor(profile: string, room: string, title: string): Promise<ConferenceInvitation> {
  if (made?.profile === profile && made.room === room) return made.invitation;
  const invitation = await api<ConferenceInvitation>('/api/conference-invitations', {
    method: 'POST',
    body: JSON.stringify({ profile, room, title }),
  });
  made = { profile, room, invitation };
  return invitation;
}

function conferenceSnapshotDataUrl(): string {
  const shown = tiles().filter(({ videoWidth, readyState }) => videoWidth > 0 && readyState >= HTMLMediaElement.HAVE_CURRENT_DATA);
  if (shown.length === 0) return '';
  const { width, height, cells } = snapshotLayout(shown.length);
  const canvas = h('canvas', { width, height });
  const drawing = canvas.getContext('2d', { alpha: false })!;
  drawing.fillStyle = '#111';
  drawing.fillRect(0, 0, width, height);
  for (const [place, cell] of cells.entries()) {
    const video = shown[place]!;
    const scale = Math.max(cell.width / video.videoWidth, cell.height / video.videoHeight);
    const [across, down] = [cell.width / scale, cell.height / scale];
    const from = [(video.videoWidth - across) / 2, (video.videoHeight - down) / 2] as const;
    drawing.drawImage(video, ...from, across, down, cell.left, cell.top, cell.width, cell.height);
  }
  try {
    return canvas.toDataURL('image/jpeg', 0.82);
  } catch {
    return '';
  }
}

function conferenceLiveInviteHtml(joinUrl: string, snapshot: string): string {
  const centred = (...children: (Node | string)[]): HTMLElement => h('p', { style: 'text-align:center' }, ...children);
  const alt = 'Live video conference - click to join';
  // Only what every mail's reader keeps: `background` is none of it.
  const button =
    'display:inline-block;padding:12px 6px;border-radius:8px;background-color:#7f172a;color:#ffffff;font-weight:bold;text-decoration:none';
  const picture =
    snapshot && h('img', { src: snapshot, width: 560, alt, style: 'width:560px;max-width:100%;height:auto;border:0;border-radius:8px' });
  return h(
    'div',
    {},
    picture && centred(h('a', { href: joinUrl }, picture)),
    centred(h('a', { href: joinUrl, style: button }, '\u00a0\u00a0▶ Join the live video conference\u00a0\u00a0')),
    centred('Click, enter your name and you are in.'),
  ).outerHTML;
}

const ids = requestIds();

export async function sendConferenceLiveInvite(): Promise<void> {
  const field = $('#inviteDirectEmail');
  const to = field.value.trim();
  if (!isOneAddress(to)) {
    toast("Enter the receiver's email address", 'error');
    field.focus();
    return;
  }
  const { profile } = state;
  const room = roomName();
  const title = $('#conferenceInviteTitle').value.trim();
  const snapshot = conferenceSnapshotDataUrl();
  const button = $('#inviteDirectSend');
  setLoading(button, true, 'Sending…');
  try {
    const { joinUrl, message } = await invitationFor(profile, room, title);
    const press = { profile, to, joinUrl, title };
    const mail = {
      profile,
      to,
      subject: title || 'Live video conference - join now',
      body: `${message}\n\nClick the link, enter your name and you are in.`,
      bodyHtml: conferenceLiveInviteHtml(joinUrl, snapshot),
      confirmation_phrase: mailConfirmation,
    };
    const send = (requestId: string): Promise<SendResult> =>
      api('/api/mail/send', { method: 'POST', body: JSON.stringify({ ...mail, requestId }) });
    const answer = await sendOnce(ids, press, send, [1000, 3000]);
    const { sent, accepted, skipped, waiting } = answer;
    if (!sent && !accepted && !waiting)
      throw new Error(skipped ? 'This invitation was already sent to that address' : 'Delivery unconfirmed. Check Sent before resending.');
    services.composer?.rememberRecipients?.([{ address: to }]);
    if (field.value.trim() === to) field.value = '';
    toast(waitingNotice(answer) ?? `Live invite sent to ${to}`);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    setLoading(button, false);
  }
}
