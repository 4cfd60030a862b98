// Tables come from other programs, each of which writes its lines in a way of its own, and mail programs read few of them. A table is sent
// with the lines that it shows.

const SIDES = ['top', 'right', 'bottom', 'left'] as const;
const LONGEST_LINE = 3;

/** A colour as the browser computes it, in six digits; a see-through one stands on white. */
function sixDigits(computed: string): string {
  const [red = 0, green = 0, blue = 0, alpha = 1] = (computed.match(/[\d.]+/g) ?? []).map(Number);
  const onWhite = (part: number): number => Math.round(part * alpha + 255 * (1 - alpha));
  return `#${[red, green, blue].map((part) => onWhite(part).toString(16).padStart(2, '0')).join('')}`;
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
    if (copy.localName === 'th') Object.assign(style, { fontWeight: style.fontWeight || 'bold', textAlign: style.textAlign || 'center' });
    const cell = document.createElement('td');
    for (const { name, value } of copy.attributes) cell.setAttribute(name, value);
    // As a text: the browser would write four equal lines as one, in a form that few read.
    cell.setAttribute('style', [style.cssText, ...looks].filter(Boolean).join(' '));
    cell.append(...copy.childNodes);
    copy.replaceWith(cell);
  }
}
