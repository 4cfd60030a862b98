/** One state of a letter's pages. */
export interface LetterSnapshot {
  /** What is written on each page, as HTML. */
  pages: string[];
  /** What is placed on each page beside the text, as HTML; empty where there is nothing. */
  placed: string[];
}

/** A letter as it was last saved on this device for one mailbox. */
export interface LetterDraft extends LetterSnapshot {
  documentName: string;
  templateId: string;
  recipientId: string;
  filingKey: string;
  savedAt: string;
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
