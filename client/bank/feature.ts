import { h } from '#ui/h.ts';
import type { Feature } from './page.ts';

/** A tile that only tells something. */
export function feature({ title, icon, more }: Feature): HTMLElement[] {
  const picture = icon && h('img', { src: `/bank-assets/${icon}.webp`, width: 200, height: 200, alt: '' });
  return [
    h('h2', {}, title.toUpperCase()),
    h(
      'article',
      { class: 'panel bk-feature' },
      picture,
      h('h3', {}, title),
      more.map((text) => h('p', {}, text)),
    ),
  ];
}
