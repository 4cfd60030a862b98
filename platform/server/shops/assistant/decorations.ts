// Decorations that the assistant paints into the shop's repository.
import { randomUUID } from 'node:crypto';
import sharp from 'sharp';
import { row, run } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { addPicture } from '../pictures.ts';
import { picturePath } from '../repository.ts';
import type { Motif } from './wishes.ts';

const FOLDER = 'Z.U.N.T decorations';
const WIDTH = 1200;
const HEIGHT = 200;
const MIDDLE = { x: WIDTH / 2, y: HEIGHT / 2 };

const many = (count: number, draw: (index: number) => string): string => Array.from({ length: count }, (_, index) => draw(index)).join('');
/** The same scattered numbers from 0 to 1 each time. */
const some = (index: number): number => Math.abs((Math.sin(index * 127.1 + 11.7) * 43758.5453) % 1);

function leaf(x: number, y: number, size: number, turn: number, strength: number): string {
  const side = size * 0.24;
  return `<path transform="translate(${x} ${y}) rotate(${turn})" fill-opacity="${strength}" d="M0 0C${side} ${-size * 0.3} ${side} ${-size * 0.75} 0 ${-size}C${-side} ${-size * 0.75} ${-side} ${-size * 0.3} 0 0Z"/>`;
}

const sprig = (): string =>
  `<path d="M20 0C200 -34 330 26 500 0" fill="none" stroke="currentColor" stroke-width="3" stroke-opacity=".7"/>` +
  many(13, (index) => {
    const along = 52 + index * 36;
    const y = -Math.sin((along / 500) * Math.PI * 2) * 13;
    const up = index % 2 === 0;
    return leaf(along, y, 66 - index * 2.6, up ? 52 : 128, up ? 0.9 : 0.62);
  });

const MOTIFS: Record<Motif, () => string> = {
  leaves: () =>
    `<g transform="translate(${MIDDLE.x} ${MIDDLE.y})">${sprig()}</g><g transform="translate(${MIDDLE.x} ${MIDDLE.y}) scale(-1 1)">${sprig()}</g>` +
    `<circle cx="${MIDDLE.x}" cy="${MIDDLE.y}" r="7"/>`,
  snow: () =>
    many(70, (index) => {
      const x = 20 + some(index) * (WIDTH - 40);
      const y = 14 + some(index + 200) * (HEIGHT - 28);
      return `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="${(2 + some(index + 400) * 6).toFixed(1)}" fill-opacity="${(0.3 + some(index + 600) * 0.6).toFixed(2)}"/>`;
    }),
  stars: () =>
    many(15, (index) => {
      const x = 40 + index * 80;
      const y = MIDDLE.y + Math.sin(index * 0.9) * 42;
      const size = index === 7 ? 46 : 14 + some(index) * 18;
      const waist = size * 0.16;
      return `<path d="M${x} ${y - size}L${x + waist} ${y - waist}L${x + size} ${y}L${x + waist} ${y + waist}L${x} ${y + size}L${x - waist} ${y + waist}L${x - size} ${y}L${x - waist} ${y - waist}Z"/>`;
    }),
  waves: () =>
    many(3, (line) => {
      const crests = many(10, () => 'q30 -34 60 0t60 0');
      return `<path d="M0 ${60 + line * 40}${crests}" fill="none" stroke="currentColor" stroke-width="5" stroke-linecap="round" stroke-opacity="${1 - line * 0.28}"/>`;
    }),
};

function folderOf({ database }: Platform, shop: string): string {
  const found = row<{ id: string }>(database, "select id from shop_folders where shop = ? and name = ? and kind = 'own'", shop, FOLDER);
  if (found) return found.id;
  const id = randomUUID();
  const place = '(select coalesce(max(place), 0) + 1 from shop_folders where shop = ?)';
  run(database, `insert into shop_folders (id, shop, name, place) values (?, ?, ?, ${place})`, id, shop, FOLDER, shop);
  return id;
}

/** A decoration of the folder, painted when there is none like it yet. */
export async function decoration(
  platform: Platform,
  shop: string,
  motif: Motif,
  isOnDark: boolean,
): Promise<{ path: string; isNew: boolean }> {
  const name = `${motif[0]!.toUpperCase()}${motif.slice(1)}${isOnDark ? ', light' : ''}`;
  const folder = folderOf(platform, shop);
  const kept = row<{ id: string }>(platform.database, 'select id from shop_pictures where folder = ? and name = ?', folder, name);
  if (kept) return { path: picturePath(shop, kept.id), isNew: false };
  const colour = isOnDark ? '#f1e4da' : { leaves: '#7d8b6a', snow: '#a9bccb', stars: '#b48a3c', waves: '#7695a8' }[motif];
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" fill="${colour}" color="${colour}">${MOTIFS[motif]()}</svg>`;
  const painted = await sharp(Buffer.from(drawing)).webp({ quality: 90 }).toBuffer();
  const { path } = await addPicture(platform, shop, painted, { name, folder });
  return { path, isNew: true };
}
