// The mails of all mailboxes: filing, reading, moving, and who may not write to whom.

import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { decodeEntities } from '#mail/rules/escape.ts';
import type { MailFolder } from '#mail/rules/folders.ts';
import { htmlTokens } from '#mail/rules/html-tokens.ts';
import { searchable } from '#page/rules/searchable.ts';
import { inOneStep, row, rows, run } from '../base/data/database.ts';
import { keepBytes, keptFile } from '../base/files/kept-files.ts';
import { noteUnnamed } from '../base/files/unnamed-files.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { noteWritten } from './mailboxes.ts';

export interface MailPerson {
  name?: string;
  address: string;
}
export interface MailPeople {
  from?: MailPerson;
  to: MailPerson[];
  cc?: MailPerson[];
  bcc?: MailPerson[];
  replyTo?: MailPerson[];
  /** For whom it waits in the Outbox, where others have it. */
  waitsFor?: MailPerson[];
}
export interface NewAttachment {
  name: string;
  contentType: string;
  bytes: Uint8Array;
  /** For a picture that the text shows: what `cid:` names. */
  contentId?: string;
}
/** One whose bytes lie here already, because another mail brought them. */
export type KeptAttachment = Omit<NewAttachment, 'bytes'> & {
  digest: string;
  size: number;
  /** Of one that has just arrived: gives its bytes their place. */
  keep?(): void;
};
export interface NewMail extends MailPeople {
  id?: string;
  subject: string;
  body: { contentType: 'html' | 'text'; content: string };
  /** Date-time texts; an unknown date is empty. */
  receivedAt: string;
  sentAt?: string;
  isRead?: boolean;
  conversationId?: string;
  importance?: 'normal' | 'high';
  attachments?: readonly (NewAttachment | KeptAttachment)[];
  /** Why it has not left yet. */
  waits?: string;
}

export const FILES = 'mail';

export interface MailRow {
  id: string;
  subject: string;
  preview: string;
  people: string;
  received_at: string;
  sent_at: string;
  is_read: number;
  has_attachments: number;
  conversation: string;
  importance: string;
  waits: string;
}
interface AttachmentRow {
  id: string;
  name: string;
  content_type: string;
  size: number;
  digest: string;
  content_id: string;
}
export const SUMMARY = 'id, subject, preview, people, received_at, sent_at, is_read, has_attachments, conversation, importance, waits';

export function summary(mail: MailRow) {
  return {
    id: mail.id,
    subject: mail.subject,
    preview: mail.preview,
    // Kept with both lists, empty or not.
    ...(JSON.parse(mail.people) as MailPeople & Required<Pick<MailPeople, 'cc' | 'bcc'>>),
    receivedAt: mail.received_at,
    sentAt: mail.sent_at,
    isRead: mail.is_read === 1,
    hasAttachments: mail.has_attachments === 1,
    conversationId: mail.conversation || undefined,
    importance: mail.importance,
    waits: mail.waits || undefined,
  };
}

