// The assistant's page: laid out from the pictures that the seller chose, else from everything that the shop shows.
import { randomBytes } from 'node:crypto';
import type { LayoutNote } from '#shop-editor/rules/answers.ts';
import { darkColour } from '#shop-editor/rules/geometry.ts';
import type { ShopPageDraft } from '#shop-editor/rules/record.ts';
import { row } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { pageEntries } from '../pages.ts';
import { keptPicture, picturePath, pictures, products } from '../repository.ts';
import type { Shop } from '../shops.ts';
import { decoration } from './decorations.ts';
import { layOut, type Subject } from './layout.ts';
import { type Look, lookOf } from './looks.ts';
import { studiedColour } from './study.ts';
import { MOTIFS, readWishes } from './wishes.ts';

const MOST = 40;
const PAPER = '#fbf8f5';

async function subjectsOf({ database, settings }: Platform, { id }: Shop, chosen: readonly string[]): Promise<Subject[]> {
  const sold = products(database, id).filter(({ images }) => images.length > 0);
  const decorations = row<{ id: string }>(database, "select id from shop_folders where shop = ? and name = 'Z.U.N.T decorations'", id)?.id;
  const kept = pictures(database, id);
  const there = new Set(kept.map(({ path }) => path));
  const shown = new Set(sold.flatMap(({ images }) => images));
  const others = kept.filter(({ path, folders }) => !shown.has(path) && !(decorations && folders.includes(decorations)));
  const paths =
    chosen.length > 0
      ? chosen.filter((path) => there.has(path))
      : [...sold.map(({ images }) => images[0]!), ...others.map(({ path }) => path)];
  return Promise.all(
    paths.slice(0, MOST).map(async (path) => {
      const picture = keptPicture(database, id, path.slice(picturePath(id, '').length));
      const look: Look | undefined = picture && (await lookOf(settings, picture.digest));
      return { path, look, product: sold.find(({ images }) => images[0] === path)?.slug };
    }),
  );
}

/** Almost white, with a touch of the shop's own colours. */
function tinted(platform: Platform, shop: string): string {
  const colour = studiedColour(platform.database, shop);
  if (!colour) return PAPER;
  const part = (value: number): string =>
    Math.round(255 - (255 - value) * 0.1)
      .toString(16)
      .padStart(2, '0');
  return `#${part(colour.red)}${part(colour.green)}${part(colour.blue)}`;
}

interface Composed {
  /** Absent when nothing could be laid out. */
  page?: ShopPageDraft;
  note: LayoutNote;
}

export async function compose(
  platform: Platform,
  shop: Shop,
  { slug, instruction, chosen }: { slug: string; instruction: string; chosen: readonly string[] },
): Promise<Composed> {
  const subjects = await subjectsOf(platform, shop, chosen);
  if (subjects.length === 0) {
    const reason = chosen.length > 0 ? 'the chosen pictures are gone' : 'the shop has no pictures yet';
    return { note: { composedBy: 'none', reason, created: [], unpainted: '' } };
  }

  const asked = instruction.trim();
  const wishes = readWishes(asked);
  const ground = wishes.ground ?? tinted(platform, shop.id);
  const painted = wishes.motif && (await decoration(platform, shop.id, wishes.motif, darkColour(ground)));
  const [heading = pageEntries(platform.database, shop.id).find((entry) => entry.slug === slug)?.name ?? shop.name, line = ''] =
    wishes.words;
  const blocks = layOut({
    subjects,
    heading,
    line,
    ground,
    across: wishes.across ?? 3,
    decoration: painted?.path,
    sells: subjects.some(({ product }) => product),
    newId: () => randomBytes(6).toString('hex'),
  });
  const isUnderstood = !asked || wishes.isUnderstood;
  return {
    page: { background: ground, ...(asked && { instruction: asked }), blocks },
    note: {
      composedBy: isUnderstood ? 'Z.U.N.T' : 'standard',
      reason: isUnderstood ? '' : 'this example understands colours, “words in quotation marks” and how many stand in a row',
      created: painted?.isNew ? [painted.path] : [],
      unpainted: wishes.isUnpaintable ? `this example paints ${MOTIFS.join(', ')}` : '',
    },
  };
}
