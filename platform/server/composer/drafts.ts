// Drafts. Each is a mail of the folder Drafts, with what only the composer needs beside it.
import { createHash, randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import {
  belongsThere,
  comingIn,
  idOfForwarded,
  lengthOfComing,
  nameOfFile,
  picturesIn,
  withPictures,
} from '#composer/rules/kept-contents.ts';
import { addressesIn } from '#composer/rules/recipients.ts';
import type { DraftAnswer, DraftRequest, KeptContents, ServerDraft } from '#composer/rules/records.ts';
import { withoutReached } from '#composer/rules/send-answer.ts';
import { plainTextToRichHtml } from '#mail/rules/sanitise.ts';
import { row, rows, run, type Value } from '../base/database.ts';
import { keptFile } from '../base/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import {
  changePeople,
  deleteMail,
  draftText,
  FILES,
  fileMail,
  filesOfMail,
  fileWithMailbox,
  findAttachment,
  type KeptAttachment,
  type MailPeople,
  readMail,
} from '../mail/store.ts';
import { type FindFile, filesOf, people, refuseUnknown } from './message.ts';
import { wholeQuote } from './quote.ts';
import { answerToMessage, isSentElsewhere, reachedBy } from './sending.ts';

/** A message being written keeps one request id through all its saves, so that none makes a second draft when an answer is lost. */
export const draftTables = `create table drafts (mail text primary key references mails on delete cascade, request text not null default '', quoted text not null default '');
   create index drafts_by_request on drafts (request);`;
export const draftStateTables = `alter table drafts add column edits integer not null default 0;
   alter table drafts add column version text not null default '';
   alter table drafts add column encrypted integer not null default 0;`;
export const draftSignatures = 'alter table drafts add column signature text;';
export const draftWaits = `alter table drafts add column answers text not null default '';
   alter table drafts add column unsent integer not null default 0;
   alter table drafts add column waiting text not null default '';`;
/** The draft that several people had open, of which one goes on in this one. */
export const draftSources = "alter table drafts add column source text not null default '';";
/** How much of each message ever came here, also once its draft is gone. */
export const draftsHeard = 'create table drafts_heard (request text primary key, edits integer not null);';

interface Mailbox {
  id: string;
  address: string;
  display_name: string;
}
interface DraftMore {
  request: string;
  quoted: string;
  edits: number;
  version: string;
  encrypted: number;
  /** Null where it is the mailbox's own. */
  signature: string | null;
  answers: string;
  unsent: number;
  /** The save as it came, when its files and pictures were still on their way. */
  waiting: string;
  source: string;
}
interface DraftRow extends DraftMore {
  id: string;
  mailbox: string;
  body: string;
}

const WITHOUT_MORE: DraftMore = {
  request: '',
  quoted: '',
  edits: 0,
  version: '',
  encrypted: 0,
  signature: null,
  answers: '',
  unsent: 0,
  waiting: '',
  source: '',
};

