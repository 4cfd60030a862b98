// An example feed of headlines. Its times move along, so that there is always something new.
import { resolve } from 'node:path';
import sharp from 'sharp';
import type { StockNews, StockNewsArticle } from '#exchange/rules/bond.ts';

const DRAWINGS = resolve(import.meta.dirname, '../../../pictures/chat-ixo/city-art');
const HOUR = 3_600_000;
/** Which part of a drawing makes a picture as wide as a headline. */
const PICTURES: Record<string, [drawing: string, top: number]> = {
  tidal: ['wind-terraces', 360],
  ferries: ['first-light', 620],
};

const HEADLINES: [title: string, source: string, hoursAgo: number, picture?: string][] = [
  ['Tidal power costs less than gas for the first time in three ports', 'The Harbour Ledger', 2, 'tidal'],
  ['Central banks hold rates into the new year', 'Northgate Wire', 5],
  ['Green bonds close a record quarter as pension funds return', 'Lantern Finance', 9],
  ['Shipyards order 40 electric ferries', 'The Harbour Ledger', 26, 'ferries'],
  ['Copper falls as new mines open earlier than planned', 'Northgate Wire', 31],
];

export const exampleNews = (now = Date.now()): StockNews => ({
  articles: HEADLINES.map(([title, source, hours, picture]): StockNewsArticle => {
    const slug = title.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-');
    return {
      link: `https://${source.toLowerCase().replaceAll(/[^a-z]+/g, '-')}.example/${slug}`,
      title,
      source,
      publishedAt: new Date(now - hours * HOUR).toISOString(),
      hasImage: !!picture,
      ...(picture && { imageRavav: picture, imageVersion: '1' }),
    };
  }),
  degraded: false,
});

const drawn = new Map<string, Promise<Uint8Array<ArrayBuffer>>>();

export function newsPicture(name: string, width: number): Promise<Uint8Array<ArrayBuffer>> | undefined {
  const picture = Object.hasOwn(PICTURES, name) ? PICTURES[name] : undefined;
  if (!picture) return undefined;
  const key = `${name} ${width}`;
  const [drawing, top] = picture;
  const made =
    drawn.get(key) ??
    sharp(`${DRAWINGS}/${drawing}-v1.webp`)
      .extract({ left: 0, top, width: 1080, height: 600 })
      .resize(width)
      .webp({ quality: 82 })
      .toBuffer()
      .then((bytes) => new Uint8Array(bytes));
  drawn.set(key, made);
  return made;
}
