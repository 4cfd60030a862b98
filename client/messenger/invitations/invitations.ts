// Inviting the person of a chat to a video meeting: the server makes the invitation, this device draws its picture and sends it.

import type { SendResult } from '#composer/rules/records.ts';
import { judgeSend, waitingNotice } from '#composer/rules/send-answer.ts';
import { phoneWays } from '#contacts/rules/reach.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { openWhatsApp } from '#page/own-windows/outside.ts';
import { mailConfirmation } from '#page/page-settings.ts';
import { busy } from '#page/sending/busy.ts';
import { requestIds, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { nativeApp } from '#windows/apps/native-app.ts';
import {
  answerMarks,
  type InvitationChannel,
  type InvitationMail,
  type InvitationsAnswer,
  type NewInvitationAnswer,
  type PicturedAnswer,
} from '../rules/invitations.ts';
import type { ChatEntry, MeetingInvitation } from '../rules/records.ts';
import { state } from '../state.ts';

const ADDRESS = '/api/meeting-invitations';
const post = <Answer>(path: string, body: object): Promise<Answer> =>
  retry(() => api<Answer>(`${ADDRESS}${path}`, { method: 'POST', body: JSON.stringify(body) }), { waits: [1000, 3000] });

/** What was known stays when they cannot be had. */
export async function loadMeetingInvitations(): Promise<void> {
  const { profile } = state;
  if (!profile) return;
  try {
    const { invitations } = await api<InvitationsAnswer>(`${ADDRESS}?${new URLSearchParams({ profile })}`);
    if (state.profile === profile) state.meetingInvitations = new Map(invitations.map((one) => [one.id, one]));
  } catch {
    // The next poll asks again.
  }
}

export const invitationAnswers = (): string => answerMarks(state.meetingInvitations.values());

export function keepInvitation(invitation: MeetingInvitation): void {
  state.meetingInvitations = new Map(state.meetingInvitations).set(invitation.id, invitation);
}

/** Without a picture an invitation shows its title and time. */
async function keepInvitationPicture(profile: string, invitation: MeetingInvitation): Promise<PicturedAnswer | undefined> {
  try {
    const { invitationPicture } = await import('./draw-picture.ts');
    return await post<PicturedAnswer>(`/${invitation.id}/picture`, { profile, picture: await invitationPicture(invitation) });
  } catch {
    return undefined;
  }
}

export interface NewInvitation {
  /** As a `datetime-local` field holds it; without it the meeting begins now. */
  at?: string;
  title: string;
  channel: InvitationChannel;
  /** The conference that it is for; else it gets a room of its own. */
  room?: string;
  /** What the person is told, before the name. */
  told?: string;
}

const ids = requestIds();

interface Created extends NewInvitationAnswer {
  /** It has reached whom it is for: the same once more is another one. */
  done(): void;
}

/** Has the server make an invitation. Asked again before it is `done`, it gives the same one. */
export async function createInvitation(
  profile: string,
  { kind, profileId, name, email = '', phone = '' }: ChatEntry,
  { at, title, channel, room = '' }: NewInvitation,
): Promise<Created> {
  const wanted = {
    profile,
    invitee: kind === 'member' ? { profileId, phone } : { name, email, phone },
    timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    title,
    channel,
    ...(room && { room }),
  };
  // A moment that the page itself puts in tells no invitation from another.
  const wish = JSON.stringify([wanted, at]);
  const requestId = ids.of(wish);
  const startsAt = (at ? new Date(at) : new Date()).toISOString();
  const answer = await busy(() => post<NewInvitationAnswer>('', { ...wanted, startsAt, requestId }));
  return { ...answer, done: () => ids.taken(wish, requestId) };
}

export async function takeBackInvitation(profile: string, id: string): Promise<void> {
  await sendUntilHeard(() => api(`${ADDRESS}/${id}?${new URLSearchParams({ profile })}`, { method: 'DELETE', signal: soonHeard() }));
  if (state.profile === profile) state.meetingInvitations = new Map([...state.meetingInvitations].filter(([one]) => one !== id));
}

/** With the lock on, its person expects nobody else to read what they write to members. */
export const mayBeRead = (): boolean => !state.messageSealed || confirm("An invitation can't be encrypted. Send it as it is?");

/** Invites a member without a word about it; rejects when it fails. */
export async function inviteMember(profile: string, entry: ChatEntry, wanted: Pick<NewInvitation, 'at' | 'title' | 'room'>): Promise<void> {
  const { invitation, done } = await createInvitation(profile, entry, { ...wanted, channel: 'message' });
  done();
  const pictured = await keepInvitationPicture(profile, invitation);
  if (state.profile === profile) keepInvitation({ ...(pictured?.invitation ?? invitation), sent: true });
}

/** Sends one invitation. The invitation, or nothing after a failure that the person was told of. */
export async function sendMeetingInvitation(entry: ChatEntry, wanted: NewInvitation): Promise<MeetingInvitation | undefined> {
  const { channel, told = 'Invitation sent to' } = wanted;
  const { profile } = state;
  // A browser opens a window only while the press lasts.
  const popup =
    channel === 'whatsapp' && inBrowser() ? window.open('/window-loading', 'zunt-whatsapp-popup', 'width=420,height=680') : null;
  const { name, email = '', phone = '' } = entry;
  try {
    const created = await createInvitation(profile, entry, wanted);
    const pictured = await keepInvitationPicture(profile, created.invitation);
    const invitation = { ...(pictured?.invitation ?? created.invitation), sent: true };
    if (channel === 'whatsapp') sendByWhatsApp(popup, created.text, phone);
    const to = invitation.invitee.email || email;
    const waits =
      channel === 'email' ? await sendByMail(profile, invitation, pictured?.email ?? created.email, to, created.done) : undefined;
    created.done();
    if (state.profile === profile) keepInvitation(invitation);
    toast(waits ?? `${told} ${entry.nickname || name}`);
    return invitation;
  } catch (failure) {
    popup?.close();
    toast((failure as Error).message, 'error');
    return undefined;
  }
}

const inBrowser = (): boolean => !(nativeApp() || window.zuntPhone || window.zuntDesktop || '__zuntKeepInApp' in window);

function sendByWhatsApp(popup: Window | null, text: string, phone: string): void {
  const chat = phoneWays(phone)?.whatsapp;
  if (!popup || popup.closed || !chat) {
    openWhatsApp(text, phone);
    return;
  }
  popup.opener = null;
  popup.location.href = `${chat}?text=${encodeURIComponent(text)}`;
}

/** Before anybody looked at what was sent: the same press once more may still bring it. */
const MAY_PASS = new Set([401, 408, 425, 429]);

/**
 * An invitation that no mail brings is taken back. Where the answer is lost, the mail may have arrived, and its link has to lead somewhere:
 * the next press is about the same invitation and the same mail. Gives what is to be said when the mail has not left yet.
 */
async function sendByMail(
  profile: string,
  { id }: MeetingInvitation,
  { subject, text, html }: InvitationMail,
  to: string,
  done: () => void,
): Promise<string | undefined> {
  const mail = { profile, to, subject, body: text, bodyHtml: html, confirmation_phrase: mailConfirmation, requestId: id };
  const refuse = async (failure: Error): Promise<never> => {
    done();
    await takeBackInvitation(profile, id).catch(() => {});
    throw failure;
  };
  const answer = await sendUntilHeard(() => api<SendResult>('/api/mail/send', { method: 'POST', body: JSON.stringify(mail) })).catch(
    (failure: Error & { status?: number }) => {
      const { status = 500 } = failure;
      if (status >= 500 || MAY_PASS.has(status)) throw failure;
      return refuse(failure);
    },
  );
  const judgement = judgeSend(answer);
  if (judgement.done) return waitingNotice(answer);
  const failure = new Error(judgement.reason);
  if (!answer.sent && answer.failed) return refuse(failure);
  throw failure;
}