/** A draft in one of these mailboxes. */
function draftIn(platform: Platform, own: readonly Mailbox[], id: string): DraftRow | undefined {
  const text = draftText(platform, id);
  if (!own.some((mailbox) => mailbox.id === text?.mailbox)) return undefined;
  const more = row<DraftMore>(platform.database, `select ${Object.keys(WITHOUT_MORE).join(', ')} from drafts where mail = ?`, id);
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

/** What all versions of a draft have in common that people made who had it open together. */
export function sourceOf(platform: Platform, own: readonly Mailbox[], message: Named): string {
  const draft = earlierSave(platform, own, message);
  return draft?.source || draft?.id || message.draftId;
}

const BOTH_KEPT = 'This draft was changed in another window. Both are kept.';
const SENT_ELSEWHERE = 'This draft was sent from another window. What you write here is kept as a new one.';
const NOT_SENT = 'Not sent yet';

/** Keeps a draft in a mailbox. `own` are the mailboxes of the person: a draft moves between these alone. */
export async function saveDraft(
  platform: Platform,
  own: readonly Mailbox[],
  given: DraftRequest,
  arrived?: FindFile,
): Promise<DraftAnswer> {
  const mailbox = own.find(({ id }) => id === given.profile)!;
  const message = withKeptPictures(platform, own, given, given);
  const quoted = await wholeQuote(platform, mailbox, message);
  // The page ended while it was sent, and kept it to be safe.
  if (answerToMessage(platform, own, message.requestId)) return {};
  // It was kept while it was sent, and some have it by now.
  const reached = message.unsent ? reachedBy(platform, own, message.requestId) : [];
  if (reached.length > 0) {
    const [to, cc, bcc] = [message.to, message.cc, message.bcc].map(addressesIn);
    const left = withoutReached({ to: to!, cc: cc!, bcc: bcc! }, reached);
    Object.assign(message, { to: left.to.join('; '), cc: left.cc.join('; '), bcc: left.bcc.join('; ') });
  }
  const { requestId, edits, version } = message;
  const before = earlierSave(platform, own, message);
  if (message.late && !isNews(platform, message, before)) return {};
  const isSameMessage = !!requestId && before?.request === requestId;
  // A page that ends sends its last save beside one that is still on its way.
  const isOvertaken = isSameMessage && before!.edits > edits;
  if (isOvertaken && !before!.waiting) return { draft: { id: before!.id, version: before!.version } };
  const isOthers = !!before && !isSameMessage && !!version && version !== before.version;
  const draft = fileDraft(platform, own, mailbox, { given, message, quoted, before, isNew: isOthers, arrived });
  const isSent = !before && isSentElsewhere(platform, message.draftId, requestId);
  if (!isOvertaken) return { draft, ...(isOthers && { warning: BOTH_KEPT }), ...(isSent && { warning: SENT_ELSEWHERE }) };
  // Newer words came first, and waited for the files and pictures of this save.
  const newer = JSON.parse(before!.waiting) as DraftRequest;
  const complete = withKeptPictures(platform, own, newer, newer);
  const { id, version: saved } = fileDraft(platform, own, own.find(({ id }) => id === newer.profile) ?? mailbox, {
    given: newer,
    message: complete,
    quoted: newer.quote === undefined ? complete.forwardedHtml : before!.quoted,
    before: earlierSave(platform, own, newer),
  });
  return { draft: { id, version: saved, kept: draft.kept } };
}

/** What lay on a device until now brings nothing back that was saved, and then deleted or sent, since. */
function isNews({ database }: Platform, { requestId, edits, draftId, unsent }: DraftRequest, before: DraftRow | undefined): boolean {
  const heard = row<{ edits: number }>(database, 'select edits from drafts_heard where request = ?', requestId);
  if (!before) return !heard && !draftId;
  if (!heard || heard.edits < edits) return true;
  // The words are there, but not that they were to be sent.
  return !!unsent && heard.edits === edits && before.request === requestId && !before.unsent;
}

interface Filing {
  /** As it came. */
  given: DraftRequest;
  /** With all that is there of its pictures. */
  message: DraftRequest;
  quoted: string;
  before: DraftRow | undefined;
  /** It leaves the draft before it alone. */
  isNew?: boolean;
  arrived?: FindFile;
}

function fileDraft(
  platform: Platform,
  own: readonly Mailbox[],
  mailbox: Mailbox,
  { given, message, quoted, before, isNew, arrived }: Filing,
) {
  const { database } = platform;
  const ofDraft = keptFiles(platform, before);
  const kept: FindFile = (name) => arrived?.(name) ?? ofDraft(name) ?? fileOfOther(platform, own, name);
  const there = message.attachments.filter(({ contentBase64 }) => {
    const name = nameOfFile(contentBase64);
    const mayBeMissing = name !== undefined && (lengthOfComing(name) ?? idOfForwarded(name)) !== undefined;
    return !mayBeMissing || kept(name);
  });
  const attachments = filesOf({ ...message, attachments: there }, kept);
  const coming = comingIn(given);
  // The same state of it can come a second time, from an upload that began before the send.
  const isSameState = !!message.requestId && before?.request === message.requestId && before.edits === message.edits;
  const isUnsent = !!message.unsent || (isSameState && before.unsent === 1);
  const version = randomUUID();
  let id = isNew ? undefined : before?.id;
  const source = id ? before!.source : sourceOf(platform, own, message);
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
      waits: isUnsent ? NOT_SENT : '',
    });
    const more: DraftMore = {
      request: message.requestId,
      quoted,
      edits: message.edits,
      version,
      encrypted: message.encrypted ? 1 : 0,
      signature: message.ownSignature ? (message.signatureRemoved ? '' : message.signatureHtml) : null,
      answers: message.answers ?? message.quote ?? '',
      unsent: isUnsent ? 1 : 0,
      waiting: coming.files.length + coming.pictures.length > 0 ? JSON.stringify(given) : '',
      source,
    };
    const fields = Object.keys(more);
    run(
      database,
      `insert into drafts (mail, ${fields.join(', ')}) values (?${', ?'.repeat(fields.length)})`,
      id,
      ...(Object.values(more) as Value[]),
    );
    run(
      database,
      'insert into drafts_heard values (?, ?) on conflict do update set edits = max(edits, excluded.edits)',
      message.requestId,
      message.edits,
    );
  };
  if (id) deleteMail(platform, id, file);
  else file();
  return { id: id!, version, kept: keptContents(platform, id!, message) };
}

type KeptFile = Pick<KeptAttachment, 'digest' | 'size'>;

const keptFiles =
  (platform: Platform, draft: DraftRow | undefined) =>
  (name: string): KeptFile | undefined =>
    draft &&
    filesOfMail(platform, draft.id).find(
      ({ digest, size }) =>
        digest === name || (lengthInBase64(size) === lengthOfComing(name) && belongsThere(inBase64(platform, digest), name)),
    );
