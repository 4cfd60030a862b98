// What of the city is open, for whoever came to a part of it that is still to come.
import type { Platform } from '../base/platform.ts';
import { shownMenu } from '../city/menu.ts';
import { element } from '../shops/live/element.ts';
import { pictures } from '../shops/repository.ts';
import { openShops } from '../shops/shops.ts';

const MOST_SHOPS = 3;
const HALLS = ['/marketplace/hall/motor-show', '/marketplace/hall/holvant/bank', '/exchange'];

export function drawOpenPlaces({ database }: Platform): string {
  const shops = openShops(database, MOST_SHOPS).map(({ id, name }) => {
    const [picture] = pictures(database, id);
    return { href: `/marketplace/shop/${encodeURIComponent(id)}`, title: name, image: picture ? `${picture.path}?w=320` : '' };
  });
  const cards = [...shops, ...shownMenu.filter(({ href }) => HALLS.includes(href))].map(({ href, title, image }) =>
    element('a', { href }, element('img', { src: image, alt: '' }), element('span', {}, title)),
  );
  return element('nav', { class: 'open-now', 'aria-label': 'Open now' }, element('h2', {}, 'Open now'), element('div', {}, cards)).markup;
}
