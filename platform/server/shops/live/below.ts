// What stands under every page of a shop: the latest articles, which open over it, and the city's menu.
import { PRESS_STRIP_STYLE, pressMiniCardsHtml, pressReaderOverlayHtml, pressReaderSourcesHtml } from '#press/rules/markup.ts';
import { darkColour } from '#shop-editor/rules/geometry.ts';
import type { ShopPageDraft } from '#shop-editor/rules/record.ts';
import type { Database } from '../../base/data/database.ts';
import { shownMenu } from '../../city/menu.ts';
import { CATEGORIES, latestArticles } from '../../press/articles.ts';
import { element } from './element.ts';

/** Two rows on a phone. */
export const ARTICLES_BELOW = 6;

export function drawBelow(database: Database, { background }: ShopPageDraft): string {
  const articles = latestArticles(database, ARTICLES_BELOW);
  const press =
    articles.length > 0 &&
    element(
      'section',
      { class: 'sh-press-widget' },
      element('h2', { class: 'sh-press-widget-label' }, 'Latest from ZUNT Press'),
      element('div', { class: 'sh-press-widget-cards' }, { markup: pressMiniCardsHtml(articles) }),
      element('a', { class: 'sh-press-widget-goto', href: '/press' }, 'Go to Press →'),
    );
  const menu = element(
    'nav',
    { class: 'pe-below-menu', 'aria-label': 'ZUNT Land' },
    shownMenu.map(({ href, image, title }) => element('a', { href }, element('img', { src: image, alt: title, loading: 'lazy' }))),
  );
  const strip = element('div', { class: `sh-below${darkColour(background) ? ' is-dark' : ''}` }, press, menu);
  return (
    `<style>${PRESS_STRIP_STYLE}</style>${element('footer', { class: 'sp-foot', style: { background } }, strip).markup}` +
    pressReaderOverlayHtml() +
    pressReaderSourcesHtml(articles, CATEGORIES)
  );
}
