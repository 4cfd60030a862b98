// What an attachment is, and how its size reads. The name's ending helps where the sender declared nothing useful.

interface NamedFile {
  name?: string;
  contentType?: string;
  type?: string;
}

const TYPES = new Map(
  Object.entries({
    png: 'image/png',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    heic: 'image/heic',
    heif: 'image/heic',
    bmp: 'image/bmp',
    tif: 'image/tiff',
    tiff: 'image/tiff',
    mp4: 'video/mp4',
    m4v: 'video/mp4',
    mov: 'video/quicktime',
    webm: 'video/webm',
    ogv: 'video/ogg',
    mpeg: 'video/mpeg',
    mpg: 'video/mpeg',
    mpe: 'video/mpeg',
    vob: 'video/mpeg',
    mp3: 'audio/mpeg',
    wav: 'audio/wav',
    m4a: 'audio/mp4',
    aac: 'audio/aac',
    flac: 'audio/flac',
    ogg: 'audio/ogg',
    oga: 'audio/ogg',
    aif: 'audio/aiff',
    aiff: 'audio/aiff',
  }),
);
for (const ending of 'avi mkv 3gp 3g2 ts m2ts mts wmv flv asf hevc mxf'.split(' ')) TYPES.set(ending, 'video/unknown');

const endingOf = (name = ''): string => /\.([^.]+)$/.exec(name.toLowerCase())?.[1] ?? '';

/** The media type of a received attachment. */
export function attachmentType({ name, contentType, type }: NamedFile): string {
  const declared = (contentType || type || '').split(';')[0]!.trim().toLowerCase();
  const ending = endingOf(name);
  if (ending === 'pdf') return 'application/pdf';
  if (/^(image|video|audio)\//.test(declared)) return declared;
  return TYPES.get(ending) ?? (declared || 'application/octet-stream');
}

/** A received file's size: 1 KB, 1000 KB, 1.0 MB. */
export function readableSize(size: number | string | undefined): string {
  const bytes = Number(size) || 0;
  return bytes >= 1_000_000 ? `${(bytes / 1_000_000).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1000))} KB`;
}

export type LocalKind = 'picture' | 'video' | 'pdf' | 'sound' | 'other';

/** How a file that the page itself holds is shown. What it says of itself comes first, in this order of kinds. */
export function localKind({ name, type, contentType }: NamedFile): LocalKind {
  const declared = type || contentType || '';
  const ending = endingOf(name);
  if (declared.startsWith('image/') || ['gif', 'jpg', 'jpeg', 'png', 'webp'].includes(ending)) return 'picture';
  if (declared.startsWith('video/') || TYPES.get(ending)?.startsWith('video/')) return 'video';
  if (declared === 'application/pdf' || ending === 'pdf') return 'pdf';
  if (declared.startsWith('audio/') || TYPES.get(ending)?.startsWith('audio/')) return 'sound';
  return 'other';
}

const SYMBOLS = new Map(
  Object.entries({ PDF: '▧ PDF', DOC: '▤ DOC', XLS: '▦ XLS', PPT: '▥ PPT', DOCX: '▤ DOC', XLSX: '▦ XLS', PPTX: '▥ PPT', TXT: '≡ TXT' }),
);

/** What stands for a file that shows no picture of itself. */
export function kindLabel(name: string): string {
  const ending = name.split('.').at(-1)!.toUpperCase();
  return SYMBOLS.get(ending) ?? `◇ ${ending.slice(0, 4) || 'FILE'}`;
}
