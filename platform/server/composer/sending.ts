// Sends a message: to the members of this system at once, and into the Outbox for everybody else, whom nothing from here reaches.

import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { QUOTE_LIMITS } from '#composer/rules/quoted-html.ts';
import { isAddress, MOST_RECIPIENTS, TOO_MANY_RECIPIENTS } from '#composer/rules/recipients.ts';
import type { SendResult } from '#composer/rules/records.ts';
import { CANNOT_SEAL, DRAFT_SENT, type Judgement, judgeSend } from '#composer/rules/send-answer.ts';
import { plainTextToRichHtml, SIGNATURE_MAX_HTML_CHARACTERS } from '#mail/rules/sanitise.ts';
import { ARTWORK_CONTENT_ID } from '#signature/rules/block.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { isAddressTaken, isLinkedTo, isOurs } from '../mail/linked-addresses.ts';
import { mailboxAt } from '../mail/mailboxes.ts';
import {
  conversationWith,
  deliverMail,
  fileMail,
  holdFiles,
  type KeptAttachment,
  type NewAttachment,
  type NewMail,
} from '../mail/store.ts';
import { cleaned, lengthOfMarkup } from './clean-text.ts';
import { filesOf, people, type WrittenMessage, withPicturesBeside } from './message.ts';
import { wholeQuote } from './quote.ts';

export const sendTables = `create table sends (request text primary key, mailbox text not null references mailboxes on delete cascade, digest text not null, answer text not null, sent_at integer not null);
   create index sends_by_digest on sends (mailbox, digest, sent_at);`;

/** By the name that the drafts of a message have, once nothing of it is left to send. */
export const sentMessageTables = `alter table sends add column message text not null default '';
   create index sends_by_message on sends (message) where message <> '';`;

interface Mailbox {
  id: string;
  address: string;
  display_name: string;
  sender_address: string;
}

/** The draft that a message came from. From now on `message` also stands where somebody was not reached. */
export const sentDraftTables = "alter table sends add column draft text not null default '';";
export const sentDraftIndex = "create index sends_by_draft on sends (draft) where draft <> '';";

/** For so long the very same message counts as one that was repeated by mistake. */
const REPEATED_MS = 2 * 60_000;

/** The answer that a request got when it came before. */
export function earlierAnswer({ database }: Platform, own: readonly Mailbox[], request: string): SendResult | undefined {
  const found = row<{ mailbox: string; answer: string }>(database, 'select mailbox, answer from sends where request = ?', request);
  return found && own.some(({ id }) => id === found.mailbox) ? (JSON.parse(found.answer) as SendResult) : undefined;
}

/** What became of a message, once it has gone: by the name that its drafts have. One that comes late would stand for it. */
export function answerToMessage({ database }: Platform, own: readonly Pick<Mailbox, 'id'>[], message: string): Judgement | undefined {
  return answersTo(database, own, message)
    .map((answer) => judgeSend(answer))
    .find(({ done }) => done);
}

function answersTo(database: Database, own: readonly Pick<Mailbox, 'id'>[], message: string): SendResult[] {
  const found = rows<{ mailbox: string; answer: string }>(
    database,
    "select mailbox, answer from sends where message = ? and message <> ''",
    message,
  );
  return found.filter(({ mailbox }) => own.some(({ id }) => id === mailbox)).map(({ answer }) => JSON.parse(answer) as SendResult);
}

/** Who has a message already, of which somebody else was not reached. */
export const reachedBy = ({ database }: Platform, own: readonly Pick<Mailbox, 'id'>[], message: string): string[] =>
  answersTo(database, own, message).flatMap(({ results = [] }) => results.map(({ recipient }) => recipient));

/** Somebody opened a message's draft in another window, and sent it from there. */
export const isSentElsewhere = ({ database }: Platform, draft: string, message: string): boolean =>
  rows<{ answer: string }>(database, "select answer from sends where draft = ? and draft <> '' and message <> ?", draft, message).some(
    ({ answer }) => judgeSend(JSON.parse(answer) as SendResult).done,
  );

