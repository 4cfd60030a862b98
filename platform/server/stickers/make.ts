// Makes stickers of people's pictures. Whatever comes in is read as a picture and written anew, so nothing else gets through.
import sharp, { type Sharp } from 'sharp';
import { clearWhite, whiteCorners } from '#messenger/rules/picture-points.ts';
import { readPicture } from '../base/files/read-picture.ts';
import { refuse } from '../base/refusal.ts';
import { escapeText } from '../base/site/pages.ts';

const SIDE = 512;
const MOST_FRAMES = 120;
/** The white edge along which a sticker is cut. */
const EDGE = 9;

export interface Made {
  bytes: Uint8Array;
  type: 'image/webp' | 'image/svg+xml';
  /** The first picture of a moving one. */
  still?: Uint8Array;
}
const unreadable = (): never => refuse(400, 'This picture could not be read. Choose another one.');
const webp = (picture: Sharp): Promise<Buffer> => picture.webp({ quality: 84 }).toBuffer();
const read = <Result>(bytes: Uint8Array, work: (picture: Sharp) => Promise<Result>): Promise<Result> =>
  readPicture(bytes, work).catch(unreadable);

export function pictureOf(dataUrl: string): Uint8Array {
  const [, base64] = /^data:image\/[\w.+-]+;base64,([\w+/=]+)$/.exec(dataUrl) ?? unreadable();
  return Buffer.from(base64!, 'base64');
}

/** A picture as it is, only smaller; what moves still does. */
export function asSticker(bytes: Uint8Array): Promise<Made> {
  return read(bytes, async (picture): Promise<Made> => {
    const { pages = 1 } = await picture.metadata();
    const inside = { width: SIDE, height: SIDE, fit: 'inside', withoutEnlargement: true } as const;
    const still = await webp(picture.autoOrient().resize(inside));
    if (pages < 2) return { bytes: still, type: 'image/webp' };
    const moving = sharp(bytes, { pages: Math.min(pages, MOST_FRAMES), limitInputPixels: 100_000_000 });
    return { bytes: await webp(moving.resize(inside)), still, type: 'image/webp' };
  });
}

/** Cuts a picture out: along its own outline where it has one or stands before white, else as a card with round corners. */
export async function cutOut(bytes: Uint8Array): Promise<Made> {
  const { pages = 1 } = await read(bytes, (picture) => picture.metadata());
  if (pages > 1) return asSticker(bytes);
  return read(bytes, async (picture) => {
    const room = SIDE - 4 * EDGE;
    const { data, info } = await picture
      .autoOrient()
      .resize({ width: room, height: room, fit: 'inside' })
      .toColourspace('srgb')
      .ensureAlpha()
      .raw()
      .toBuffer({ resolveWithObject: true });
    const { width, height } = info;
    if (whiteCorners(data, width, height)) clearWhite(data, width, height);
    else if (isOpaque(data)) roundCorners(data, width, height);
    return { bytes: await withEdge(data, width, height), type: 'image/webp' } as const;
  });
}

function isOpaque(points: Uint8Array): boolean {
  for (let at = 3; at < points.length; at += 4) if (points[at] !== 255) return false;
  return true;
}

function roundCorners(points: Uint8Array, width: number, height: number): void {
  const radius = Math.min(width, height) * 0.16;
  for (let y = 0; y < height; y += 1) {
    const down = Math.max(radius - y - 0.5, y + 0.5 - (height - radius), 0);
    if (down === 0) continue;
    for (let x = 0; x < width; x += 1) {
      const across = Math.max(radius - x - 0.5, x + 0.5 - (width - radius), 0);
      const inside = radius - Math.hypot(across, down) + 0.5;
      if (across > 0 && inside < 1) points[(y * width + x) * 4 + 3] = Math.round(255 * Math.max(0, inside));
    }
  }
}

