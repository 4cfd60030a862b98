// The markup in which every page shows articles: hidden copies to read, cards that open them, and the popup that they open in.
import type { PressArticle, PressCategory } from './articles.ts';
import { webImageUrl } from './web-image.ts';

const READER_WIDTH = 1280;
const CARD_WIDTH = 320;

const escaped = (text: string): string => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

export const pressCategoryLabel = ({ category }: Pick<PressArticle, 'category'>, categories: readonly PressCategory[]): string =>
  categories.find(({ key }) => key === category)?.label ?? category;

export const pressReaderOverlayHtml = (): string =>
  '<div class="pw-overlay" id="pwOverlay" hidden><div class="pw-shell" role="dialog" aria-modal="true" aria-label="Article">' +
  '<button class="pw-expand" id="pwExpand" type="button" aria-label="Expand article" aria-pressed="false">⤢</button>' +
  '<button class="pw-close" id="pwClose" type="button" aria-label="Close article">×</button>' +
  '<div id="pwContent"></div></div></div>';

const PDF_NOTE = /(<p\b[^>]*\bpw-pdf-fallback\b[^>]*><a\b[^>]*>[^<]{0,20}?)Open PDF in a new tab:/gi;
const PICTURE = /<img\b(?:"[^"]*"|'[^']*'|[^>"'])*>/gi;
const PRESS_PICTURE = /(\ssrc\s*=\s*)(["'])(\/press\/media\/[^"'?#]*)\2/i;

const hasLoading = (picture: string): boolean => /\sloading\b/i.test(picture.replace(/"[^"]*"|'[^']*'/g, ''));

/** An article's body with its pictures at the reader's width, fetched when they come into sight. */
export const readerPictures = (markup: string | undefined): string =>
  (markup ?? '').replace(PDF_NOTE, '$1Open PDF:').replace(PICTURE, (picture) => {
    const later = hasLoading(picture) ? picture : picture.replace(/^<img/i, '$& loading="lazy" decoding="async"');
    return later.replace(PRESS_PICTURE, `$1$2$3?w=${READER_WIDTH}$2`);
  });

function leadPicture({ image, imageCaption, headline }: PressArticle): string {
  if (!image) return '';
  const caption = imageCaption && `<figcaption>${escaped(imageCaption)}</figcaption>`;
  const address = escaped(webImageUrl(image, READER_WIDTH));
  return `<figure class="pw-media"><img src="${address}" alt="${escaped(imageCaption || headline)}" loading="lazy" decoding="async">${caption}</figure>`;
}

/** `standalone`: for a page of its own, which no script has to write the date into. */
export function pressReaderArticleHtml(
  article: PressArticle,
  categories: readonly PressCategory[],
  { standalone = false }: { standalone?: boolean } = {},
): string {
  const { slug, headline, dek, publishedAt, bodyHtml } = article;
  const goto = `<p class="pw-goto"><a href="/press#${escaped(encodeURIComponent(slug))}">Open in ZUNT Press →</a></p>`;
  return (
    `<article class="pw-reader"><span class="pw-badge">${escaped(pressCategoryLabel(article, categories))}</span>` +
    `<h1>${escaped(headline)}</h1><p class="pw-dek">${escaped(dek)}</p>` +
    `<time class="pw-time" data-published="${escaped(publishedAt)}">${standalone ? escaped(publishedAt.slice(0, 10)) : ''}</time>` +
    `${leadPicture(article)}<div class="pw-body">${readerPictures(bodyHtml)}</div>${standalone ? '' : goto}</article>`
  );
}

export const pressReaderSourceHtml = (article: PressArticle, categories: readonly PressCategory[]): string =>
  `<div class="pw-reader-source" data-reader="${escaped(article.slug)}" hidden>${pressReaderArticleHtml(article, categories)}</div>`;

export const pressReaderSourcesHtml = (articles: readonly PressArticle[], categories: readonly PressCategory[]): string =>
  articles.map((article) => pressReaderSourceHtml(article, categories)).join('');

export function pressMiniCardHtml({ slug, headline, image, publishedAt }: PressArticle): string {
  const picture = image
    ? `<img src="${escaped(webImageUrl(image, CARD_WIDTH))}" alt="" loading="lazy">`
    : '<span class="pw-mini-noimg" aria-hidden="true">Z</span>';
  return (
    `<button class="pw-mini" type="button" data-press-open="${escaped(slug)}" aria-label="Read: ${escaped(headline)}">` +
    `<span class="pw-mini-media">${picture}</span><span class="pw-mini-text"><span class="pw-mini-headline">${escaped(headline)}</span>` +
    `<time class="pw-mini-time" data-published="${escaped(publishedAt)}"></time></span></button>`
  );
}

export const pressMiniCardsHtml = (articles: readonly PressArticle[]): string => articles.map(pressMiniCardHtml).join('');

/** The strip of the latest articles under a shop's page. Its colours are the page's. */
export const PRESS_STRIP_STYLE = `
.sh-press-widget { padding: 22px 0 24px; border-top: 1px solid var(--sh-line); }
.sh-press-widget-label { margin: 0 0 14px; color: var(--sh-ink-3); font-size: 12px; font-weight: 700; letter-spacing: 0.08em; text-transform: uppercase; }
.sh-press-widget-cards { display: flex; flex-wrap: wrap; gap: 10px; }
.sh-press-widget-goto { display: inline-block; margin-top: 14px; color: var(--sh-accent); font-size: 14px; font-weight: 700; text-decoration: none; }
.sh-press-widget-goto:hover { text-decoration: underline; }
`;
