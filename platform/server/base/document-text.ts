// The words of a paper that somebody hands in: PDF, Word or plain text.
import { inThread } from './in-thread.ts';

const READERS = new URL('./read-document.js', import.meta.url);
type Reader = (bytes: Uint8Array) => string | undefined;
const MOST_CHARACTERS = 200_000;

/** Undefined for what cannot be read. The kind follows from the content, whatever the file's name says. */
export async function documentText(bytes: Uint8Array<ArrayBuffer>): Promise<string | undefined> {
  const begin = Buffer.from(bytes.subarray(0, 5)).toString('latin1');
  const reader = begin === '%PDF-' ? 'pdfText' : begin.startsWith('PK') ? 'wordText' : undefined;
  const text = reader ? await inThread<Reader>(READERS, reader, bytes) : plainText(bytes);
  return text?.slice(0, MOST_CHARACTERS);
}

function plainText(bytes: Uint8Array): string | undefined {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return text.includes('\0') ? undefined : text;
  } catch {
    return undefined;
  }
}