/** A file of another mail, which travels on with this one. */
function fileOfOther(platform: Platform, own: readonly Mailbox[], name: string): KeptFile | undefined {
  const found = fileWithMailbox(platform, idOfForwarded(name) ?? '');
  return found && own.some(({ id }) => id === found.mailbox) ? { digest: found.digest, size: found.size } : undefined;
}

const inBase64 = ({ settings }: Platform, digest: string): string => readFileSync(keptFile(settings, FILES, digest), 'base64');
const lengthInBase64 = (size: number): number => Math.ceil(size / 3) * 4;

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
  let there: Map<string, string> | undefined;
  const whole = withPictures(message, (name) => {
    const { body = '', quoted = '' } = (!there && earlierSave(platform, own, draft)) || {};
    there ??= new Map(picturesIn({ bodyHtml: body, forwardedHtml: quoted }).map((content) => [nameOfPicture(content), content]));
    if (lengthOfComing(name) !== undefined) return [...there.values()].find((content) => belongsThere(content, name)) ?? '';
    return there.get(name) ?? refuseUnknown();
  });
  return { ...whole, bodyHtml: withoutEmpty(whole.bodyHtml), forwardedHtml: withoutEmpty(whole.forwardedHtml) };
}

/** Pictures that are still on their way leave no broken frame. */
const withoutEmpty = (html: string): string => html.replace(/<img\b[^<>]* src="data:image\/[\w+.-]+;base64,"[^>]*>/g, '');

/** What a draft still waits for, in words. */
function missingIn(platform: Platform, draft: DraftRow): string[] {
  if (!draft.waiting) return [];
  const { files, pictures } = comingIn(JSON.parse(draft.waiting) as DraftRequest);
  const kept = keptFiles(platform, draft);
  const there = picturesIn({ bodyHtml: draft.body, forwardedHtml: draft.quoted });
  return [
    ...files.flatMap(({ name, place }) => (kept(place) ? [] : `“${name}”`)),
    ...(pictures.every((place) => there.some((content) => belongsThere(content, place))) ? [] : ['a picture']),
  ];
}

const addresses = (given: MailPeople['to'] = []): string[] => given.map(({ address }) => address);

/** By its own id, or by that of the message which it was kept for. */
export async function readDraft(platform: Platform, own: readonly Mailbox[], asked: string, name: string): Promise<ServerDraft> {
  const shown = own.filter(({ id }) => id === asked);
  // Whoever chose another sender has the message there only with its next save.
  const draft = draftIn(platform, shown, name) ?? draftsOf(platform, own, name)[0];
  if (!draft) {
    const sent = answerToMessage(platform, own, name);
    if (sent?.done) refuse(410, sent.notice);
    refuse(404, 'This draft is no longer here.');
  }
  const { id } = draft;
  const mailbox = own.find((one) => one.id === draft.mailbox)!;
  const { from, to, cc, bcc, subject, body, attachments } = await readMail(platform, mailbox, id);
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
    fromAddress: from?.address,
    answers: draft.answers || undefined,
    unsent: draft.unsent === 1,
    missing: missingIn(platform, draft),
    attachments: await Promise.all(files),
  };
}

/** Takes a draft away, or just this state of it. Asked again after a lost answer, it succeeds. */
export function deleteDraft(platform: Platform, mailbox: Mailbox, id: string, version?: string): void {
  const draft = draftIn(platform, [mailbox], id);
  if (draft && (!version || version === draft.version)) deleteMail(platform, id);
}

interface Sent {
  message: string;
  draftId: string;
  draftVersion: string;
}

/** The drafts of a message that was sent: its own, and the one that it was opened from unless another window wrote on there. */
function draftsOfSent(platform: Platform, own: readonly Mailbox[], { message, draftId, draftVersion }: Sent): DraftRow[] {
  const opened = draftIn(platform, own, draftId);
  const drafts = draftsOf(platform, own, message);
  if (opened?.version === draftVersion && opened.request !== message) drafts.push(opened);
  return drafts;
}

export function dropDraftsOf(platform: Platform, own: readonly Mailbox[], sent: Sent): void {
  for (const { id } of draftsOfSent(platform, own, sent)) deleteMail(platform, id);
}

/** Some have the message: its draft goes on for the others. */
export function leaveReached(platform: Platform, own: readonly Mailbox[], sent: Sent, reached: readonly string[]): void {
  for (const { id } of draftsOfSent(platform, own, sent))
    changePeople(platform, id, ({ to, cc, bcc }) => {
      const left = withoutReached({ to: addresses(to), cc: addresses(cc), bcc: addresses(bcc) }, reached);
      const [first, copies, blind] = [left.to, left.cc, left.bcc].map((field) => field.map((address) => ({ address })));
      return { to: first!, cc: copies!, bcc: blind! };
    });
}
