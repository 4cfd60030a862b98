import type { IconName } from './icon-names.ts';

const SVG = 'http://www.w3.org/2000/svg';

/** A picture of the set. The page carries the symbols that its scripts and markup name. */
export function icon(name: IconName): SVGSVGElement {
  const picture = document.createElementNS(SVG, 'svg');
  picture.setAttribute('class', 'icon');
  picture.setAttribute('aria-hidden', 'true');
  const use = document.createElementNS(SVG, 'use');
  use.setAttribute('href', `#${name}`);
  picture.append(use);
  return picture;
}
