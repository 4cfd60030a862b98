// A copy of all that the composer holds at one moment. Saves and sends carry such a copy, whatever the composer shows by then.

import { $ } from '../dom.ts';
import { reconcileEmbeddedAttachments } from '../files/embedded-files.ts';
import type { ComposeMessage } from '../message.ts';
import { RECIPIENT_FIELDS, writtenRecipients } from '../people/recipients.ts';
import type { ComposePayload, SentAttachment } from '../rules/records.ts';
import { composeFormattedHtml, composeText, hasPicture } from '../text/editor.ts';
import { type WrittenQuote, writtenQuote } from '../text/quote.ts';
import { writtenSignature } from '../text/signature.ts';

export interface Written {
  fields: Omit<ComposePayload, 'forwardedHtml' | 'quote'>;
  quote: WrittenQuote;
  /** There is something to keep. Whom it would go to is not enough. */
  hasContent: boolean;
  /** What the person had done to the message by then. */
  edits: number;
}

export function writtenMessage(message: ComposeMessage): Written {
  reconcileEmbeddedAttachments(message);
  const { attachments } = message;
  const body = composeText();
  const quote = writtenQuote(message);
  const subject = $('#composeSubject').value;
  return {
    fields: {
      profile: message.profile,
      to: writtenRecipients('composeTo'),
      cc: writtenRecipients('composeCc'),
      bcc: writtenRecipients('composeBcc'),
      subject,
      body,
      bodyHtml: composeFormattedHtml(attachments),
      ...(message.answers && { answers: message.answers }),
      ...writtenSignature(message),
      attachments: sentFiles(message),
      encrypted: $('#composeEncrypted').checked,
      fromAddress: message.fromAddress ?? '',
    },
    quote,
    hasContent:
      !!subject.trim() ||
      (!!message.draft && !!quote.whole) ||
      !!body ||
      hasPicture() ||
      attachments.length > 0 ||
      RECIPIENT_FIELDS.some((id) => !!$(`#${id}`).value.trim()),
    edits: message.edits,
  };
}

const sentFiles = ({ attachments, forwarded = [] }: ComposeMessage): SentAttachment[] => [
  ...forwarded,
  ...attachments.map(({ name, contentBase64, contentType, type }) => ({ name, contentBase64, contentType: contentType || type })),
];

/** A copy of a message that the composer no longer shows, with the files that came since. */
export function withNewFiles(written: Written, message: ComposeMessage): Written {
  const attachments = sentFiles(message);
  return { ...written, fields: { ...written.fields, attachments }, hasContent: written.hasContent || attachments.length > 0 };
}

/** The message as it travels, its fields in the order in which they always do. */
function payloadOf({ fields, quote }: Written, wholeQuote: boolean): ComposePayload {
  const { answers, signatureHtml, signaturePlain, signatureRemoved, ownSignature, attachments, encrypted, fromAddress, ...first } = fields;
  const quoted = wholeQuote || !quote.short ? { forwardedHtml: quote.whole } : quote.short;
  const signature = { signatureHtml, signaturePlain, signatureRemoved, ...(ownSignature && { ownSignature }) };
  return { ...first, ...quoted, ...(answers && { answers }), ...signature, attachments, encrypted, fromAddress };
}

const QUOTE_UNAVAILABLE = 'QUOTE_UNAVAILABLE';

/** Does something with the message: with the short quote first, once more with the whole one when the server cannot fill it in. */
export async function withQuote<Answer>(written: Written, step: (payload: ComposePayload) => Promise<Answer>): Promise<Answer> {
  try {
    return await step(payloadOf(written, false));
  } catch (failure) {
    if ((failure as { code?: string }).code !== QUOTE_UNAVAILABLE || !written.quote.short) throw failure;
    return step(payloadOf(written, true));
  }
}
