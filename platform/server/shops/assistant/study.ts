// What the assistant learns of a shop: the colours and proportions of its pictures, and what it has read of the press.
import type { StudyState } from '#shop-editor/rules/answers.ts';
import { type Database, rows, run } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { articleBySlug } from '../../press/articles.ts';
import { type Look, lookOf } from './looks.ts';

const NOTE = 'example answers';

/** The shops that are being studied. */
const running = new WeakMap<Database, Map<string, { done: number; todo: number }>>();

interface KeptPicture {
  id: string;
  digest: string;
}
const picturesOf = (database: Database, shop: string): KeptPicture[] =>
  rows<KeptPicture>(database, 'select id, digest from shop_pictures where shop = ? order by place', shop);

const knownOf = (database: Database, shop: string): Map<string, Look | undefined> =>
  new Map(
    rows<{ picture: string; look: string }>(database, 'select picture, look from shop_studied where shop = ?', shop).map(
      ({ picture, look }) => [picture, look ? (JSON.parse(look) as Look) : undefined],
    ),
  );

const COLOURS: readonly (readonly [upTo: number, name: string])[] = [
  [18, 'red'],
  [48, 'warm earth'],
  [70, 'yellow'],
  [165, 'green'],
  [255, 'blue'],
  [330, 'violet'],
  [360, 'rose'],
];

function colourName({ red, green, blue }: Look): string {
  const most = Math.max(red, green, blue);
  const range = most - Math.min(red, green, blue);
  if (range < 14) return most > 128 ? 'pale grey' : 'black';
  const sector = most === red ? ((green - blue) / range + 6) % 6 : most === green ? (blue - red) / range + 2 : (red - green) / range + 4;
  return COLOURS.find(([upTo]) => sector * 60 <= upTo)![1];
}

/** The average of all that it has seen; undefined before a study. */
export function studiedColour(database: Database, shop: string): { red: number; green: number; blue: number } | undefined {
  const looks = [...knownOf(database, shop).values()].filter((look) => !!look);
  const mean = (of: 'red' | 'green' | 'blue'): number => looks.reduce((sum, look) => sum + look[of], 0) / looks.length;
  return looks.length > 0 ? { red: mean('red'), green: mean('green'), blue: mean('blue') } : undefined;
}

function profileOf(looks: readonly (Look | undefined)[], readings: StudyState['readings']): string {
  const seen = looks.filter((look) => !!look);
  if (seen.length === 0) return '';
  const counts = new Map<string, number>();
  for (const look of seen) counts.set(colourName(look), (counts.get(colourName(look)) ?? 0) + 1);
  const colours = [...counts].sort(([, one], [, other]) => other - one).map(([name]) => name);
  const wide = seen.filter(({ proportion }) => proportion >= 1.6).length;
  const light = seen.filter(({ leftLight }) => leftLight >= 0.5).length * 2 >= seen.length ? 'light' : 'dark';
  const read = readings.map(({ headline }) => `“${headline}”`).join(', ');
  return [
    `Your pictures are mostly ${light}, in ${new Intl.ListFormat('en').format(colours.slice(0, 3))}.`,
    wide > 0 ? `${wide === 1 ? 'One is' : `${wide} are`} wide enough for the top of a page.` : 'None is wide enough for the top of a page.',
    ...(read ? [`Read in the press: ${read}.`] : []),
  ].join(' ');
}

function readingsOf(database: Database, shop: string): StudyState['readings'] {
  const slugs = rows<{ slug: string }>(database, 'select slug from shop_readings where shop = ? order by read_at desc, rowid desc', shop);
  return slugs.flatMap(({ slug }) => {
    const article = articleBySlug(database, slug);
    return article ? { slug, headline: article.headline, summary: article.dek } : [];
  });
}

export function studyState({ database }: Platform, shop: string): StudyState {
  const pictures = picturesOf(database, shop);
  const known = knownOf(database, shop);
  const readings = readingsOf(database, shop);
  const now = running.get(database)?.get(shop);
  return {
    studying: !!now,
    done: now?.done ?? 0,
    todo: now?.todo ?? 0,
    known: known.size,
    total: pictures.length,
    reason: NOTE,
    fresh: known.size === pictures.length && pictures.every(({ id }) => known.has(id)),
    profile: profileOf([...known.values()], readings),
    readings,
  };
}

/** Looks at the new pictures, or at all of them when none is new. It goes on after the answer. */
export function startStudy({ database, settings }: Platform, shop: string): void {
  const studies = running.get(database) ?? new Map<string, { done: number; todo: number }>();
  running.set(database, studies);
  if (studies.has(shop)) return;
  const pictures = picturesOf(database, shop);
  const there = new Set(pictures.map(({ id }) => id));
  const known = knownOf(database, shop);
  for (const id of known.keys()) if (!there.has(id)) run(database, 'delete from shop_studied where shop = ? and picture = ?', shop, id);
  const fresh = pictures.filter(({ id }) => !known.has(id));
  const toSee = fresh.length > 0 ? fresh : pictures;
  if (toSee.length === 0) return;
  const progress = { done: 0, todo: toSee.length };
  studies.set(shop, progress);
  void (async () => {
    try {
      for (const { id, digest } of toSee) {
        const look = await lookOf(settings, digest);
        run(database, 'insert or replace into shop_studied values (?, ?, ?)', shop, id, look ? JSON.stringify(look) : '');
        progress.done += 1;
      }
    } catch (failure) {
      console.error(`Study of ${shop}:`, failure);
    } finally {
      studies.delete(shop);
    }
  })();
}

/** The article that a link leads to. The link is only read, never followed. */
export function linkedArticle(link: string): string | undefined {
  const base = 'https://press.invalid';
  if (!URL.canParse(link, base)) return undefined;
  const { pathname, hash } = new URL(link, base);
  const slug = pathname === '/press' ? hash.slice(1) : /^\/press\/article\/([^/]+)\/?$/.exec(pathname)?.[1];
  try {
    return slug && decodeURIComponent(slug);
  } catch {
    return undefined;
  }
}

export const keepReading = (database: Database, shop: string, slug: string): void =>
  void run(database, 'insert or replace into shop_readings values (?, ?, ?)', shop, slug, Date.now());

export const forgetReading = (database: Database, shop: string, slug: string): void =>
  void run(database, 'delete from shop_readings where shop = ? and slug = ?', shop, slug);
