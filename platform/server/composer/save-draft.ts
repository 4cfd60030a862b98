// Keeps what somebody writes, also where the saves of a message overtake each other, or two windows write on in one draft.
import { randomUUID } from 'node:crypto';
import { comingIn, idOfForwarded, lengthOfComing, nameOfFile } from '#composer/rules/kept-contents.ts';
import { addressesIn, recipientsIn } from '#composer/rules/recipients.ts';
import type { DraftAnswer, DraftRequest } from '#composer/rules/records.ts';
import { withoutReached } from '#composer/rules/send-answer.ts';
import { plainTextToRichHtml } from '#mail/rules/sanitise.ts';
import { inOneStep, row, run, type Value } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { deleteMail, fileMail, type KeptAttachment, type NewAttachment } from '../mail/store.ts';
import { type DraftMore, type DraftRow, earlierSave, type Mailbox, sourceOf } from './drafts.ts';
import { fileOfOther, keptContents, keptFiles, withKeptPictures } from './kept-contents.ts';
import { type FindFile, filesOf } from './message.ts';
import { wholeQuote } from './quote.ts';
import { answerToMessage, isSentElsewhere, reachedBy } from './sending.ts';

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
  const whole = withKeptPictures(platform, own, given, given);
  const quoted = await wholeQuote(platform, mailbox, whole);
  // The page ended while it was sent, and kept it to be safe.
  if (answerToMessage(platform, own, given.requestId)) return {};
  const message = forThoseLeft(platform, own, whole);
  const before = earlierSave(platform, own, message);
  if (message.late && !isNews(platform, message, before)) return {};

  const { requestId, edits, version, draftId } = message;
  const isSameMessage = !!requestId && before?.request === requestId;
  if (isSameMessage && before!.edits > edits) {
    return fileOvertaken(platform, own, mailbox, { given, message, quoted, before: before!, arrived });
  }
  const isOthers = !!before && !isSameMessage && !!version && version !== before.version;
  const draft = fileDraft(platform, own, mailbox, { given, message, quoted, before, isNew: isOthers, arrived });
  if (isOthers) return { draft, warning: BOTH_KEPT };
  return !before && isSentElsewhere(platform, draftId, requestId) ? { draft, warning: SENT_ELSEWHERE } : { draft };
}

/** A message that was kept while it was sent may have reached some people by now. */
function forThoseLeft(platform: Platform, own: readonly Mailbox[], message: DraftRequest): DraftRequest {
  const reached = message.unsent ? reachedBy(platform, own, message.requestId) : [];
  if (reached.length === 0) return message;
  const [to, cc, bcc] = [message.to, message.cc, message.bcc].map(addressesIn);
  const left = withoutReached({ to: to!, cc: cc!, bcc: bcc! }, reached);
  return { ...message, to: left.to.join('; '), cc: left.cc.join('; '), bcc: left.bcc.join('; ') };
}

/** What lay on a device until now brings nothing back that was saved, and then deleted or sent, since. */
function isNews({ database }: Platform, { requestId, edits, draftId, unsent }: DraftRequest, before: DraftRow | undefined): boolean {
  const heard = row<{ edits: number }>(database, 'select edits from drafts_heard where request = ?', requestId);
  if (!before) return !heard && !draftId;
  if (!heard || heard.edits < edits) return true;
  // The words are there, but not that they were to be sent.
  return !!unsent && heard.edits === edits && before.request === requestId && !before.unsent;
}

/**
 * A page that ends sends its last words beside a save that is still on its way. They came first, and may wait for the files and pictures of
 * that save: it is filed for these, and then the newer words again.
 */
function fileOvertaken(platform: Platform, own: readonly Mailbox[], mailbox: Mailbox, filing: Filing & { before: DraftRow }): DraftAnswer {
  const { before } = filing;
  if (!before.waiting) return { draft: { id: before.id, version: before.version } };
  const { kept } = fileDraft(platform, own, mailbox, filing);
  const newer = JSON.parse(before.waiting) as DraftRequest;
  const message = withKeptPictures(platform, own, newer, newer);
  const { id, version } = fileDraft(platform, own, own.find((one) => one.id === newer.profile) ?? mailbox, {
    given: newer,
    message,
    quoted: newer.quote === undefined ? message.forwardedHtml : before.quoted,
    before: earlierSave(platform, own, newer),
  });
  return { draft: { id, version, kept } };
}

/** A name without an address waits for its choice where the address is to stand. */
const written = (field: string) => recipientsIn(field).map((address) => ({ address }));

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

function fileDraft(platform: Platform, own: readonly Mailbox[], mailbox: Mailbox, filing: Filing) {
  const { database } = platform;
  const { given, message, quoted, before, isNew } = filing;
  const attachments = filesThere(platform, own, filing);
  const { files, pictures } = comingIn(given);
  // The same state of it can come a second time, from an upload that began before the send.
  const isSameState = !!message.requestId && before?.request === message.requestId && before.edits === message.edits;
  const isUnsent = !!message.unsent || (isSameState && before.unsent === 1);
  const replaced = isNew ? undefined : before;
  const more: DraftMore = {
    request: message.requestId,
    quoted,
    edits: message.edits,
    version: randomUUID(),
    encrypted: message.encrypted ? 1 : 0,
    signature: message.ownSignature ? (message.signatureRemoved ? '' : message.signatureHtml) : null,
    answers: message.answers ?? message.quote ?? '',
    unsent: isUnsent ? 1 : 0,
    waiting: files.length + pictures.length > 0 ? JSON.stringify(given) : '',
    source: replaced ? replaced.source : sourceOf(platform, own, message),
  };
  const id = inOneStep(database, () => {
    if (replaced) deleteMail(platform, replaced.id);
    const mail = fileMail(platform, mailbox.id, 'drafts', {
      id: replaced?.id,
      from: { name: mailbox.display_name, address: message.fromAddress || mailbox.address },
      to: written(message.to),
      cc: written(message.cc),
      bcc: written(message.bcc),
      subject: message.subject,
      body: { contentType: 'html', content: message.bodyHtml || plainTextToRichHtml(message.body) },
      receivedAt: new Date().toISOString(),
      isRead: true,
      attachments,
      waits: isUnsent ? NOT_SENT : '',
    });
    const fields = Object.keys(more);
    run(
      database,
      `insert into drafts (mail, ${fields.join(', ')}) values (?${', ?'.repeat(fields.length)})`,
      mail,
      ...(Object.values(more) as Value[]),
    );
    run(
      database,
      'insert into drafts_heard values (?, ?) on conflict do update set edits = max(edits, excluded.edits)',
      message.requestId,
      message.edits,
    );
    return mail;
  });
  return { id, version: more.version, kept: keptContents(platform, id, message) };
}

/** The files of a message, without those that are still on their way or have gone with another mail. */
function filesThere(platform: Platform, own: readonly Mailbox[], { message, before, arrived }: Filing): (NewAttachment | KeptAttachment)[] {
  const ofDraft = keptFiles(platform, before);
  const kept: FindFile = (name) => arrived?.(name) ?? ofDraft(name) ?? fileOfOther(platform, own, name);
  const there = message.attachments.filter(({ contentBase64 }) => {
    const name = nameOfFile(contentBase64);
    const mayBeMissing = name !== undefined && (lengthOfComing(name) ?? idOfForwarded(name)) !== undefined;
    return !mayBeMissing || kept(name);
  });
  return filesOf({ ...message, attachments: there }, kept);
}
