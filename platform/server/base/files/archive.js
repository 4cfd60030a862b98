// ZIP archives: sticker packs and the files of word processors.
import { inflateRawSync } from 'node:zlib';

const ENTRY = 0x02014b50;
const END = Buffer.from([0x50, 0x4b, 0x05, 0x06]);
const PACKED = 8;

export function* filesIn(bytes) {
  const archive = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  const end = archive.lastIndexOf(END);
  if (end < 0) return;
  let at = archive.readUInt32LE(end + 16);
  while (at + 46 <= archive.length && archive.readUInt32LE(at) === ENTRY) {
    const [name, extra, comment] = [28, 30, 32].map((place) => archive.readUInt16LE(at + place));
    const isPacked = archive.readUInt16LE(at + 10) === PACKED;
    const size = archive.readUInt32LE(at + 20);
    const file = archive.readUInt32LE(at + 42);
    yield {
      name: archive.toString('utf8', at + 46, at + 46 + name),
      read(most) {
        const start = file + 30 + archive.readUInt16LE(file + 26) + archive.readUInt16LE(file + 28);
        const packed = archive.subarray(start, start + size);
        return isPacked ? inflateRawSync(packed, { maxOutputLength: most }) : packed;
      },
    };
    at += 46 + name + extra + comment;
  }
}
