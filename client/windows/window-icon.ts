// Drawn here because pages from elsewhere on the platform lack the symbols of the product's icon set.
const DRAWINGS = {
  close: 'M18 6 6 18M6 6l12 12',
  expand: 'M15 3h6v6M21 3l-7 7M3 21l7-7M9 21H3v-6',
  restore: 'm14 10 7-7M20 10h-6V4M3 21l7-7M4 14h6v6',
  refresh: 'M3 12a9 9 0 1 0 9-9 9.75 9.75 0 0 0-6.74 2.74L3 8M3 3v5h5',
  back: 'm12 19-7-7 7-7M19 12H5',
  fold: 'M5 12h14',
};
export type WindowIcon = keyof typeof DRAWINGS;

const SVG = 'http://www.w3.org/2000/svg';

/** A line drawing of one or several of these; the sheet chooses which of several shows. */
export function windowIcon(...names: WindowIcon[]): SVGSVGElement {
  const picture = document.createElementNS(SVG, 'svg');
  const look = { viewBox: '0 0 24 24', width: 24, height: 24, fill: 'none', stroke: 'currentColor', 'stroke-width': 1.7 };
  for (const [name, value] of Object.entries({ ...look, 'stroke-linecap': 'round', 'stroke-linejoin': 'round', 'aria-hidden': true }))
    picture.setAttribute(name, String(value));
  for (const name of names) {
    const path = document.createElementNS(SVG, 'path');
    path.setAttribute('class', `zunt-window-${name}`);
    path.setAttribute('d', DRAWINGS[name]);
    picture.append(path);
  }
  return picture;
}
