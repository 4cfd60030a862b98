// A message as the JSON text that travels. Its files are most of it: they stay the texts that they are, and only the bytes on their
// way are ever copied.
import type { ComposePayload } from './records.ts';

/** One text in several pieces. Every second one is the Base64 of a file. */
export type LongText = readonly string[];

const NO_CONTENT = '"contentBase64":""';
const CONTENT = '"contentBase64":"';

/** The same message gives the same text. */
export function payloadText<Payload extends ComposePayload>(payload: Payload): LongText {
  const { attachments } = payload;
  const emptied = { ...payload, attachments: attachments.map((file) => ({ ...file, contentBase64: '' })) };
  // Quotes within a value are written with a backslash, so these are the files' own.
  const texts = JSON.stringify(emptied).split(NO_CONTENT);
  return texts.flatMap((text, index) => {
    const file = attachments[index];
    const opened = index > 0 ? `"${text}` : text;
    return file ? [opened + CONTENT, file.contentBase64] : [opened];
  });
}

export const isSameText = (one: LongText, other: LongText): boolean =>
  one.length === other.length && one.every((piece, index) => piece === other[index]);

/** The UTF-8 bytes of a text. Only those that are asked for are ever made, and the browser keeps them outside the page. */
export interface LongBytes {
  size: number;
  slice(from: number, to: number): Blob;
}

export function bytesOf(text: LongText): LongBytes {
  const encoder = new TextEncoder();
  // Base64 has a byte for each of its letters, so that it can wait for its turn.
  const pieces = text.map((piece, index) => (index % 2 === 1 ? piece : encoder.encode(piece)));
  const size = pieces.reduce((sum, { length }) => sum + length, 0);
  let bytes = new Uint8Array();
  return {
    size,
    slice(from, to) {
      const wanted = Math.min(to, size) - from;
      if (bytes.length < wanted) bytes = new Uint8Array(wanted);
      let start = 0;
      for (const piece of pieces) {
        const last = Math.min(to - start, piece.length);
        for (let at = Math.max(0, from - start); at < last; at += 1) {
          // Letter by letter: a part of the text would stand in memory until the browser clears up.
          bytes[start + at - from] = typeof piece === 'string' ? piece.charCodeAt(at) : piece[at]!;
        }
        start += piece.length;
      }
      return new Blob([bytes.subarray(0, wanted)]);
    },
  };
}
