// What every page of the site can open once it has loaded the PDF window's script.
import type { PDFDocumentProxy } from 'pdfjs-dist';

export interface SentWords {
  subject?: string;
  text?: string;
}

export interface PdfWindow {
  /** Opens a PDF in a window; gives it when its pages are drawn or have failed. */
  open(shown: {
    url?: string;
    /** A PDF that the page itself holds. */
    file?: Blob;
    title?: string;
    downloadUrl?: string;
    /** Without it there is no way to save or send the file. */
    downloadable?: boolean;
    subject?: string;
    text?: string;
    /** The page's own way to a new e-mail. */
    email?(file: File): unknown;
    /** Stands below the pages. */
    actions?: HTMLElement;
  }): Promise<HTMLDialogElement>;
  /** Draws a PDF into an element, each page whole; null when it failed. */
  inline(url: string, container: HTMLElement): Promise<PDFDocumentProxy | null>;
  /** The same, each page as wide as the element. */
  pages(url: string, container: HTMLElement): Promise<PDFDocumentProxy | null>;
  /** Opens pictures, `ravav` first. */
  picture(shown: {
    pictures: readonly string[];
    ravav?: number;
    title?: string;
    /** Where each is something else: what they are, in place of the one title. */
    titles?: readonly string[];
    actions?: HTMLElement;
    /** Hears which one is seen now. */
    shows?(place: number): unknown;
  }): HTMLDialogElement;
  /** Opens a page of the site. */
  frame(shown: { url: string; title?: string; downloadUrl?: string; downloadable?: boolean }): HTMLDialogElement;
  /** Hands a PDF to a new message in a window of its own; false when none opened. */
  email(file: Blob, words?: SentWords): boolean;
}

declare global {
  interface Window {
    ZuntPdfWindow?: PdfWindow;
  }
}
