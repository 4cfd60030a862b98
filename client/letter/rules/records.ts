import type { ReceivedAttachment } from '#files/rules/attachment-url.ts';

/** One state of a letter's pages. */
export interface LetterSnapshot {
  /** What is written on each page, as HTML. */
  pages: string[];
  /** What is placed on each page beside the text, as HTML; empty where there is nothing. */
  placed: string[];
  /** It differs from the state before by words that were mended away from whoever writes. */
  isMended?: boolean;
}

/** A letter as it was last saved on this device for one mailbox. */
export interface LetterDraft extends LetterSnapshot {
  documentName: string;
  templateId: string;
  recipientId: string;
  filingKey: string;
  /** Absent where it is the usual one. */
  lineSpacing?: string;
  /** What Z.U.N.T is still to write in it. */
  instruction?: string;
  /** The document that it is written on, when that came by mail. */
  received?: ReceivedAttachment;
  savedAt: string;
}

export interface KeptLetter {
  /** Its place on this device, among those of its mailbox. */
  place: string;
  draft: LetterDraft;
}

/** What happened to the letters of this page, and when. */
export interface LetterAuditEntry {
  action: string;
  at: string;
}

/** A signature that stands on the letter. */
export interface LetterSignatureEvent {
  id: string;
  signedAt: string;
}
