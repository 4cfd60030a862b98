// A meeting's invitation as a picture: what it says, how it is drawn, and what the server takes for one. The inviting client draws it.
import type { MeetingInvitation } from './records.ts';

export const INVITATION_PICTURE_WIDTH = 1200;
export const INVITATION_PICTURE_HEIGHT = 630;
/**
 * The limit counts decoded bytes, and the next constant turns it into a length of text. Base64
 * writes 4 characters for every 3 bytes, so 1,500,000 bytes become exactly 2,000,000 characters.
 */
const MOST_BYTES = 1_500_000;
const MOST_BASE64 = Math.ceil(MOST_BYTES / 3) * 4;

type Invited = Partial<Pick<MeetingInvitation, 'timeZone' | 'title' | 'inviterName'>> & Pick<MeetingInvitation, 'startsAt'>;

interface PictureLines {
  title: string;
  invites: string;
  date: string;
  time: string;
  answers: string;
}

/**
 * The formatter is built only because its constructor throws a RangeError for a zone it doesn't
 * know. Without this check that error would stop the whole drawing over one bad name.
 */
const knownZone = (zone: string): string => {
  try {
    new Intl.DateTimeFormat('en-GB', { timeZone: zone });
    return zone;
  } catch {
    return 'UTC';
  }
};

export function invitationPictureLines({ startsAt, timeZone, title, inviterName }: Invited): PictureLines {
  const start = new Date(startsAt);
  // `||` also turns an empty zone into UTC. The time line names the zone in use, so a reader sees
  // it when UTC has stepped in.
  const zone = knownZone(timeZone || 'UTC');
  const inZone = (style: Intl.DateTimeFormatOptions): string =>
    new Intl.DateTimeFormat('en-GB', { ...style, timeZone: zone }).format(start);
  return {
    title: title || 'Video meeting',
    invites: `${inviterName || 'ZUNT'} invites you to a video meeting`,
    date: inZone({ dateStyle: 'full' }),
    time: `${inZone({ timeStyle: 'short' })} · ${zone.replaceAll('_', ' ')}`,
    answers: 'Accept · Another time · Decline',
  };
}

/** What the drawing asks of a canvas. */
export interface Pen<Mark> {
  fillStyle: unknown;
  strokeStyle: unknown;
  lineWidth: number;
  font: string;
  textAlign: string;
  textBaseline: string;
  fillRect(x: number, y: number, width: number, height: number): void;
  beginPath(): void;
  roundRect(x: number, y: number, width: number, height: number, radius: number): void;
  stroke(): void;
  drawImage(mark: Mark, x: number, y: number, width: number, height: number): void;
  measureText(text: string): { width: number };
  fillText(text: string, x: number, y: number): void;
}

export const INVITATION_TYPEFACE = '"Inter Variable", Inter, system-ui, "Segoe UI", Arial, sans-serif';
const DARK_RED = '#7f172a';
const MIDDLE = INVITATION_PICTURE_WIDTH / 2;
/**
 * The lines are centred, so the 160 pixels taken off leave 80 free on each side and 1040 for the
 * words.
 */
const ROOM = INVITATION_PICTURE_WIDTH - 160;
/**
 * Each `line` is a key of PictureLines, and `y` is its baseline. Fonts shrink from `size` in steps
 * of 2, so the difference to `least` must stay even, or the last step would go below it.
 */
const LINES = [
  { line: 'title', y: 250, weight: 700, size: 58, least: 34, colour: DARK_RED },
  { line: 'invites', y: 304, weight: 500, size: 30, least: 22, colour: '#756f72' },
  { line: 'date', y: 402, weight: 700, size: 54, least: 34, colour: '#201e20' },
  { line: 'time', y: 468, weight: 600, size: 44, least: 30, colour: '#201e20' },
  { line: 'answers', y: 556, weight: 600, size: 28, least: 22, colour: DARK_RED },
] as const;

/**
 * The order counts: the white ground covers whatever was there, so it comes first. A mark is
 * optional and sits centred: 542 plus half of 116 is 600.
 */
