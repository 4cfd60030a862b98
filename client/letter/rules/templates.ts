// The letterheads of a mailbox: each is a PDF, a picture, or built in and without a file.

export interface LetterTemplate {
  id: string;
  name: string;
  /** Grows with each new file. */
  version?: number;
  pageCount?: number;
  hasPdf?: boolean;
  fileUrl?: string;
  format?: 'pdf' | 'image';
}
export interface LetterTemplatesAnswer {
  templates: LetterTemplate[];
}
export interface LetterTemplateAnswer {
  template: LetterTemplate;
}

/** A letterhead's file on its way to the server. */
export interface LetterTemplatePayload {
  format: 'pdf' | 'image';
  fileName: string;
  name: string;
  pageCount: number;
  contentBase64: string;
}

export const LETTER_TEMPLATE_ACCEPT = 'application/pdf,.pdf,image/png,image/jpeg,image/webp,.png,.jpg,.jpeg,.webp';
export const MOST_TEMPLATE_BYTES = 25 * 1024 * 1024;
export const LONGEST_TEMPLATE_NAME = 80;

const text = (bytes: Uint8Array, from: number, to: number): string => String.fromCharCode(...bytes.subarray(from, to));

/** What a picture is, by its first bytes: a name says nothing. */
export function letterTemplateImageFormat(bytes: Uint8Array): 'image/png' | 'image/jpeg' | 'image/webp' | undefined {
  if (text(bytes, 0, 4) === '\x89PNG') return 'image/png';
  if (text(bytes, 0, 2) === '\xff\xd8') return 'image/jpeg';
  return text(bytes, 0, 4) === 'RIFF' && text(bytes, 8, 12) === 'WEBP' ? 'image/webp' : undefined;
}

/** The same for a letterhead, which may also be a PDF. */
export const templateFormat = (bytes: Uint8Array): LetterTemplate['format'] =>
  text(bytes, 0, 5) === '%PDF-' ? 'pdf' : letterTemplateImageFormat(bytes) && 'image';

export const templateName = (fileName: string, format: LetterTemplatePayload['format']): string =>
  fileName.replace(format === 'pdf' ? /\.pdf$/i : /\.(?:png|jpe?g|webp)$/i, '');
