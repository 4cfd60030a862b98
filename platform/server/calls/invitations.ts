// Meetings that members invite others to, by a message, a messenger beside the platform, or e-mail.

import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { invitationPictureBytes, invitationPictureLines } from '#messenger/rules/invitation-picture.ts';
import type { InvitationMail, InvitationsAnswer, NewInvitationAnswer, PicturedAnswer } from '#messenger/rules/invitations.ts';
import type { MeetingInvitation } from '#messenger/rules/records.ts';
import { rows, run } from '../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { oneOf, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { escapeText } from '../base/site/pages.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { nameOf, requireConversation } from '../messenger/conversations.ts';
import { addMessage } from '../messenger/store.ts';
import { makeLink } from './rooms.ts';

interface InvitationRow {
  id: string;
  code: string;
  inviter: string;
  inviterName: string;
  invitee: string | null;
  name: string;
  email: string;
  phone: string;
  title: string;
  starts_at: string;
  time_zone: string;
  status: string;
  proposed_at: string;
  picture: string;
  made_at: string;
}

/** The folder of the pictures. */
const PICTURES = 'invitations';

export function invitationRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;
  const mailboxFor = (asked: Asked, profile: string | undefined): string => requireMailbox(platform, asked.get('person'), profile).id;
  const invitationsWhere = (condition: string, ...values: string[]): InvitationRow[] =>
    rows<Omit<InvitationRow, 'inviterName'>>(database, `select * from meeting_invitations where ${condition}`, ...values).map((found) => ({
      ...found,
      inviterName: nameOf(platform, found.inviter),
    }));
  const find = (id = ''): InvitationRow | undefined => invitationsWhere('id = ?', id)[0];
  /** An invitation of the mailbox that asks, as the one who sent it or the one who was invited. */
  function own(asked: Asked, profile: string | undefined, as: 'inviter' | 'invitee'): InvitationRow {
    const mailbox = mailboxFor(asked, profile);
    const invitation = find(asked.req.param('id'));
    return invitation?.[as] === mailbox ? invitation : refuse(404, 'This invitation is not there.');
  }

  app.get('/api/meeting-invitations', (asked) => {
    const mailbox = mailboxFor(asked, asked.req.query('profile'));
    const found = invitationsWhere('inviter = ? or invitee = ? order by made_at desc', mailbox, mailbox);
    return asked.json({ invitations: found.map((one) => shown(one, mailbox)) } satisfies InvitationsAnswer);
  });

  app.post('/api/meeting-invitations', async (asked) => {
    const wanted = await readFields(asked, {
      profile: text,
      invitee: record({ profileId: text, name: textUpTo(200), email: textUpTo(320), phone: textUpTo(40) }),
      startsAt: moment,
      timeZone: textUpTo(60),
      title: textUpTo(120),
      channel: oneOf('message', 'whatsapp', 'email', 'signal'),
      room: textUpTo(32),
      requestId: textUpTo(100),
    });
    const person = asked.get('person');
    const { id: mailbox, display_name: host } = requireMailbox(platform, person, wanted.profile);
    const { profileId, name, email, phone } = wanted.invitee;
    const conversation = profileId ? requireConversation(platform, mailbox, `direct:${profileId}`) : undefined;
    if (!conversation && wanted.channel === 'message') refuse(400, 'Only members can be invited by message.');
    if (!wanted.startsAt) refuse(400, 'Choose a date and time.');
    const id = once(asked, platform, wanted.requestId, () => {
      const made = randomUUID();
      const code = makeLink(platform, { host, room: wanted.room.toUpperCase() });
      run(
        database,
        `insert into meeting_invitations (id, code, inviter, invitee, name, email, phone, title, starts_at, time_zone, made_at)
         values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        ...[made, code, mailbox, profileId || null, name, email, phone, wanted.title, wanted.startsAt, wanted.timeZone],
        new Date().toISOString(),
      );
      if (conversation && wanted.channel === 'message') {
        const { title, date, time } = invitationPictureLines(wanted);
        addMessage(platform, conversation, { person: person.id, body: `${title} · ${date}, ${time}`, invitation: { id: made } });
      }
      return made;
    });
    const made = find(id) ?? refuse(404, 'This invitation is not there.');
    const site = openedAt(asked);
    return asked.json({
      invitation: shown(made, mailbox),
      text: wordsOf(made, site),
      email: mailOf(platform, made, site),
    } satisfies NewInvitationAnswer);
  });

  app.post('/api/meeting-invitations/:id/picture', async (asked) => {
    const { profile, picture } = await readFields(asked, { profile: text, picture: text });
    const { id, inviter } = own(asked, profile, 'inviter');
    run(database, 'update meeting_invitations set picture = ? where id = ?', keepBytes(settings, PICTURES, pictureOf(picture)), id);
    const invitation = find(id)!;
    const site = openedAt(asked);
    return asked.json({ invitation: shown(invitation, inviter), email: mailOf(platform, invitation, site) } satisfies PicturedAnswer);
  });

  app.post('/api/meeting-invitations/:id/respond', async (asked) => {
    const fields = { profile: text, response: oneOf('accept', 'change', 'reject'), proposedAt: moment };
    const { profile, response, proposedAt } = await readFields(asked, fields);
    const { id, invitee } = own(asked, profile, 'invitee');
    if (response === 'change' && !proposedAt) refuse(400, 'Choose a date and time.');
    const status = { accept: 'accepted', change: 'change', reject: 'rejected' }[response];
    const proposed = response === 'change' ? proposedAt : '';
    run(database, 'update meeting_invitations set status = ?, proposed_at = ? where id = ?', status, proposed, id);
    return asked.json({ invitation: shown(find(id)!, invitee!) });
  });

  app.delete('/api/meeting-invitations/:id', (asked) => {
    const mailbox = mailboxFor(asked, asked.req.query('profile'));
    run(database, 'delete from meeting_invitations where id = ? and inviter = ?', asked.req.param('id'), mailbox);
    return asked.json({});
  });

  // Mails and messengers beside the platform show it too.
  app.get('/i/:id/picture.png', forGuests, (asked) => {
    const digest = find(asked.req.param('id'))?.picture;
    const file = digest ? keptFile(settings, PICTURES, digest) : '';
    return file && existsSync(file)
      ? answerFile(asked, file, { digest: digest!, name: 'invitation.png', type: 'image/png' })
      : asked.notFound();
  });
}

/** A moment as an ISO text, empty when there is none. */
function moment(given: unknown, name: string): string {
  const written = textUpTo(40)(given, name);
  if (!written) return '';
  const time = Date.parse(written);
  return Number.isNaN(time) ? refuse(400, 'This date could not be read.', { field: name }) : new Date(time).toISOString();
}

function pictureOf(dataUrl: string): Uint8Array {
  try {
    return invitationPictureBytes(dataUrl);
  } catch (failure) {
    const { message, status } = failure as Error & { status: 400 | 413 };
    return refuse(status, message);
  }
}

const whenOf = (startsAt: string, timeZone: string): string => {
  const { date, time } = invitationPictureLines({ startsAt, timeZone });
  return `${date}, ${time}`;
};

function statusText({ status, proposed_at, time_zone }: InvitationRow): string {
  if (status === 'accepted') return 'Accepted';
  if (status === 'rejected') return 'Declined';
  return status === 'change' ? `Another time suggested: ${whenOf(proposed_at, time_zone)}` : 'Not answered yet';
}

function shown(invitation: InvitationRow, mailbox: string): MeetingInvitation {
  const { id, code, title, starts_at: startsAt, time_zone: timeZone, status, inviterName, invitee, name, email, phone } = invitation;
  return {
    id,
    code,
    title,
    when: whenOf(startsAt, timeZone),
    statusText: statusText(invitation),
    status,
    picture: invitation.picture !== '',
    startsAt,
    timeZone,
    proposedAt: invitation.proposed_at,
    inviterName,
    invitee: invitee ? { profileId: invitee, phone } : { name, email, phone },
    sent: invitation.inviter === mailbox,
    sentAt: invitation.made_at,
  };
}

const linesOf = (invitation: InvitationRow) =>
  invitationPictureLines({
    startsAt: invitation.starts_at,
    timeZone: invitation.time_zone,
    title: invitation.title,
    inviterName: invitation.inviterName,
  });

function wordsOf(invitation: InvitationRow, site: string): string {
  const { title, invites, date, time } = linesOf(invitation);
  return `${invites}\n${title}\n${date}, ${time}\n\nJoin: ${site}/c/${invitation.code}`;
}

/** The picture travels in the mail: not every reader fetches one from elsewhere, and the words stand for it where none is shown. */
function mailOf({ settings }: Platform, invitation: InvitationRow, site: string): InvitationMail {
  const { title, invites, date, time } = linesOf(invitation);
  const link = `${site}/c/${invitation.code}`;
  const file = invitation.picture && keptFile(settings, PICTURES, invitation.picture);
  const source = file && existsSync(file) ? `data:image/png;base64,${readFileSync(file, 'base64')}` : '';
  const picture = `<p><a href="${link}"><img src="${source}" style="width:560px;max-width:100%" alt="${escapeText(title)}"></a></p>`;
  const words = `<p>${escapeText(invites)}</p><p><strong>${escapeText(title)}</strong><br>${escapeText(`${date}, ${time}`)}</p>`;
  // Only what every mail's reader keeps: `background` is none of it.
  const button = 'display:inline-block;padding:12px 20px;background-color:#7f172a;color:#ffffff;font-weight:bold;text-decoration:none';
  return {
    subject: `${title} · ${date}`,
    text: wordsOf(invitation, site),
    html: `${words}${source && picture}<p><a href="${link}" style="${button}">Join the meeting</a></p>`,
  };
}