export function drawInvitationPicture<Mark>(pen: Pen<Mark>, invitation: Invited, mark?: Mark): void {
  pen.fillStyle = '#ffffff';
  pen.fillRect(0, 0, INVITATION_PICTURE_WIDTH, INVITATION_PICTURE_HEIGHT);
  pen.strokeStyle = DARK_RED;
  pen.lineWidth = 3;
  pen.beginPath();
  pen.roundRect(22, 22, INVITATION_PICTURE_WIDTH - 44, INVITATION_PICTURE_HEIGHT - 44, 22);
  pen.stroke();
  if (mark) pen.drawImage(mark, 542, 56, 116, 116);
  pen.textAlign = 'center';
  pen.textBaseline = 'alphabetic';
  const words = invitationPictureLines(invitation);
  for (const { line, y, weight, size, least, colour } of LINES) {
    // This leaves the pen's font at the size it settled on, and `fillText` below relies on that.
    // Nothing may change the font between the two.
    const fitted = fitLine(pen, words[line], (pixels) => `${weight} ${pixels}px ${INVITATION_TYPEFACE}`, size, least);
    pen.fillStyle = colour;
    pen.fillText(fitted, MIDDLE, y);
  }
}

/** Sets the largest font in which a line fits; what is still too long is cut. */
function fitLine(
  pen: Pick<Pen<never>, 'font' | 'measureText'>,
  text: string,
  font: (pixels: number) => string,
  size: number,
  least: number,
): string {
  // Measures in whatever font the pen has now, so the font must be set before each question.
  const isTooWide = (line: string): boolean => pen.measureText(line).width > ROOM;
  let pixels = size;
  pen.font = font(pixels);
  while (pixels > least && isTooWide(text)) {
    pixels -= 2;
    pen.font = font(pixels);
  }
  if (!isTooWide(text)) return text;
  // Spreading splits by code points, so cutting never halves an emoji's surrogate pair. At least
  // one letter stays before the ellipsis.
  const letters = [...text];
  while (letters.length > 1 && isTooWide(`${letters.join('')}…`)) letters.pop();
  return `${letters.join('').trimEnd()}…`;
}

const refusal = (message: string, status: 400 | 413): Error => Object.assign(new Error(message), { status, expose: true });
const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

/** The bytes of a picture that a client drew. What is none fails with the status to answer with, in words for people. */
export function invitationPictureBytes(dataUrl: unknown): Uint8Array {
  // Anything that isn't a string is turned into one and then fails the pattern; null and undefined
  // count as empty. The match is case-sensitive and covers the whole text, so even a line break at
  // the end is refused.
  const [, base64] = /^data:image\/png;base64,([A-Za-z0-9+/]+={0,2})$/.exec(String(dataUrl ?? '')) ?? [];
  if (!base64) throw refusal('The invitation picture must be a PNG', 400);
  // Checked before decoding, so that an oversized text costs no further memory.
  if (base64.length > MOST_BASE64) throw refusal('The invitation picture is too large', 413);
  const bytes = decoded(base64);
  // 24 bytes are the signature (8), the first chunk's length (4) and its type (4), width (4) and
  // height (4). The length must be tested here, because `getUint32` below throws a RangeError past
  // the end.
  const isPng =
    bytes.length >= 24 &&
    SIGNATURE.every((byte, place) => bytes[place] === byte) &&
    String.fromCharCode(...bytes.subarray(12, 16)) === 'IHDR';
  if (!isPng) throw refusal('The invitation picture must be a PNG', 400);
  // A DataView reads big-endian unless told otherwise, which is how PNG stores its numbers.
  const size = new DataView(bytes.buffer, bytes.byteOffset);
  if (size.getUint32(16) !== INVITATION_PICTURE_WIDTH || size.getUint32(20) !== INVITATION_PICTURE_HEIGHT)
    throw refusal('The invitation picture has the wrong size', 400);
  return bytes;
}

/**
 * `atob` throws on a text of impossible length, such as a single character. The empty array then
 * fails the length test above, so the caller gets the same 400 as for any other text that is no
 * PNG.
 */
function decoded(base64: string): Uint8Array {
  try {
    return Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0));
  } catch {
    return new Uint8Array();
  }
}
