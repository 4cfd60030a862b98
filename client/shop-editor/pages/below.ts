// Under the page stands what every page of the shop shows under it, as a preview that takes no press.

import { askServer } from '#page/asking/ask-server.ts';
import { headerMenuItems } from '#page/rules/city-menu.ts';
import type { PressCard } from '#press/rules/articles.ts';
import { PRESS_STRIP_STYLE } from '#press/rules/markup.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { loading } from '../pictures.ts';
import { api } from '../request.ts';

function longDate(time: string): string {
  const at = new Date(time);
  if (!time || Number.isNaN(at.getTime())) return '';
  return new Intl.DateTimeFormat(undefined, { year: 'numeric', month: 'long', day: 'numeric' }).format(at);
}

const card = ({ picture, headline, at }: PressCard): HTMLElement =>
  h(
    'div',
    { class: 'pw-mini' },
    h('span', { class: 'pw-mini-media' }, picture ? loading(picture, { loading: 'lazy' }) : h('span', { class: 'pw-mini-noimg' }, 'Z')),
    h(
      'span',
      { class: 'pw-mini-text' },
      h('span', { class: 'pw-mini-headline' }, headline),
      h('time', { class: 'pw-mini-time' }, longDate(at)),
    ),
  );

export async function drawBelow(): Promise<void> {
  const [articles, menu] = await Promise.all([
    api<{ press?: PressCard[] }>('GET', undefined, '/below').then(
      ({ press }) => press ?? [],
      () => [],
    ),
    askServer('/marketplace/api/menu').then(headerMenuItems, () => []),
  ]);
  $('#peBelow').replaceChildren(
    h('style', {}, PRESS_STRIP_STYLE),
    ...(articles.length > 0
      ? [
          h(
            'div',
            { class: 'sh-press-widget' },
            h('p', { class: 'sh-press-widget-label' }, 'Latest from ZUNT Press'),
            h('div', { class: 'sh-press-widget-cards' }, articles.map(card)),
            h('span', { class: 'sh-press-widget-goto' }, 'Go to Press →'),
          ),
        ]
      : []),
    ...(menu.length > 0
      ? [
          h(
            'div',
            { class: 'pe-below-menu' },
            menu.map(({ image, title }) => loading(image, { loading: 'lazy', alt: title })),
          ),
        ]
      : []),
  );
}
