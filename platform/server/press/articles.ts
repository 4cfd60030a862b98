// The articles of ZUNT Press, as every page that shows them reads them.
import type { PressArticle, PressCategory } from '#press/rules/articles.ts';
import { type Database, row, rows, run } from '../base/database.ts';

export const CATEGORIES: readonly PressCategory[] = [
  { key: 'city', label: 'City' },
  { key: 'markets', label: 'Markets' },
  { key: 'makers', label: 'Makers' },
  { key: 'work', label: 'Work' },
];

const read = ({ article }: { article: string }): PressArticle => JSON.parse(article) as PressArticle;

export const latestArticles = (database: Database, count: number): PressArticle[] =>
  rows<{ article: string }>(database, 'select article from press_printed order by published_at desc, slug limit ?', count).map(read);

export function articleBySlug(database: Database, slug: string): PressArticle | undefined {
  const found = row<{ article: string }>(database, 'select article from press_printed where slug = ?', slug);
  return found && read(found);
}

/** An article that is printed again takes the place of its first version. `bodyHtml` is shown as it comes: it holds the press's own markup. */
export function publishArticle(database: Database, article: PressArticle): void {
  run(database, 'insert or replace into press_printed values (?, ?, ?)', article.slug, article.publishedAt, JSON.stringify(article));
}