interface Sending {
  /** What its drafts are known by. */
  name?: string;
  /** The one that it was opened from. */
  draft?: string;
  /** Whether its writer knows that somebody else has sent that one. An older page can't say it, and is not refused. */
  knowsSent?: boolean;
  kept?: Parameters<typeof filesOf>[1];
}

/** Sends a message once, however often its request comes. */
export async function sendMessage(
  platform: Platform,
  mailbox: Mailbox,
  message: WrittenMessage,
  request: string,
  { name = '', draft = '', knowsSent, kept }: Sending = {},
): Promise<SendResult> {
  const { database } = platform;
  const recipients = [...new Set([message.to, message.cc, message.bcc].flatMap((field) => people(field).map(({ address }) => address)))];
  if ([message.to, message.cc, message.bcc].some((field) => people(field).length > MOST_RECIPIENTS)) refuse(400, TOO_MANY_RECIPIENTS);
  if (!recipients.some(isAddress)) refuse(400, 'Enter at least one To email address.');
  // Nobody's key is known here, and what was meant to be sealed must not go open.
  if (message.encrypted) refuse(422, CANNOT_SEAL);
  const files = filesOf(message, kept);
  const digest = digestOf(message, files);
  const since = Date.now() - REPEATED_MS;
  // The same words of one draft, open in two places, are the same message however late they come.
  const again = "select 1 from sends where mailbox = ? and digest = ? and (sent_at > ? or (draft = ? and draft <> ''))";
  if (row(database, again, mailbox.id, digest, since, draft)) return { sent: 0, skipped: true };
  if (knowsSent === false && isSentElsewhere(platform, draft, name))
    refuse(422, 'This draft was sent from another window, with other words. Look in Sent; the next press on Send sends yours too.', {
      code: DRAFT_SENT,
    });

  const release = holdFiles(
    platform,
    files.map((file) => ('digest' in file ? file : {})),
  );
  try {
    return deliver(platform, mailbox, recipients, await mailOf(platform, mailbox, message, files), { request, digest, name, draft });
  } finally {
    release();
  }
}

/** What a send is known by. */
type Known = Record<'request' | 'digest' | 'name' | 'draft', string>;

function deliver(
  platform: Platform,
  mailbox: Mailbox,
  recipients: readonly string[],
  mail: NewMail,
  { request, digest, name, draft }: Known,
): SendResult {
  const { database } = platform;
  // Another provider would have to send what is written from an address of its own.
  const inside = isOurs(database, mail.from?.address ?? '') ? recipients.filter((address) => isOurs(database, address)) : [];
  const outside = recipients.filter((address) => !inside.includes(address));

  return inOneStep(database, () => {
    // Nobody learns from a mail who got a blind copy.
    const { delivered, refused } = deliverMail(platform, inside, { ...mail, bcc: [] });
    if (delivered.length + outside.length === 0) refuse(422, whyRefused(database, refused));
    if (delivered.length > 0) fileMail(platform, mailbox.id, 'sent', { ...mail, isRead: true });
    const waitsFor = [...mail.to, ...(mail.cc ?? []), ...(mail.bcc ?? [])].filter(({ address }) => outside.includes(address));
    if (outside.length > 0) fileMail(platform, mailbox.id, 'outbox', { ...mail, waitsFor, isRead: true });
    const answer: SendResult = {
      sent: delivered.length,
      accepted: outside.length > 0,
      waiting: outside.length,
      partial: refused.length > 0,
      failed: refused.length,
      refused,
      results: [...delivered, ...outside].map((recipient) => ({ recipient })),
      auditRecorded: true,
    };
    run(
      database,
      'insert into sends (request, mailbox, digest, answer, sent_at, message, draft) values (?, ?, ?, ?, ?, ?, ?)',
      request,
      mailbox.id,
      digest,
      JSON.stringify(answer),
      Date.now(),
      name,
      draft,
    );
    return answer;
  });
}

