// What a message being written is made of, and what the server says about it.

export type ComposeMode = 'new' | 'reply' | 'replyAll' | 'forward';

/** A file that travels with a message. Its bytes are read once, when it is taken. */
export interface ComposeAttachment {
  name: string;
  /** The bytes, without any prefix. */
  contentBase64: string;
  size: number;
  /** As the browser tells it; may be empty. */
  type: string;
  /** As the mail or the store that it came from tells it. */
  contentType?: string;
  /** Ties a PDF or a film to its picture in the text. Without it the file is a card below the text. */
  embedded?: string;
}

export interface SentAttachment {
  name: string;
  contentBase64: string;
  contentType: string;
}

/** A whole message, as drafts and sends carry it. The order of the fields is the order in which they travel. */
export interface ComposePayload {
  profile: string;
  to: string;
  cc: string;
  bcc: string;
  subject: string;
  body: string;
  bodyHtml: string;
  /** The quoted message: whole, or with an empty place that the server fills from the message named by `quote`. */
  forwardedHtml: string;
  quote?: string;
  /** The message that it answers or forwards, whatever became of the quote. */
  answers?: string;
  signatureHtml: string;
  signaturePlain: string;
  signatureRemoved: boolean;
  /** The signature was changed in this message alone, so that its draft has to keep it. */
  ownSignature?: boolean;
  attachments: SentAttachment[];
  encrypted: boolean;
  fromAddress: string;
}

/** The body of POST `/api/mail/draft`; without an id it asks for a new draft. */
export interface DraftRequest extends ComposePayload {
  draftId: string;
  /** The same through all saves of one message. */
  requestId: string;
  /** Grows with what the person does, so that a save that arrives late takes nothing back. */
  edits: number;
  /** The state of the draft that this page knows. Where another window has saved it since, both texts are kept. */
  version: string;
  /** Its page ends while it is being sent. */
  unsent?: boolean;
  /** It lay on the device since its page ended. Only what the server never had is taken. */
  late?: boolean;
}
/** Under which names the server has the files of a draft and the pictures in its texts, in their order. */
export interface KeptContents {
  files: string[];
  pictures: string[];
}
export interface DraftAnswer {
  draft?: { id?: string; version?: string; kept?: KeptContents };
  warning?: string;
}

/** What a send carries, in pieces or, from other features, whole. */
export interface SendRequest extends Partial<ComposePayload> {
  profile: string;
  to: string;
  subject: string;
  body: string;
  confirmation_phrase: string;
  /** The message as its drafts name it, and the draft that it was opened from: the server drops them once it is sent. */
  message?: string;
  draftId?: string;
  draftVersion?: string;
  /** Whether the writer knows that somebody else has sent that draft. Without it nothing is refused for that. */
  knowsSent?: boolean;
}

export interface SendResult {
  /** How many recipients it was delivered to. */
  sent?: number;
  /** Taken for delivery, which is not confirmed yet. */
  accepted?: boolean;
  /** For how many recipients it waits in the Outbox. */
  waiting?: number;
  /** This very message had been sent before; it was not delivered again. */
  skipped?: boolean;
  partial?: boolean;
  failed?: number;
  /** Who did not get it. */
  refused?: string[];
  /** Who has it, or for whom it waits. A note says that the delivery to this recipient was not recorded for good. */
  results?: { recipient: string; note?: string }[];
  auditRecorded?: boolean;
}

/** The answer of GET `/api/mail/draft/<id>`. */
export interface ServerDraft {
  id: string;
  to: string[];
  cc: string[];
  bcc: string[];
  subject?: string;
  editableHtml?: string;
  forwardedHtml?: string;
  /** Only where it was changed in the message itself; empty when it was taken out. */
  signatureHtml?: string;
  attachments?: (SentAttachment & { size: number })[];
  encrypted?: boolean;
  version?: string;
  kept?: KeptContents;
  fromAddress?: string;
  answers?: string;
  /** It was to be sent, and its page ended first. */
  unsent?: boolean;
  /** What had not gone up when its page ended. */
  missing?: string[];
}
