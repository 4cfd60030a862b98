import { deflateRawSync } from 'node:zlib';

/** A Word file that holds nothing but its text part. */
export function wordFile(markup: string): Buffer {
  const name = Buffer.from('word/document.xml');
  const packed = deflateRawSync(markup);
  const head = (mark: number, size: number, sizesAt: number, nameAt: number): Buffer => {
    const bytes = Buffer.alloc(size);
    bytes.writeUInt32LE(mark);
    bytes.writeUInt32LE(packed.length, sizesAt);
    bytes.writeUInt16LE(name.length, nameAt);
    return bytes;
  };
  const file = Buffer.concat([head(0x04034b50, 30, 18, 26), name, packed]);
  const entry = head(0x02014b50, 46, 20, 28);
  entry.writeUInt16LE(8, 10);
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50);
  end.writeUInt32LE(file.length, 16);
  return Buffer.concat([file, entry, name, end]);
}
