// Drafts. Each is a mail of the folder Drafts, with what only the composer needs beside it.
import { readFile } from 'node:fs/promises';
import { plainTextToRichHtml } from '#mail/rules/sanitise.ts';
import { row, rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { deleteMail, fileMail, findAttachment, type MailPeople, readMail } from '../mail/store.ts';
import { filesOf, people, type WrittenMessage } from './message.ts';

/** A message being written keeps one request id through all its saves, so that none makes a second draft when an answer is lost. */
export const draftTables = `create table drafts (mail text primary key references mails on delete cascade, request text not null default '', quoted text not null default '');
   create index drafts_by_request on drafts (request);`;

interface Mailbox {
  id: string;
  address: string;
  display_name: string;
}

/** Keeps a draft in a mailbox and answers its id. `own` are the mailboxes of the person: a draft moves between these alone. */
export function saveDraft(
  platform: Platform,
  mailbox: Mailbox,
  own: readonly Mailbox[],
  message: WrittenMessage & { draftId: string; requestId: string },
  quoted: string,
): string {
  const { database } = platform;
  const { draftId, requestId } = message;
  const before = rows<{ id: string; mailbox: string }>(
    database,
    "select mails.id, mailbox from mails left join drafts on mail = mails.id where mails.id = ? or (request = ? and request <> '')",
    draftId,
    requestId,
  ).find((mail) => own.some(({ id }) => id === mail.mailbox));
  const attachments = filesOf(message);
  let id = before?.id;
  const file = (): void => {
    id = fileMail(platform, mailbox.id, 'drafts', {
      id,
      from: { name: mailbox.display_name, address: message.fromAddress || mailbox.address },
      to: people(message.to),
      cc: people(message.cc),
      bcc: people(message.bcc),
      subject: message.subject,
      body: { contentType: 'html', content: message.bodyHtml || plainTextToRichHtml(message.body) },
      receivedAt: new Date().toISOString(),
      isRead: true,
      attachments,
    });
    run(database, 'insert into drafts values (?, ?, ?)', id, requestId, quoted);
  };
  if (id) deleteMail(platform, id, file);
  else file();
  return id!;
}

const addresses = (given: MailPeople['to'] = []): string[] => given.map(({ address }) => address);

export async function readDraft(platform: Platform, mailbox: Mailbox, id: string) {
  if (!isDraft(platform, mailbox.id, id)) refuse(404, 'This draft is no longer here.');
  const { to, cc, bcc, subject, body, attachments } = await readMail(platform, mailbox, id);
  const quoted = row<{ quoted: string }>(platform.database, 'select quoted from drafts where mail = ?', id)?.quoted ?? '';
  const files = attachments.map(async ({ id: attachment, name, size, contentType }) => {
    const { file } = findAttachment(platform, mailbox.id, id, attachment);
    return { name, size, contentType, contentBase64: (await readFile(file)).toString('base64') };
  });
  return {
    id,
    to: addresses(to),
    cc: addresses(cc),
    bcc: addresses(bcc),
    subject,
    editableHtml: body.contentType === 'html' ? body.content : plainTextToRichHtml(body.content),
    forwardedHtml: quoted,
    attachments: await Promise.all(files),
  };
}

const isDraft = ({ database }: Platform, mailbox: string, id: string): boolean =>
  !!row(database, "select 1 from mails where id = ? and mailbox = ? and folder = 'drafts'", id, mailbox);

/** Takes a draft away. Asked again after a lost answer, it succeeds. */
export function deleteDraft(platform: Platform, mailbox: string, id: string): void {
  if (isDraft(platform, mailbox, id)) deleteMail(platform, id);
}
