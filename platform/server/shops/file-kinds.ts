// What a file is, by what stands in it. What sellers call it, or say that it is, decides nothing.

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
  return startsWith(bytes, 'ID3') ? 'audio/mpeg' : undefined;
}

/** The media type of a document: a PDF, plain text, or something that is only downloaded. */
export function documentType(bytes: Uint8Array): string {
  if (startsWith(bytes, '%PDF-')) return 'application/pdf';
  if (bytes.includes(0)) return 'application/octet-stream';
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return 'text/plain';
  } catch {
    return 'application/octet-stream';
  }
}
