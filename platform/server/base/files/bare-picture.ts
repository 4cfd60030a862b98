// A photograph says where, when and by whom it was taken. None of that is for strangers. The picture itself stays byte for byte what
// it was: its dots and colours, its movement, and which way up it is.
import { crc32 } from 'node:zlib';
import { readPicture } from './read-picture.ts';

const UPRIGHT = 1;
const ORIENTATION = 0x0112;

/** Which way up a camera held a picture, as it is noted in there. */
function orientationIn(notes: Buffer): number {
  const isLittle = notes.toString('latin1', 0, 2) === 'II';
  const short = (at: number): number => (at + 2 > notes.length ? 0 : isLittle ? notes.readUInt16LE(at) : notes.readUInt16BE(at));
  const long = (at: number): number => (at + 4 > notes.length ? 0 : isLittle ? notes.readUInt32LE(at) : notes.readUInt32BE(at));
  const directory = long(4);
  for (let entry = 0; entry < short(directory); entry += 1) {
    const at = directory + 2 + entry * 12;
    if (short(at) === ORIENTATION) return short(at + 8) || UPRIGHT;
  }
  return UPRIGHT;
}

/** Notes that say nothing else. */
const onlyOrientation = (orientation: number): Buffer =>
  Buffer.from([0x49, 0x49, 42, 0, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, orientation, 0, 0, 0, 0, 0, 0, 0]);

const EXIF = 'Exif\0\0';
const says = (bytes: Buffer, words: string, at: number): boolean => bytes.toString('latin1', at, at + words.length) === words;

function bareJpeg(bytes: Buffer): Buffer {
  const parts: Buffer[] = [];
  let orientation = UPRIGHT;
  let at = 2;
  while (at < bytes.length) {
    if (bytes[at] !== 0xff) throw new Error('No JPEG');
    // Marks may begin with several of these.
    if (bytes[at + 1] === 0xff) {
      at += 1;
      continue;
    }
    const mark = bytes[at + 1]!;
    // What comes after the picture is a film, or another picture with notes of its own.
    if (mark === 0xd9) break;
    let end = at + 2 + bytes.readUInt16BE(at + 2);
    if (mark === 0xda) {
      for (end = bytes.indexOf(0xff, end); end >= 0 && (bytes[end + 1] === 0 || (bytes[end + 1]! & 0xf8) === 0xd0); )
        end = bytes.indexOf(0xff, end + 2);
      if (end < 0) end = bytes.length;
    }
    if (mark === 0xe1 && says(bytes, EXIF, at + 4)) orientation = orientationIn(bytes.subarray(at + 4 + EXIF.length, end));
    const isNote = mark === 0xfe || (mark > 0xe0 && mark < 0xf0 && mark !== 0xee && !(mark === 0xe2 && says(bytes, 'ICC_PROFILE', at + 4)));
    if (!isNote) parts.push(bytes.subarray(at, end));
    at = end;
  }
  const notes = Buffer.concat([Buffer.from(EXIF, 'latin1'), onlyOrientation(orientation)]);
  const turned = orientation === UPRIGHT ? [] : [Buffer.from([0xff, 0xe1, 0, notes.length + 2]), notes];
  return Buffer.concat([bytes.subarray(0, 2), ...turned, ...parts, Buffer.from([0xff, 0xd9])]);
}

const PNG_NOTES = ['eXIf', 'tEXt', 'zTXt', 'iTXt', 'tIME'];

function pngChunk(type: string, data: Buffer): Buffer {
  const chunk = Buffer.alloc(data.length + 12);
  chunk.writeUInt32BE(data.length);
  chunk.write(type, 4, 'latin1');
  data.copy(chunk, 8);
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), data.length + 8);
  return chunk;
}

