// Markup of the live pages. Texts come in as text: only what `element` itself wrote is markup.
import { type Attributes, documentPath, type Maker } from '#shop-editor/rules/shown-block.ts';
import { escapeText } from '../../base/site/pages.ts';

export interface Markup {
  readonly markup: string;
}
type Child = Markup | string | number | false | undefined;

const EMPTY = new Set(['img', 'path']);

const style = (variables: Record<string, string | number | undefined>): string =>
  Object.entries(variables)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([name, value]) => `${name}:${value}`)
    .join(';');

/** A picture that says nothing says so. */
function attribute([name, given]: [string, Attributes[string]]): string {
  const value = typeof given === 'object' ? style(given) : given;
  return value === undefined || value === false || (value === '' && name !== 'alt')
    ? ''
    : ` ${name}="${value === true ? '' : escapeText(String(value))}"`;
}

const childMarkup = (child: Child): string =>
  child === undefined || child === false ? '' : typeof child === 'object' ? child.markup : escapeText(String(child));

export function element(tag: string, attributes: Attributes = {}, ...children: (Child | Child[])[]): Markup {
  const open = `<${tag}${Object.entries(attributes).map(attribute).join('')}`;
  return { markup: EMPTY.has(tag) ? `${open}/>` : `${open}>${children.flat().map(childMarkup).join('')}</${tag}>` };
}

const WIDTHS = [320, 640, 1280, 1920, 2560];

/** Makes what the blocks of a shop's page hold. */
export const markupOf = (shop: string): Maker<Markup> => ({
  element,
  picture: (path, { share, onPhone = 1, alt = '', fit }) =>
    element('img', {
      src: `${path}?w=1280`,
      srcset: WIDTHS.map((width) => `${path}?w=${width} ${width}w`).join(', '),
      sizes: `(max-width: 540px) ${Math.ceil(onPhone * 100)}vw, ${Math.ceil(Math.min(1, share) * 100)}vw`,
      alt,
      loading: 'lazy',
      decoding: 'async',
      class: fit === 'contain' && 'is-contain',
    }),
  passing: (path) => element('img', { src: `${path}?w=640`, alt: '', loading: 'lazy' }),
  cover: ({ id, cover }) =>
    element('img', { src: `${documentPath(shop, id)}/cover?w=320&v=${encodeURIComponent(cover)}`, alt: '', loading: 'lazy' }),
});
