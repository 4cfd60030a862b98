// A shop's pages: of each a draft, which the editor writes, and the live copy that visitors see.
import type { Change } from '#page/rules/record-changes.ts';
import { searchable } from '#page/rules/searchable.ts';
import type { PageSave, SavedPage, ShopPageEntry } from '#shop-editor/rules/answers.ts';
import { withMoves } from '#shop-editor/rules/page-merge.ts';
import { emptyPage, type ShopPageDraft } from '#shop-editor/rules/record.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { merged } from '../base/requests/record-changes.ts';
import { shopPage } from './page-fields.ts';

export const MOST_PAGES = 12;

interface PageRow {
  draft: string;
  draft_at: string;
  version: number;
  live: string | null;
  live_at: string;
}

const read = (database: Database, shop: string, slug: string): PageRow =>
  row<PageRow>(database, 'select draft, draft_at, version, live, live_at from shop_pages where shop = ? and slug = ?', shop, slug) ??
  refuse(404, 'This page is not there');

export function savedPage(database: Database, shop: string, slug: string): SavedPage {
  const { draft, draft_at, version, live, live_at } = read(database, shop, slug);
  return {
    draft: JSON.parse(draft) as ShopPageDraft,
    live: live === null ? null : (JSON.parse(live) as ShopPageDraft),
    liveAt: live_at,
    draftAt: draft_at,
    version,
  };
}

/** What visitors see; undefined while the page is not live or not there. */
export function livePage(database: Database, shop: string, slug: string): ShopPageDraft | undefined {
  const found = row<{ live: string | null }>(database, 'select live from shop_pages where shop = ? and slug = ?', shop, slug);
  return found?.live ? (JSON.parse(found.live) as ShopPageDraft) : undefined;
}

export const livePages = (database: Database, shop: string): ShopPageDraft[] =>
  rows<{ live: string }>(database, 'select live from shop_pages where shop = ? and live is not null', shop).map(
    ({ live }) => JSON.parse(live) as ShopPageDraft,
  );

/** Where visitors find a page; empty is the front page. */
export const liveSlugs = (database: Database, shop: string): Set<string> =>
  new Set(
    rows<{ slug: string }>(database, 'select slug from shop_pages where shop = ? and live is not null', shop).map(({ slug }) => slug),
  );

function withPageChanges(draft: ShopPageDraft, changes: readonly Change[]): ShopPageDraft {
  const { page, others } = withMoves(draft, changes);
  return merged(page, others);
}

/** Keeps a draft: what was changed on it, where that is told, and else the whole page. */
export function savePage(database: Database, shop: string, slug: string, { page, changes }: PageSave): SavedPage {
  inOneStep(database, () => {
    const kept = read(database, shop, slug);
    const old = JSON.parse(kept.draft) as ShopPageDraft;
    const next = changes ? withPageChanges(old, changes) : (page ?? old);
    const draft = JSON.stringify(shopPage(next, 'page'));
    run(
      database,
      'update shop_pages set draft = ?, draft_at = ?, version = version + ? where shop = ? and slug = ?',
      draft,
      new Date().toISOString(),
      draft === kept.draft ? 0 : 1,
      shop,
      slug,
    );
  });
  return savedPage(database, shop, slug);
}

/** What goes live is the page as its seller saw it, and not what somebody else has written in the draft since. */
export function setLive(database: Database, shop: string, slug: string, isLive: boolean, seen?: ShopPageDraft): void {
  read(database, shop, slug);
  const where = [shop, slug] as const;
  if (isLive)
    run(
      database,
      'update shop_pages set live = coalesce(?, draft), live_at = ?, version = version + 1 where shop = ? and slug = ?',
      seen ? JSON.stringify(seen) : null,
      new Date().toISOString(),
      ...where,
    );
  else run(database, "update shop_pages set live = null, live_at = '', version = version + 1 where shop = ? and slug = ?", ...where);
}

/** All but the front page. */
export const pageEntries = (database: Database, shop: string): ShopPageEntry[] =>
  rows<{ slug: string; name: string; is_extra: number }>(
    database,
    "select slug, name, is_extra from shop_pages where shop = ? and slug <> '' order by place, slug",
    shop,
  ).map(({ slug, name, is_extra }) => ({ slug, name, extra: is_extra === 1 }));

/** A name as it stands in an address; the first that no page has had. */
export function freeSlug(taken: ReadonlySet<string>, name: string, otherwise = 'page'): string {
  const plain = searchable(name.normalize('NFKC'))
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, 40);
  const base = plain || otherwise;
  for (let count = 1; ; count += 1) {
    const slug = count === 1 ? base : `${base}-${count}`;
    if (!taken.has(slug)) return slug;
  }
}

export function addPage(database: Database, shop: string, name: string, draft: ShopPageDraft = emptyPage()): ShopPageEntry {
  const entries = pageEntries(database, shop);
  if (entries.length >= MOST_PAGES) refuse(409, `A shop has ${MOST_PAGES} pages besides its front page`);
  const slug = freeSlug(new Set(entries.map((page) => page.slug)), name);
  run(
    database,
    'insert into shop_pages (shop, slug, name, place, draft) values (?, ?, ?, (select coalesce(max(place), 0) + 1 from shop_pages where shop = ?), ?)',
    shop,
    slug,
    name,
    shop,
    JSON.stringify(shopPage(draft, 'page')),
  );
  return { slug, name, extra: false };
}

export function changePage(database: Database, shop: string, slug: string, { name, extra }: { name?: string; extra?: boolean }): void {
  if (slug === '') refuse(404, 'This page is not there');
  read(database, shop, slug);
  if (name) run(database, 'update shop_pages set name = ? where shop = ? and slug = ?', name, shop, slug);
  if (extra !== undefined) run(database, 'update shop_pages set is_extra = ? where shop = ? and slug = ?', Number(extra), shop, slug);
}

export function removePage(database: Database, shop: string, slug: string): void {
  run(database, "delete from shop_pages where shop = ? and slug = ? and slug <> ''", shop, slug);
}
