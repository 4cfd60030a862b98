// What a file is, by what stands in it. What sellers call it, or say that it is, decides nothing.
import { closeSync, createReadStream, openSync, readSync } from 'node:fs';
import { westernLetters } from '../base/words/document-text.ts';

const startsWith = (bytes: Uint8Array, mark: string, from = 0): boolean =>
  Buffer.from(bytes.subarray(from, from + mark.length)).toString('latin1') === mark;

/** The media type of a picture that browsers show; undefined for anything else. */
export function pictureType(bytes: Uint8Array): string | undefined {
  if (startsWith(bytes, '\x89PNG\r\n')) return 'image/png';
  if (startsWith(bytes, '\xff\xd8\xff')) return 'image/jpeg';
  if (startsWith(bytes, 'GIF8')) return 'image/gif';
  if (startsWith(bytes, 'RIFF') && startsWith(bytes, 'WEBP', 8)) return 'image/webp';
  if (startsWith(bytes, 'ftypavif', 4)) return 'image/avif';
  return undefined;
}

/** Pictures that browsers may not show, but that can be turned into one. */
export const isTurnable = (bytes: Uint8Array): boolean =>
  startsWith(bytes, 'II*\0') ||
  startsWith(bytes, 'MM\0*') ||
  /^ftyp(?:hei|mif|msf)/.test(Buffer.from(bytes.subarray(4, 12)).toString('latin1'));

/** The media type of a film or sound that browsers play; undefined for anything else. */
export function playedType(bytes: Uint8Array): string | undefined {
  if (startsWith(bytes, 'ftypM4A', 4)) return 'audio/mp4';
  if (startsWith(bytes, 'ftyp', 4)) return 'video/mp4';
  if (startsWith(bytes, '\x1a\x45\xdf\xa3')) return 'video/webm';
  if (startsWith(bytes, 'OggS')) return 'audio/ogg';
  if (startsWith(bytes, 'RIFF') && startsWith(bytes, 'WAVE', 8)) return 'audio/wav';
  if (startsWith(bytes, 'fLaC')) return 'audio/flac';
  // Without a tag an MP3 begins with its first sound.
  const isSound = bytes[0] === 0xff && (bytes[1]! & 0xe6) === 0xe2 && (bytes[1]! & 0x18) !== 0x08;
  return isSound || startsWith(bytes, 'ID3') ? 'audio/mpeg' : undefined;
}

/** So much of a file says what it is. */
export function beginOf(file: string, length = 16): Uint8Array {
  const begin = Buffer.alloc(length);
  const opened = openSync(file, 'r');
  try {
    return begin.subarray(0, readSync(opened, begin));
  } finally {
    closeSync(opened);
  }
}

/** The media type of a document: a PDF, plain text, or something that is only downloaded. */
export async function documentType(file: string): Promise<string> {
  if (startsWith(beginOf(file), '%PDF-')) return 'application/pdf';
  return (await textReader(file)) ? 'text/plain' : 'application/octet-stream';
}

/** Reads a text part by part. */
interface TextReader {
  read(part: Uint8Array): string;
}

/** How a file's letters are written: as everybody does today, in pairs, or as older editors did. Undefined for what is no text. */
export async function textReader(file: string): Promise<TextReader | undefined> {
  const [first, second] = beginOf(file, 2);
  const pairs = first === 0xff && second === 0xfe ? 'utf-16le' : first === 0xfe && second === 0xff ? 'utf-16be' : '';
  const decoder = (fatal = false): TextReader => {
    const words = new TextDecoder(pairs || 'utf-8', { fatal });
    return { read: (part) => words.decode(part, { stream: true }) };
  };
  const strict = decoder(true);
  let isModern = true;
  let hasControls = false;
  for await (const part of createReadStream(file) as AsyncIterable<Uint8Array>) {
    if (!pairs && part.includes(0)) return undefined;
    hasControls ||= !pairs && part.some((sign) => sign < 32 && (sign < 9 || sign > 13));
    try {
      if (isModern) strict.read(part);
    } catch {
      isModern = false;
    }
    if (!isModern && (pairs || hasControls)) return undefined;
  }
  return isModern ? decoder() : { read: westernLetters };
}