/** Files a mail in a mailbox and answers its id, which no other mail of any mailbox has. */
export function fileMail({ database, settings }: Platform, mailbox: string, folder: MailFolder, mail: NewMail): string {
  const { id = randomUUID(), from, to, cc = [], bcc = [], replyTo, waitsFor, attachments = [] } = mail;
  const text = mail.body.contentType === 'html' ? textOf(mail.body.content) : mail.body.content;
  const people = [from, ...to, ...cc, ...bcc].flatMap((person) => (person ? [person.name ?? '', person.address] : []));
  inOneStep(database, () => {
    run(
      database,
      'insert into mails (id, mailbox, folder, subject, preview, people, body, content_type, words, received_at, sent_at, is_read, has_attachments, conversation, importance, waits) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
      id,
      mailbox,
      folder,
      mail.subject,
      text.replace(/\s+/g, ' ').trim().slice(0, 200),
      JSON.stringify({ from, to, cc, bcc, replyTo, waitsFor }),
      mail.body.content,
      mail.body.contentType,
      searchable([mail.subject, ...people, text, ...attachments.map(({ name }) => name)].join(' ')),
      mail.receivedAt,
      mail.sentAt ?? mail.receivedAt,
      mail.isRead ? 1 : 0,
      attachments.some(({ contentId }) => !contentId) ? 1 : 0,
      mail.conversationId ?? '',
      mail.importance ?? 'normal',
      mail.waits ?? '',
    );
    if (folder === 'sent') noteWritten(database, mailbox);
    attachments.forEach((attachment, place) => {
      const { name, contentType, contentId = '' } = attachment;
      if ('digest' in attachment) attachment.keep?.();
      const { digest, size } =
        'bytes' in attachment ? { digest: keepBytes(settings, FILES, attachment.bytes), size: attachment.bytes.length } : attachment;
      run(
        database,
        'insert into mail_attachments values (?, ?, ?, ?, ?, ?, ?, ?)',
        randomUUID(),
        id,
        place,
        name,
        contentType,
        size,
        digest,
        contentId.toLowerCase(),
      );
    });
  });
  return id;
}

/** Elements whose text nobody reads. */
const SILENT = new Set(['script', 'style', 'title']);

/** What an HTML mail says. One look at each sign: a mail that is made to be slow must not hold up the server. */
export function textOf(html: string): string {
  const said: string[] = [];
  let silent = '';
  for (const token of htmlTokens(html)) {
    if (typeof token === 'string') {
      if (!silent) said.push(token);
    } else if (!silent && !token.closing && SILENT.has(token.name)) silent = token.name;
    else if (token.closing && token.name === silent) silent = '';
  }
  return decodeEntities(said.join(' '));
}

const isOff = ({ database }: Platform, mailbox: string): boolean =>
  !!row(database, 'select 1 from mailboxes where id = ? and is_off', mailbox);

/** Puts a mail into the inbox of everybody here whom it is meant for, or of nobody when that fails. Who blocked its sender does not get it. */
export function deliverMail(platform: Platform, recipients: readonly string[], mail: NewMail): { delivered: string[]; refused: string[] } {
  const delivered: string[] = [];
  const refused: string[] = [];
  const reached = new Set<string>();
  inOneStep(platform.database, () => {
    for (const address of recipients) {
      const mailbox = row<{ id: string }>(
        platform.database,
        `select id, 1 as rank from mailboxes where address = ?
         union select id, 2 from mailboxes where sender_address = ? collate nocase
         union select mailbox, 3 from linked_addresses where email = ? and is_active and is_in_house order by rank`,
        address,
        address,
        address,
      );
      if (!mailbox || isOff(platform, mailbox.id) || isBlocked(platform, mailbox.id, mail.from?.address)) refused.push(address);
      else {
        // Somebody can be named twice, or by two addresses.
        if (!reached.has(mailbox.id)) fileMail(platform, mailbox.id, 'inbox', { ...mail, id: undefined, isRead: false });
        reached.add(mailbox.id);
        delivered.push(address);
      }
    }
  });
  return { delivered, refused };
}

export function blockSender({ database }: Platform, mailbox: string, address: string): void {
  run(database, 'insert or ignore into blocked_senders values (?, ?)', mailbox, address);
}

const isBlocked = ({ database }: Platform, mailbox: string, address = ''): boolean =>
  !!row(database, 'select 1 from blocked_senders where mailbox = ? and address = ?', mailbox, address);

const OUTBOX_WAITS = 'Not sent yet: no other mail provider is connected here.';

export function listFolder({ database }: Platform, mailbox: string, folder: MailFolder, top: number) {
  const found = rows<MailRow>(
    database,
    `select ${SUMMARY} from mails where mailbox = ? and folder = ? order by received_at desc, rowid desc limit ?`,
    mailbox,
    folder,
    top,
  );
  return found.map((mail) => ({ ...summary(mail), ...(folder === 'outbox' && { waits: OUTBOX_WAITS }) }));
}

