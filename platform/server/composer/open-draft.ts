// A draft as the composer opens it again.
import { readFile } from 'node:fs/promises';
import type { ServerDraft } from '#composer/rules/records.ts';
import { plainTextToRichHtml } from '#mail/rules/sanitise.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { findAttachment, readMail } from '../mail/store.ts';
import { addresses, draftIn, draftsOf, type Mailbox } from './drafts.ts';
import { keptContents, missingIn } from './kept-contents.ts';
import { answerToMessage } from './sending.ts';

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
