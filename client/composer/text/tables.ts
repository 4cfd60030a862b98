// Tables come from other programs, each of which writes its lines in a way of its own, and mail programs read few of them. A table is sent
// with the lines that it shows.
import { h } from '#ui/h.ts';

const SIDES = ['top', 'right', 'bottom', 'left'] as const;
const LONGEST_LINE = 3;

const dot = h('canvas', { width: 1, height: 1 }).getContext('2d', { willReadFrequently: true })!;

/** What newer kinds of colours are in red, green and blue shows only where they are painted. */
function painted(colour: string): number[] {
  for (const layer of ['white', colour]) {
    dot.fillStyle = layer;
    dot.fillRect(0, 0, 1, 1);
  }
  return [...dot.getImageData(0, 0, 1, 1).data].slice(0, 3);
}

/** A colour as the browser computes it, in six digits; a see-through one stands on white. */
export function sixDigits(computed: string): string {
  const numbers = computed.startsWith('rgb') ? (computed.match(/[\d.]+/g) ?? []).map(Number) : painted(computed);
  const [red = 0, green = 0, blue = 0, alpha = 1] = numbers;
  const onWhite = (part: number): number => Math.round(part * alpha + 255 * (1 - alpha));
  return `#${[red, green, blue].map((part) => onWhite(part).toString(16).padStart(2, '0')).join('')}`;
}

/** Around or within an element, in whole pixels. */
export function distance(element: Element, kind: 'margin' | 'padding'): string {
  const look = getComputedStyle(element);
  const pixels = (side: string): number => Math.round(Number.parseFloat(look.getPropertyValue(`${kind}-${side}`)) || 0);
  return SIDES.map((side) => `${Math.min(99, Math.max(0, pixels(side)))}px`).join(' ');
}

function looksOf(cell: HTMLElement): string[] {
  const look = getComputedStyle(cell);
  const lines = SIDES.flatMap((side) => {
    const width = Number.parseFloat(look.getPropertyValue(`border-${side}-width`));
    if (!width) return [];
    const pixels = Math.min(LONGEST_LINE, Math.max(1, Math.round(width)));
    return `border-${side}: ${pixels}px solid ${sixDigits(look.getPropertyValue(`border-${side}-color`))};`;
  });
  const { backgroundColor } = look;
  return backgroundColor === 'rgba(0, 0, 0, 0)' ? lines : [`background-color: ${sixDigits(backgroundColor)};`, ...lines];
}

const WIDEST = 600;
/** As wide as it is shown. Some programs say that elsewhere, and give the table itself no width. */
const widthOf = ({ offsetWidth }: HTMLElement): string => (offsetWidth > WIDEST ? '100%' : `${offsetWidth}px`);

/** Writes the lines that the tables of a text show into its copy. Headings become cells, which every mail has. */
export function sendTableLines(shown: HTMLElement, sent: HTMLElement): void {
  const tables = shown.querySelectorAll('table');
  for (const [index, { style }] of [...sent.querySelectorAll('table')].entries()) {
    Object.assign(style, { width: widthOf(tables[index]!), borderCollapse: style.borderCollapse || 'collapse' });
  }
  const cells = shown.querySelectorAll<HTMLElement>('td, th');
  for (const [index, copy] of [...sent.querySelectorAll<HTMLTableCellElement>('td, th')].entries()) {
    const { style } = copy;
    const looks = looksOf(cells[index]!);
    for (const own of ['border', 'background']) style.removeProperty(own);
    style.width = widthOf(cells[index]!);
    if (style.cssText.includes('padding')) style.padding = distance(cells[index]!, 'padding');
    if (copy.align) style.textAlign ||= copy.align;
    if (copy.localName === 'th') Object.assign(style, { fontWeight: style.fontWeight || 'bold', textAlign: style.textAlign || 'center' });
    const cell = document.createElement('td');
    for (const { name, value } of copy.attributes) cell.setAttribute(name, value);
    // As a text: the browser would write four equal lines as one, in a form that few read.
    cell.setAttribute('style', [style.cssText, ...looks].filter(Boolean).join(' '));
    cell.append(...copy.childNodes);
    copy.replaceWith(cell);
  }
}