/** How many mails a folder holds, and how many of them nobody has read. */
export function countFolder({ database }: Platform, mailbox: string, folder: MailFolder): { total: number; unread: number } {
  const count = (which: string): number =>
    row<{ found: number }>(database, `select count(*) as found from mails where mailbox = ? and folder = ?${which}`, mailbox, folder)!
      .found;
  return { total: count(''), unread: count(' and is_read = 0') };
}

/** The rest of a conversation, wherever it was filed; drafts and what was thrown away are no part of it. */
export function listThread({ database }: Platform, mailbox: string, conversation: string) {
  const found = rows<MailRow>(
    database,
    `select ${SUMMARY} from mails where mailbox = ? and conversation = ? and conversation <> '' and folder not in ('drafts', 'spam', 'trash') order by received_at desc`,
    mailbox,
    conversation,
  );
  return found.map(summary);
}

/** A whole mail with the pictures that stand in its text. */
export async function readMail({ database, settings }: Platform, mailbox: { id: string; address: string }, id: string) {
  const found = row<MailRow & { body: string; content_type: string; folder: string }>(
    database,
    'select * from mails where mailbox = ? and id = ?',
    mailbox.id,
    id,
  );
  if (!found) refuse(404, 'This message is no longer here.');
  const attachments = rows<AttachmentRow>(database, 'select * from mail_attachments where mail = ? order by place', id);
  const inlineImages: Record<string, string> = {};
  for (const { content_id, content_type, digest } of attachments) {
    if (!content_id || !/^image\/[\w.+-]+$/.test(content_type)) continue;
    const bytes = await readFile(keptFile(settings, FILES, digest));
    inlineImages[content_id] = `data:${content_type};base64,${bytes.toString('base64')}`;
  }
  return {
    ...summary(found),
    ...(found.folder === 'outbox' && { waits: OUTBOX_WAITS }),
    ...(found.folder === 'drafts' && { isDraft: true }),
    mailbox: mailbox.address,
    body: { contentType: found.content_type, content: found.body },
    inlineImages,
    attachments: attachments.map(({ id, name, size, content_type, content_id }) => ({
      id,
      name,
      size,
      contentType: content_type,
      isInline: content_id !== '',
    })),
  };
}

/** An answer joins the conversation of the mail that it quotes; one that had none until now begins it. */
export function conversationWith({ database }: Platform, mailbox: string, quote: string | undefined): string {
  const quoted = row<{ conversation: string }>(
    database,
    'select conversation from mails where id = ? and mailbox = ?',
    quote ?? '',
    mailbox,
  );
  if (quoted?.conversation) return quoted.conversation;
  const conversation = randomUUID();
  if (quoted) run(database, 'update mails set conversation = ? where id = ?', conversation, quote!);
  return conversation;
}

/** What a draft says, and whose it is. */
export const draftText = ({ database }: Platform, id: string): { mailbox: string; body: string } | undefined =>
  row(database, "select mailbox, body from mails where id = ? and folder = 'drafts'", id);

/** Gives a draft other recipients. */
export function changePeople(
  { database }: Platform,
  id: string,
  change: (people: MailPeople) => Pick<MailPeople, 'to' | 'cc' | 'bcc'>,
): void {
  const people = JSON.parse(row<{ people: string }>(database, 'select people from mails where id = ?', id)!.people) as MailPeople;
  run(database, 'update mails set people = ? where id = ?', JSON.stringify({ ...people, ...change(people) }), id);
}

/** The files of a mail, in their order. */
export const filesOfMail = ({ database }: Platform, id: string): Pick<KeptAttachment, 'digest' | 'size'>[] =>
  rows(database, 'select digest, size from mail_attachments where mail = ? order by place', id);