async function withEdge(points: Uint8Array, width: number, height: number): Promise<Buffer> {
  const left = Math.floor((SIDE - width) / 2);
  const top = Math.floor((SIDE - height) / 2);
  const sticker = await sharp(points, { raw: { width, height, channels: 4 } })
    .extend({ left, top, right: SIDE - width - left, bottom: SIDE - height - top, background: { r: 0, g: 0, b: 0, alpha: 0 } })
    .png()
    .toBuffer();
  // Blurred and made steep again, the outline has grown on all sides.
  const outline = await sharp(sticker).extractChannel('alpha').blur(EDGE).linear(24, -400).raw().toBuffer();
  const white = sharp({ create: { width: SIDE, height: SIDE, channels: 3, background: '#fff' } });
  const ground = await white
    .joinChannel(outline, { raw: { width: SIDE, height: SIDE, channels: 1 } })
    .png()
    .toBuffer();
  return webp(sharp(ground).composite([{ input: sticker }]));
}

const ROUND = Buffer.from(
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}"><circle cx="256" cy="256" r="214"/></svg>`,
);
const RING = Buffer.from(
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}"><defs><linearGradient id="ring" x2="1" y2="1"><stop stop-color="#f3c4cb"/><stop offset=".5" stop-color="#a32b43"/><stop offset="1" stop-color="#5c0f1e"/></linearGradient></defs><g fill="none"><circle cx="256" cy="256" r="238" stroke="#fff" stroke-width="22"/><circle cx="256" cy="256" r="218" stroke="url(#ring)" stroke-width="22"/></g></svg>`,
);

/** A portrait in few, strong colours, within a ring. */
export const asAvatar = (bytes: Uint8Array): Promise<Made> =>
  read(bytes, async (picture) => {
    const face = await picture
      .autoOrient()
      .resize({ width: SIDE, height: SIDE, fit: 'cover', position: 'attention' })
      .flatten({ background: '#fff' })
      .median(7)
      .modulate({ saturation: 1.35, brightness: 1.05 })
      .png({ colours: 24, dither: 0 })
      .toBuffer();
    const portrait = sharp(face)
      .ensureAlpha()
      .composite([{ input: ROUND, blend: 'dest-in' }, { input: RING }]);
    return { bytes: await webp(portrait), type: 'image/webp' } as const;
  });

/** Words on a sticker, under the drawing that fits them best. The browser that shows it has the letters. */
export function painted(words: string, drawing: Uint8Array | undefined): Made {
  const lines = wrapped(words.trim().replace(/\s+/g, ' '), drawing ? 22 : 13).slice(0, drawing ? 2 : 6);
  const size = drawing ? 40 : Math.min(84, 420 / Math.max(lines.length, 4.4));
  const first = drawing ? (lines.length > 1 ? 436 : 462) : 256 - ((lines.length - 1) * size * 1.12) / 2 + size * 0.34;
  const text = lines
    .map((line, index) => `<text x="256" y="${Math.round(first + index * size * 1.12)}">${escapeText(line)}</text>`)
    .join('');
  const picture = drawing
    ? `<image x="66" width="380" height="380" href="data:image/webp;base64,${Buffer.from(drawing).toString('base64')}"/>`
    : '';
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512" width="512" height="512"><style>text{font:800 ${Math.round(size)}px Inter,system-ui,sans-serif;text-anchor:middle;fill:#7f172a;stroke:#fff;stroke-width:${Math.round(size / 3)}px;stroke-linejoin:round;paint-order:stroke}</style>${picture}${text}</svg>`;
  return { bytes: Buffer.from(svg), type: 'image/svg+xml' };
}

function wrapped(words: string, room: number): string[] {
  const lines: string[] = [];
  for (const word of words.split(' ')) {
    const last = lines.at(-1);
    if (last !== undefined && last.length + word.length < room) lines[lines.length - 1] = `${last} ${word}`;
    else lines.push(word.slice(0, room));
  }
  return lines;
}
