// The press's front page: the newest article first and large, the others in a grid. Each opens in the popup, or with a key held in a tab.
import type { PressArticle } from '#press/rules/articles.ts';
import { pressCategoryLabel } from '#press/rules/markup.ts';
import { webImageUrl } from '#press/rules/web-image.ts';
import { escapeText } from '../base/site/pages.ts';
import { CATEGORIES } from './articles.ts';

function card(article: PressArticle, width: number, heading: 'h1' | 'h2'): string {
  const { slug, headline, dek, image, publishedAt } = article;
  const picture = image
    ? `<img src="${escapeText(webImageUrl(image, width))}" alt="">`
    : '<span class="press-sign" aria-hidden="true">Z</span>';
  return (
    `<a class="press-card" href="/press/article/${encodeURIComponent(slug)}" data-press-open="${escapeText(slug)}">` +
    `<span class="press-picture">${picture}</span><span class="press-words"><span class="pw-badge">${escapeText(pressCategoryLabel(article, CATEGORIES))}</span>` +
    `<${heading}>${escapeText(headline)}</${heading}><span class="press-dek">${escapeText(dek)}</span>` +
    `<time class="pw-time" data-published="${escapeText(publishedAt)}"></time></span></a>`
  );
}

/** For administrators: what waits for them, to be read and published. */
export function waitingPart(articles: PressArticle[]): string {
  const entries = articles.map(
    ({ slug, headline }) =>
      `<li><a href="#${escapeText(encodeURIComponent(slug))}" data-press-open="${escapeText(slug)}">${escapeText(headline)}</a>` +
      `<button class="button" type="button" data-press-publish="${escapeText(slug)}" aria-label="Publish ${escapeText(headline)}">Publish</button></li>`,
  );
  if (entries.length === 0) return '';
  return `<section class="press-waiting" aria-labelledby="waiting"><h2 id="waiting">Waiting to be published</h2><ul>${entries.join('')}</ul><p role="status"></p></section>`;
}

export function frontPage([lead, ...others]: PressArticle[]): string {
  if (!lead) return '<main class="press"><p class="press-none">Nothing has been printed yet.</p></main>';
  const grid = others.map((article) => card(article, 640, 'h2')).join('');
  return `<main class="press"><div class="press-lead">${card(lead, 1280, 'h1')}</div><div class="press-grid">${grid}</div></main>`;
}
