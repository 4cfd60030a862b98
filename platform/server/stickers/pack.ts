// Sticker packs of other messengers: archives of pictures.
import { inflateRawSync } from 'node:zlib';
import { refuse } from '../base/refusal.ts';

const ENTRY = 0x02014b50;
const END = Buffer.from([0x50, 0x4b, 0x05, 0x06]);
const MOST_STICKERS = 60;
/** Of a pack with all that comes along in it; nobody makes a larger one. */
const MOST_FILES = 2000;
const LARGEST = 4_000_000;
const PICTURE = /\.(?:webp|png|gif)$/i;
/** The picture by which a pack is known in its own messenger, and what some computers leave in every archive. */
const NO_STICKER = /(?:^|\/)(?:tray[^/]*|\.[^/]*)$|^__MACOSX\//i;

/** The pictures of a pack, in the order of their names. */
export function picturesOfPack(bytes: Uint8Array): Uint8Array[] {
  const archive = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  try {
    const found = [...filesOf(archive)].filter(({ name }) => PICTURE.test(name) && !NO_STICKER.test(name));
    if (found.length > 0)
      return found
        .sort((one, other) => one.name.localeCompare(other.name, 'en', { numeric: true }))
        .slice(0, MOST_STICKERS)
        .map(({ read }) => read());
  } catch {
    // No archive, or a broken one.
  }
  return refuse(400, 'No stickers were found in this file.');
}

function* filesOf(archive: Buffer): Generator<{ name: string; read(): Uint8Array }> {
  const end = archive.lastIndexOf(END);
  if (end < 0) return;
  let at = archive.readUInt32LE(end + 16);
  for (let count = 0; count < MOST_FILES && at + 46 <= archive.length && archive.readUInt32LE(at) === ENTRY; count += 1) {
    const [name, extra, comment] = [archive.readUInt16LE(at + 28), archive.readUInt16LE(at + 30), archive.readUInt16LE(at + 32)];
    const isPacked = archive.readUInt16LE(at + 10) === 8;
    const size = archive.readUInt32LE(at + 20);
    const file = archive.readUInt32LE(at + 42);
    yield {
      name: archive.toString('utf8', at + 46, at + 46 + name),
      read() {
        const start = file + 30 + archive.readUInt16LE(file + 26) + archive.readUInt16LE(file + 28);
        const packed = archive.subarray(start, start + size);
        return isPacked ? inflateRawSync(packed, { maxOutputLength: LARGEST }) : packed;
      },
    };
    at += 46 + name + extra + comment;
  }
}
