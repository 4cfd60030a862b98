import type { StoredContact } from '#contacts/services.ts';
import type { ReceivedAttachment } from '#files/rules/attachment-url.ts';
import type { CloudDocument } from '#files/rules/filed-documents.ts';
import type { LetterHistory } from './rules/history.ts';
import type { LetterAuditEntry, LetterSignatureEvent } from './rules/records.ts';
import type { LetterTemplate } from './rules/templates.ts';

declare module '#page/state.ts' {
  interface RoomStates {
    letter: {
      /** The letterhead's pictures, one for each of its pages; the last one also stands on all later pages. */
      letterTemplatePageImages: readonly string[];
      /** So many leading pages are the letterhead's own, and stay when they are empty. */
      letterReservedPages: number;
      /** "received:" and a name for a document that came to be signed. */
      activeLetterTemplateId: string;
      /** The letterheads of the active mailbox, in the server's order. */
      managedLetterTemplates: readonly LetterTemplate[];
      /** That document. */
      letterReceived?: ReceivedAttachment;
      letterSignatureEvents: LetterSignatureEvent[];
      /** Spans all letters that are written in this page. */
      letterDocumentHistory: LetterAuditEntry[];
      letterFilingKey: string;
      /** Grows with every change of what the letter says. */
      letterDocumentRevision: number;
      letterQrDataUrl: string;
      letterFileRecord?: CloudDocument;
      letterCertificationCode: string;
      /** The last PDF made of the letter, an address for it, and its pages as they were drawn. */
      letterPdfFile?: File;
      letterPdfBlobUrl: string;
      letterLastRenderedCanvases: readonly HTMLCanvasElement[];
      /** The same pages as they stand in that PDF. */
      letterPageJpegs: readonly Blob[];
      /** What they say. */
      letterPageWords: readonly string[];
      letterSelectedRecipientId: string;
      /** The lines of the address at the top. */
      letterRecipientAddressNodes: HTMLElement[];
      letterHistory: LetterHistory;
      letterZoom: number;
      /** The zoom follows the room that the pages have. */
      letterZoomFit: boolean;
      /** Where somebody last wrote or selected on a page. */
      letterSelection?: Range;
      /** Says how pictures stand with the text, once there are any. */
      letterLayout?: LetterLayout;
    };
  }
}

/** Arranges the pictures that stand among the text. */
export interface LetterLayout {
  /** Puts them in their places again; true when anything moved. */
  place(): boolean;
  /** How a picture stands with the text was changed, or the picture was taken away. */
  changed(block: HTMLElement): void;
  /** A press of the tab key. */
  tab(back: boolean): void;
}

export interface LetterStep {
  /** The new words stand there. */
  reworded(): void;
  /** False, and nothing happens, when anything else was changed since. */
  takeBack(): boolean;
}

interface LetterServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the Letter Creator at its templates. */
  openLetterGallery(): unknown;
  openLetterCreator(): unknown;
  /** Opens a received PDF to be edited and signed; with the bytes of a form that was filled in, else as it came. */
  openReceivedAttachmentInLetterCreator(item: ReceivedAttachment, bytes?: Uint8Array<ArrayBuffer>): Promise<boolean>;
  /** Lets the person choose a logo from the document store: a PNG as a data address, or nothing. */
  pickDoroVarezLogo(): Promise<string | null>;
  /** A letter is being written in this page. */
  isOpen(): boolean;
  /** Makes a contact the recipient, with the address in the letter, and brings the letter to the front. */
  takeRecipient(contact: StoredContact): unknown;
  /** A copy of a paragraph that a page's end has cut, in one piece. */
  wholeParagraph(pieces: readonly Element[]): Promise<Element>;
  /** Records the letter as it stands, before its text is reworded. */
  letterStep(): Promise<LetterStep>;
}

declare global {
  interface Window {
    /** For the address book, which stands in a window of its own beside the letter's. */
    zuntLetter?: {
      /** The mailbox whose letter is being written; empty while none is. */
      profile(): string;
      /** Makes a contact the recipient, with the address in the letter, and says these words. */
      take(contact: StoredContact, words: string): Promise<unknown>;
    };
  }
}

declare module '#page/window-channel.ts' {
  interface WindowNews {
    /** A window shows this letter, since so many milliseconds. The one that had it first keeps it. */
    'letter-open': { profile: string; place: string; since: number; window: string };
  }
}

declare module '#page/services.ts' {
  interface Services {
    letter: LetterServices;
  }
}