/** One file, with the mailbox that its mail lies in. */
export const fileWithMailbox = (
  { database }: Platform,
  id: string,
): (Pick<KeptAttachment, 'digest' | 'size'> & { mailbox: string }) | undefined =>
  row(database, 'select digest, size, mailbox from mail_attachments join mails on mails.id = mail where mail_attachments.id = ?', id);

export function markRead({ database }: Platform, mailbox: string, id: string): void {
  run(database, 'update mails set is_read = 1 where mailbox = ? and id = ? and is_read = 0', mailbox, id);
}

export function findAttachment({ database, settings }: Platform, mailbox: string, mail: string, attachment: string) {
  const found = row<AttachmentRow>(
    database,
    'select mail_attachments.* from mail_attachments join mails on mails.id = mail where mailbox = ? and mail = ? and mail_attachments.id = ?',
    mailbox,
    mail,
    attachment,
  );
  if (!found) refuse(404, 'This attachment is no longer here.');
  return { file: keptFile(settings, FILES, found.digest), digest: found.digest, name: found.name, type: found.content_type };
}

/**
 * Moves a mail, and tells the folder that it lies in now: a draft that comes back can be written on, and what was sent is no mail that came.
 * Asked again after a lost answer, it succeeds and changes nothing.
 */
export function moveMail({ database }: Platform, mailbox: string, id: string, folder: MailFolder): MailFolder {
  const moved = run(
    database,
    `update mails set is_draft = is_draft or folder = 'drafts', sent_in = case when folder in ('sent', 'outbox') then folder else sent_in end,
       folder = case when ? <> 'inbox' then ? when is_draft or folder = 'drafts' then 'drafts' when folder in ('sent', 'outbox') then folder
         when sent_in <> '' then sent_in else 'inbox' end
     where mailbox = ? and id = ?`,
    folder,
    folder,
    mailbox,
    id,
  );
  if (moved === 0) refuse(404, 'This message is no longer here.');
  return row<{ folder: MailFolder }>(database, 'select folder from mails where id = ?', id)!.folder;
}

/** Deletes a mail for good, from Deleted alone: one that was restored meanwhile stays. */
export function purgeMail(platform: Platform, mailbox: string, id: string): void {
  const { database } = platform;
  if (row(database, 'select 1 from purged_mails where mailbox = ? and id = ?', mailbox, id)) return;
  const found = row<{ folder: string }>(database, 'select folder from mails where mailbox = ? and id = ?', mailbox, id);
  if (!found) refuse(404, 'This message is no longer here.');
  if (found.folder !== 'trash') refuse(409, 'This message is no longer in Deleted.');
  inOneStep(database, () => {
    run(database, 'insert into purged_mails values (?, ?)', id, mailbox);
    deleteMail(platform, id);
  });
}

/** By folder and digest: for how many messages that are just being sent. */
const held = new Map<string, number>();
const heldName = ({ settings }: Platform, digest: string): string => `${settings.dataFolder} ${digest}`;

/** Whether any mail brings these bytes, or is about to. */
export const hasFile = (platform: Platform, digest: string): boolean =>
  held.has(heldName(platform, digest)) || !!row(platform.database, 'select 1 from mail_attachments where digest = ?', digest);

/** What a message carries stays until it is sent, also when the draft that brought it is deleted meanwhile. Call what this gives then. */
export function holdFiles(platform: Platform, files: readonly { digest?: string }[]): () => void {
  const digests = files.flatMap(({ digest }) => digest ?? []);
  const count = (digest: string, more: number): number => {
    const name = heldName(platform, digest);
    const now = (held.get(name) ?? 0) + more;
    if (now > 0) held.set(name, now);
    else held.delete(name);
    return now;
  };
  for (const digest of digests) count(digest, 1);
  return () => {
    for (const digest of digests) if (count(digest, -1) === 0) noteUnnamed(platform.database, FILES, digest);
  };
}

export function deleteMail({ database }: Platform, id: string): void {
  run(database, 'delete from mails where id = ?', id);
}
