// Drafts. Each is a mail of the folder Drafts, with what only the composer needs beside it.
import { createHash, randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { picturesIn, withPictures } from '#composer/rules/kept-contents.ts';
import type { DraftAnswer, DraftRequest, KeptContents, ServerDraft } from '#composer/rules/records.ts';
import { plainTextToRichHtml } from '#mail/rules/sanitise.ts';
import { row, rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import {
  deleteMail,
  draftText,
  fileMail,
  filesOfMail,
  findAttachment,
  type KeptAttachment,
  type MailPeople,
  readMail,
} from '../mail/store.ts';
import { filesOf, people, refuseUnknown } from './message.ts';

/** A message being written keeps one request id through all its saves, so that none makes a second draft when an answer is lost. */
export const draftTables = `create table drafts (mail text primary key references mails on delete cascade, request text not null default '', quoted text not null default '');
   create index drafts_by_request on drafts (request);`;
export const draftStateTables = `alter table drafts add column edits integer not null default 0;
   alter table drafts add column version text not null default '';
   alter table drafts add column encrypted integer not null default 0;`;
export const draftSignatures = 'alter table drafts add column signature text;';

interface Mailbox {
  id: string;
  address: string;
  display_name: string;
}
interface DraftRow {
  id: string;
  mailbox: string;
  body: string;
  request: string;
  quoted: string;
  edits: number;
  version: string;
  encrypted: number;
  /** Null where it is the mailbox's own. */
  signature: string | null;
}

const WITHOUT_MORE = { request: '', quoted: '', edits: 0, version: '', encrypted: 0, signature: null };

/** A draft in one of these mailboxes. */
function draftIn(platform: Platform, own: readonly Mailbox[], id: string): DraftRow | undefined {
  const text = draftText(platform, id);
  if (!own.some((mailbox) => mailbox.id === text?.mailbox)) return undefined;
  const more = row<typeof WITHOUT_MORE>(
    platform.database,
    'select request, quoted, edits, version, encrypted, signature from drafts where mail = ?',
    id,
  );
  return { id, ...text!, ...(more ?? WITHOUT_MORE) };
}

/** What was kept of a message while it was written. */
function draftsOf(platform: Platform, own: readonly Mailbox[], message: string): DraftRow[] {
  const kept = message ? rows<{ mail: string }>(platform.database, 'select mail from drafts where request = ?', message) : [];
  return kept.flatMap(({ mail }) => draftIn(platform, own, mail) ?? []);
}

type Named = Pick<DraftRequest, 'draftId' | 'requestId'>;

const earlierSave = (platform: Platform, own: readonly Mailbox[], { draftId, requestId }: Named): DraftRow | undefined =>
  draftsOf(platform, own, requestId)[0] ?? draftIn(platform, own, draftId);

const BOTH_KEPT = 'This draft was changed in another window. Both are kept.';

/** Keeps a draft in a mailbox. `own` are the mailboxes of the person: a draft moves between these alone. */
export function saveDraft(
  platform: Platform,
  mailbox: Mailbox,
  own: readonly Mailbox[],
  message: DraftRequest,
  quoted: string,
): DraftAnswer & { draft: { id: string } } {
  const { database } = platform;
  const { requestId, edits, version } = message;
  const before = earlierSave(platform, own, message);
  const isSameMessage = !!requestId && before?.request === requestId;
  // A page that ends sends its last save beside one that is still on its way.
  if (before && isSameMessage && before.edits > edits) return { draft: { id: before.id, version: before.version } };
  const isOthers = !!before && !isSameMessage && !!version && version !== before.version;
  const attachments = filesOf(message, keptFiles(platform, before));
  const saved = randomUUID();
  let id = isOthers ? undefined : before?.id;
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
    run(
      database,
      'insert into drafts (mail, request, quoted, edits, version, encrypted, signature) values (?, ?, ?, ?, ?, ?, ?)',
      id,
      requestId,
      quoted,
      edits,
      saved,
      message.encrypted ? 1 : 0,
      message.ownSignature ? (message.signatureRemoved ? '' : message.signatureHtml) : null,
    );
  };
  if (id) deleteMail(platform, id, file);
  else file();
  return { draft: { id: id!, version: saved, kept: keptContents(platform, id!, message) }, ...(isOthers && { warning: BOTH_KEPT }) };
}

type KeptFile = Pick<KeptAttachment, 'digest' | 'size'>;

const keptFiles =
  (platform: Platform, draft: DraftRow | undefined) =>
  (name: string): KeptFile | undefined =>
    draft && filesOfMail(platform, draft.id).find(({ digest }) => digest === name);

/** Finds the files that a message only names, because its draft has them. */
export const keptFilesOf = (platform: Platform, own: readonly Mailbox[], message: Named) =>
  keptFiles(platform, earlierSave(platform, own, message));

const nameOfPicture = (content: string): string => createHash('sha256').update(content, 'latin1').digest('base64url');

/** Names what the client holds: of a quote that it only names it has no pictures. */
function keptContents(platform: Platform, mail: string, texts: Pick<DraftRequest, 'bodyHtml' | 'forwardedHtml'>): KeptContents {
  return { files: filesOfMail(platform, mail).map(({ digest }) => digest), pictures: picturesIn(texts).map(nameOfPicture) };
}

/** The message with the pictures that it only names, from what was saved of it before. */
export function withKeptPictures<Message extends Pick<DraftRequest, 'attachments' | 'bodyHtml' | 'forwardedHtml'>>(
  platform: Platform,
  own: readonly Mailbox[],
  message: Message,
  draft: Named,
): Message {
  let pictures: Map<string, string> | undefined;
  return withPictures(message, (name) => {
    const { body = '', quoted = '' } = (!pictures && earlierSave(platform, own, draft)) || {};
    pictures ??= new Map(picturesIn({ bodyHtml: body, forwardedHtml: quoted }).map((content) => [nameOfPicture(content), content]));
    return pictures.get(name) ?? refuseUnknown();
  });
}

const addresses = (given: MailPeople['to'] = []): string[] => given.map(({ address }) => address);

/** By its own id, or by that of the message which it was kept for. */
export async function readDraft(platform: Platform, mailbox: Mailbox, name: string): Promise<ServerDraft> {
  const draft = draftIn(platform, [mailbox], name) ?? draftsOf(platform, [mailbox], name)[0];
  if (!draft) refuse(404, 'This draft is no longer here.');
  const { id } = draft;
  const { to, cc, bcc, subject, body, attachments } = await readMail(platform, mailbox, id);
  const files = attachments.map(async ({ id: attachment, name, size, contentType }) => {
    const { file } = findAttachment(platform, mailbox.id, id, attachment);
    return { name, size, contentType, contentBase64: (await readFile(file)).toString('base64') };
  });
  const editableHtml = body.contentType === 'html' ? body.content : plainTextToRichHtml(body.content);
  return {
    id,
    version: draft.version,
    kept: keptContents(platform, id, { bodyHtml: editableHtml, forwardedHtml: draft.quoted }),
    to: addresses(to),
    cc: addresses(cc),
    bcc: addresses(bcc),
    subject,
    editableHtml,
    forwardedHtml: draft.quoted,
    ...(draft.signature !== null && { signatureHtml: draft.signature }),
    encrypted: draft.encrypted === 1,
    attachments: await Promise.all(files),
  };
}

/** Takes a draft away. Asked again after a lost answer, it succeeds. */
export function deleteDraft(platform: Platform, mailbox: Mailbox, id: string): void {
  if (draftIn(platform, [mailbox], id)) deleteMail(platform, id);
}

/** The drafts of a message that was sent: its own, and the one that it was opened from unless another window wrote on there. */
export function dropDraftsOf(
  platform: Platform,
  own: readonly Mailbox[],
  { message, draftId, draftVersion }: { message: string; draftId: string; draftVersion: string },
): void {
  const opened = draftIn(platform, own, draftId);
  const drafts = draftsOf(platform, own, message);
  if (opened?.version === draftVersion && opened.request !== message) drafts.push(opened);
  for (const { id } of drafts) deleteMail(platform, id);
}