/** A mailbox that is switched off is there all the same, and so is that of somebody who wants no mail of this sender. */
function whyRefused(database: Database, addresses: readonly string[]): string {
  const there = addresses.filter((address) => isAddressTaken(database, address));
  const missing = addresses.filter((address) => !there.includes(address));
  return [
    missing.length > 0 ? `There is no mailbox ${missing.join(', ')}.` : '',
    there.length > 0 ? `${there.join(', ')} ${there.length === 1 ? 'takes' : 'take'} no mail.` : '',
  ]
    .filter(Boolean)
    .join(' ');
}

/** Signatures name the standard artwork, and the mail brings it. */
const ARTWORK: NewAttachment = {
  name: 'signature.png',
  contentType: 'image/png',
  bytes: readFileSync(new URL('../../../pictures/assets/QUORLEN_Signature.png', import.meta.url)),
  contentId: ARTWORK_CONTENT_ID,
};

/** Pictures make a text long, not its words. */
const LONGEST_TEXT = 40_000_000;

const sha256 = (content: string | Uint8Array): string => createHash('sha256').update(content).digest('hex');

/** Alike for the same message, whether its files came along or were there. */
function digestOf(message: WrittenMessage, files: readonly (NewAttachment | KeptAttachment)[]): string {
  const attachments = files.map((file) => [file.name, file.contentType, 'bytes' in file ? sha256(file.bytes) : file.digest]);
  return sha256(JSON.stringify({ ...message, attachments }));
}

async function mailOf(
  platform: Platform,
  mailbox: Mailbox,
  message: WrittenMessage,
  files: readonly (NewAttachment | KeptAttachment)[],
): Promise<NewMail> {
  const { database } = platform;
  const address = message.fromAddress || mailbox.sender_address || mailbox.address;
  const mayUse =
    [mailbox.address, mailbox.sender_address].some((own) => own.toLowerCase() === address.toLowerCase()) ||
    isLinkedTo(database, mailbox.id, address);
  if (!mayUse) refuse(403, `You can't send from ${address}.`);

  // Members are known by name.
  const named = (addresses: string) =>
    people(addresses).map((person) => ({ ...person, name: mailboxAt(database, person.address)?.display_name }));
  const quoted = await wholeQuote(platform, mailbox, message);
  // Its words count; a picture in it travels as one.
  if (lengthOfMarkup(message.signatureHtml) > SIGNATURE_MAX_HTML_CHARACTERS) refuse(413, 'This signature is too large.');
  const html = [
    await cleaned(message.bodyHtml || plainTextToRichHtml(message.body), message.body, {
      allowEmpty: true,
      maxHtmlCharacters: LONGEST_TEXT,
    }),
    message.signatureRemoved
      ? ''
      : await cleaned(message.signatureHtml, message.signaturePlain, {
          allowEmpty: true,
          maxHtmlCharacters: LONGEST_TEXT,
          signatureStyleMode: true,
        }),
    quoted && (await cleaned(quoted, '', { ...QUOTE_LIMITS, maxHtmlCharacters: LONGEST_TEXT })),
  ];
  const { html: content, pictures } = withPicturesBeside(html.filter(Boolean).join('<br>'));
  const now = new Date().toISOString();
  return {
    from: { name: mailbox.display_name, address },
    to: named(message.to),
    cc: named(message.cc),
    bcc: named(message.bcc),
    subject: message.subject,
    body: { contentType: 'html', content },
    receivedAt: now,
    sentAt: now,
    conversationId: conversationWith(platform, mailbox.id, message.answers ?? message.quote),
    attachments: [...files, ...pictures, ...(content.includes(`cid:${ARTWORK_CONTENT_ID}`) ? [ARTWORK] : [])],
  };
}
