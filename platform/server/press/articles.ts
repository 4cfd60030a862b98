// The articles of ZUNT Press, as every page that shows them reads them.
import type { PressArticle, PressCategory } from '#press/rules/articles.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';

export const CATEGORIES: readonly PressCategory[] = [
  { key: 'city', label: 'City' },
  { key: 'markets', label: 'Markets' },
  { key: 'makers', label: 'Makers' },
  { key: 'work', label: 'Work' },
];

const read = ({ article }: { article: string }): PressArticle => JSON.parse(article) as PressArticle;

export const latestArticles = (database: Database, count: number): PressArticle[] =>
  rows<{ article: string }>(
    database,
    'select article from press_printed where is_public = 1 order by published_at desc, slug limit ?',
    count,
  ).map(read);

/** Written, and seen by administrators alone until one of them publishes it. */
export const waitingArticles = (database: Database): PressArticle[] =>
  rows<{ article: string }>(database, 'select article from press_printed where is_public = 0 order by published_at desc, slug').map(read);

export function articleBySlug(database: Database, slug: string): PressArticle | undefined {
  const found = row<{ article: string }>(database, 'select article from press_printed where slug = ? and is_public = 1', slug);
  return found && read(found);
}

/** All of them, also those that are still to be published. */
export const articlesOf = (database: Database): Pick<PressArticle, 'slug' | 'headline'>[] =>
  rows<{ article: string }>(database, 'select article from press_printed order by published_at desc, slug')
    .map(read)
    .map(({ slug, headline }) => ({ slug, headline }));

/** An article that is printed again takes the place of its first version. `bodyHtml` is shown as it comes: it holds the press's own markup. */
export function printArticle(database: Database, article: PressArticle, isPublic = true): void {
  const { slug, publishedAt } = article;
  run(database, 'insert or replace into press_printed values (?, ?, ?, ?)', slug, publishedAt, JSON.stringify(article), isPublic ? 1 : 0);
}

/** False when there is no such article. */
export const showArticle = (database: Database, slug: string, isPublic: boolean): boolean =>
  !!run(database, 'update press_printed set is_public = ? where slug = ?', isPublic ? 1 : 0, slug);

export const removeArticle = (database: Database, slug: string): void =>
  void run(database, 'delete from press_printed where slug = ?', slug);
