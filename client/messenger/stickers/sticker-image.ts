import { h } from '#ui/h.ts';
import { stillOf } from '../rules/stickers.ts';

const restful = matchMedia('(prefers-reduced-motion: reduce)');

/** A sticker's picture; one that moves stands still for those who asked for rest. */
export const stickerImage = (image: string, alt: string): HTMLImageElement =>
  h('img', { src: restful.matches ? stillOf(image) : image, alt, loading: 'lazy', draggable: 'false', referrerpolicy: 'no-referrer' });