function barePng(bytes: Buffer): Buffer {
  const parts = [bytes.subarray(0, 8)];
  for (let at = 8, type = ''; type !== 'IEND' && at < bytes.length; ) {
    const end = at + 12 + bytes.readUInt32BE(at);
    type = bytes.toString('latin1', at + 4, at + 8);
    const orientation = type === 'eXIf' ? orientationIn(bytes.subarray(at + 8, end - 4)) : UPRIGHT;
    if (orientation !== UPRIGHT) parts.push(pngChunk(type, onlyOrientation(orientation)));
    else if (!PNG_NOTES.includes(type)) parts.push(bytes.subarray(at, end));
    at = end;
  }
  return Buffer.concat(parts);
}

const WEBP_PARTS = ['VP8X', 'VP8 ', 'VP8L', 'ICCP', 'ANIM', 'ANMF', 'ALPH'];
/** The flags that promise such notes. */
const WEBP_NOTES = 0x0c;
const WEBP_EXIF = 0x08;

function bareWebp(bytes: Buffer): Buffer {
  const parts: Buffer[] = [];
  let orientation = UPRIGHT;
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = bytes.readUInt32LE(at + 4);
    const end = at + 8 + size + (size % 2);
    const type = bytes.toString('latin1', at, at + 4);
    if (WEBP_PARTS.includes(type)) parts.push(Buffer.from(bytes.subarray(at, end)));
    else if (type === 'EXIF') {
      const notes = bytes.subarray(at + 8, end);
      orientation = orientationIn(says(notes, EXIF, 0) ? notes.subarray(EXIF.length) : notes);
    }
    at = end;
  }
  const head = parts[0]!;
  if (says(head, 'VP8X', 0)) {
    head[8]! &= ~WEBP_NOTES;
    if (orientation !== UPRIGHT) {
      head[8]! |= WEBP_EXIF;
      const notes = onlyOrientation(orientation);
      parts.push(Buffer.from('EXIF', 'latin1'), Buffer.from(Uint32Array.of(notes.length).buffer), notes);
    }
  }
  const body = Buffer.concat(parts);
  const begin = Buffer.from(bytes.subarray(0, 12));
  begin.writeUInt32LE(body.length + 4, 4);
  return Buffer.concat([begin, body]);
}

const GIF_LOOPS = ['NETSCAPE2.0', 'ANIMEXTS1.0'];

function bareGif(bytes: Buffer): Buffer {
  const colours = (flags: number): number => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  const afterBlocks = (from: number): number => {
    let at = from;
    while (bytes[at]) at += bytes[at]! + 1;
    return at + 1;
  };
  let at = 13 + colours(bytes[10]!);
  const parts = [bytes.subarray(0, at)];
  while (bytes[at] === 0x21 || bytes[at] === 0x2c) {
    const isPicture = bytes[at] === 0x2c;
    const end = afterBlocks(isPicture ? at + 11 + colours(bytes[at + 9]!) : at + 2);
    const label = bytes[at + 1];
    const isKept = isPicture || label === 0xf9 || label === 0x01 || (label === 0xff && GIF_LOOPS.some((name) => says(bytes, name, at + 3)));
    if (isKept) parts.push(bytes.subarray(at, end));
    at = end;
  }
  return Buffer.concat([...parts, Buffer.from([0x3b])]);
}

/** Its parts point at each other by their places, so notes are blotted out where they stand. It turns itself by other means. */
async function bareAvif(bytes: Buffer): Promise<Buffer> {
  const { exif, xmp } = await readPicture(bytes, (picture) => picture.metadata());
  const bare = Buffer.from(bytes);
  for (const notes of [exif && says(exif, EXIF, 0) ? exif.subarray(EXIF.length) : exif, xmp]) {
    const at = notes?.length ? bare.indexOf(notes) : -1;
    if (at >= 0) bare.fill(0, at, at + notes!.length);
  }
  return bare;
}

const BARE: Record<string, (bytes: Buffer) => Buffer | Promise<Buffer>> = {
  'image/jpeg': bareJpeg,
  'image/png': barePng,
  'image/webp': bareWebp,
  'image/gif': bareGif,
  'image/avif': bareAvif,
};

export const barePicture = async (bytes: Uint8Array, type: string): Promise<Buffer> =>
  BARE[type]!(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length));
