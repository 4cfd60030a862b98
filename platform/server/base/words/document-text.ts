// The words of a paper that somebody hands in: PDF, Word or plain text.
import { inThread } from '../heavy-work/in-thread.ts';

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

const encodingOf = (bytes: Uint8Array): string =>
  bytes[0] === 0xff && bytes[1] === 0xfe ? 'utf-16le' : bytes[0] === 0xfe && bytes[1] === 0xff ? 'utf-16be' : 'utf-8';

function plainText(bytes: Uint8Array): string | undefined {
  try {
    const text = new TextDecoder(encodingOf(bytes), { fatal: true }).decode(bytes);
    return text.includes('\0') ? undefined : text;
  } catch {
    return westernText(bytes);
  }
}

/** What Windows writes in place of the control signs from 128 on. */
const WESTERN = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ';

/** Older editors write in the letters of their system. */
export const westernLetters = (bytes: Uint8Array): string =>
  Buffer.from(bytes)
    .toString('latin1')
    .replace(/[\u0080-\u009f]/g, (sign) => WESTERN[sign.charCodeAt(0) - 0x80]!);

function westernText(bytes: Uint8Array): string | undefined {
  const text = westernLetters(bytes);
  return /[^\P{Cc}\s]/u.test(text) ? undefined : text;
}
