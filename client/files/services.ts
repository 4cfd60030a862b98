import type { MailAttachment, MailMessage } from '#mail/services.ts';
import type { api } from '#page/asking/api.ts';
import type { FileItem } from '#page/files/file-data.ts';
import type { CloudDocument } from './rules/filed-documents.ts';

interface FileServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Loads the documents of the active mailbox; shows its own failure. */
  loadDocuments(): Promise<void>;
  /** Shows a document of the list, and says something about it beside its name. */
  previewDocument(document: CloudDocument, detail?: string): Promise<void>;
  /** Another subsystem filed a document for this mailbox: whoever shows or searches the list loads it again, in other windows too. */
  documentFiled(mailbox: string): void;
  /** In the desktop app: keeps the documents on the computer too, once the person agreed. `profile` tells the active mailbox. */
  keepHome(page: { api: typeof api; profile(): string }): Promise<void>;
}

/** The files that came with a message, or wait to be sent with one. */
export interface AttachmentServices {
  /** Shows cards for what the open message carries beside its text. */
  renderAttachments(message: MailMessage): Promise<void>;
  /** Opens a file that the page itself holds. */
  previewLocalAttachment(item: HeldFile): Promise<void>;
  /** Reads a PDF whose pages the caller draws, from its address or from memory. Rejects when it cannot; the signal lets go of it. */
  openPdf(source: string | FileItem, signal: AbortSignal): Promise<OpenPdf>;
  /** Shows every page of a PDF of the server in an element, or says there why not. */
  showPdf(container: HTMLElement, address: string): ShownPdf;
  /** Shows a filed picture. */
  previewCloudImage(name: string, previewUrl: string, downloadUrl: string): Promise<void>;
}

interface ShownPdf {
  /** Lets go of it. */
  end(): void;
  /** Whether it may go: who filled in its form without saving it is asked. */
  mayEnd(): Promise<boolean>;
  /** Saves it on the device, as it was filled in. */
  save(name: string): Promise<void>;
}

export interface OpenPdf {
  pages: number;
  page(number: number): Promise<PdfPage>;
}
/** Its size is in points, which are pixels at the scale 1. */
interface PdfPage {
  width: number;
  height: number;
  draw(canvas: HTMLCanvasElement, scale: number): Promise<void>;
  /** Lays its text over its picture, to be selected and heard. `--total-scale-factor` of `place` tells how large it is shown. */
  layText(place: HTMLElement, canvas: HTMLCanvasElement): Promise<void>;
  /** Its text, the pieces joined by blanks. */
  words(): Promise<string>;
}

export interface HeldFile extends FileItem {
  name?: string;
  size: number;
}

declare module '#page/services.ts' {
  interface Services {
    files: FileServices;
    attachments: AttachmentServices;
  }
}

declare module '#page/state.ts' {
  interface RoomStates {
    files: {
      /** The object address that the file preview shows; empty when it shows none. */
      previewObjectUrl: string;
      /** The mailbox whose files the person chose to see; empty while they follow the page's own. */
      storeMailbox: string;
      /** The filed documents that a mailbox may see, and which mailbox that is. */
      documents: readonly CloudDocument[];
      documentsProfile: string;
      /** The mailbox whose documents could not be read, until they are asked for again. */
      unreadDocuments: string;
    };
  }
}

declare global {
  interface Window {
    /** Binds what a received message's own document offers: its web links, and pictures that stand for attached files. */
    zuntBindInlineAttachments?(document: Document, attachments: readonly MailAttachment[]): void;
  }
}
