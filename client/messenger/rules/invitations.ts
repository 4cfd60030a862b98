// Meetings that members invite each other and their guests to, as the server tells of them.
import { invitationPictureLines } from './invitation-picture.ts';
import type { ChatEntry, ChatMessage, MeetingInvitation } from './records.ts';

export interface InvitationsAnswer {
  invitations: MeetingInvitation[];
}
/** The mail that brings an invitation. */
export interface InvitationMail {
  subject: string;
  text: string;
  html: string;
}
export interface NewInvitationAnswer {
  invitation: MeetingInvitation;
  /** For a messenger beside the platform. */
  text: string;
  email: InvitationMail;
}
export type PicturedAnswer = Omit<NewInvitationAnswer, 'text'>;

export type InvitationChannel = 'message' | 'whatsapp' | 'email' | 'signal';
export type InvitationResponse = 'accept' | 'change' | 'reject';

/** Changes with every answer that somebody could see. */
export const answerMarks = (invitations: Iterable<MeetingInvitation>): string =>
  [...invitations].map(({ id, status, proposedAt = '', picture }) => [id, status, proposedAt, picture ? 1 : 0].join(':')).join('|');

/** When a meeting begins by the reader's own clock, where that is another than the inviter's. */
export function ownTimeOf({ startsAt, timeZone }: Pick<MeetingInvitation, 'startsAt' | 'timeZone'>, ownZone: string): string {
  const [theirs, own] = [timeZone, ownZone].map((zone) => {
    const { date, time } = invitationPictureLines({ startsAt, timeZone: zone });
    return { date, clock: time.split(' · ')[0]! };
  }) as [{ date: string; clock: string }, { date: string; clock: string }];
  if (theirs.date === own.date) return theirs.clock === own.clock ? '' : `${own.clock} your time`;
  return `${own.date}, ${own.clock} your time`;
}

type Guest = Pick<ChatEntry, 'name' | 'email' | 'phone'>;

/** Colleagues can share a number; an address may have come to a card since. */
function isOf({ name, email, phone }: Guest, invitee: MeetingInvitation['invitee']): boolean {
  if (email && invitee.email?.toLowerCase() === email.toLowerCase()) return true;
  return !!phone && invitee.phone === phone && (!email || invitee.name === name);
}

/** Somebody outside the platform has no conversation on the server: theirs are the invitations that this mailbox sent them. */
export function guestMessages(
  invitations: Iterable<MeetingInvitation>,
  guest: Guest,
  sender: Pick<ChatMessage, 'senderId' | 'senderProfileId' | 'sender'>,
): ChatMessage[] {
  return [...invitations]
    .filter(({ sent, invitee }) => sent && isOf(guest, invitee))
    .reverse()
    .map(({ id, sentAt = '' }) => ({ ...sender, id: `invitation-${id}`, body: '', sentAt, invitation: { id } }));
}

/** A moment as a `datetime-local` field holds it. */
export function localFieldTime(moment: Date): string {
  const local = new Date(moment.getTime() - moment.getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, 16);
}

/** The latest that a time field takes. Without it browsers make room for a year of six digits, and the hour that is typed next goes there. */
export const LAST_TIME = '9999-12-31T23:59';

/** What a meeting's time field shows: what stands there while that is still to come, else the next full hour. */
export function meetingTime(chosen: string, now = new Date()): string {
  if (new Date(chosen) > now) return chosen;
  const next = new Date(now.getTime() + 3600_000);
  next.setMinutes(0, 0, 0);
  return localFieldTime(next);
}
