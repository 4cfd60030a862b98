/**
 * Lets Tab reach one row of a long list and arrows the others from there: what stands behind the list must not be hundreds of stops
 * away. Rows, or the controls in them, are drawn with a `tabindex` of -1. The function returned is called after each drawing.
 */
export function arrowRows(list: HTMLElement, selector: string): () => void {
  let reached: Element | null = null;
  const reach = (row: Element | null): void => {
    if (reached !== row) setTabIndex(reached, -1);
    setTabIndex(row, 0);
    reached = row;
  };
  const rowOf = ({ target }: Event): Element | null => (target as Element).closest(selector);
  list.addEventListener('focusin', (event) => reach(rowOf(event) ?? reached));
  list.addEventListener('keydown', (event) => {
    const row = rowOf(event);
    if (!row || !['ArrowDown', 'ArrowUp', 'Home', 'End'].includes(event.key)) return;
    event.preventDefault();
    const rows = [...list.querySelectorAll(selector)];
    const place = rows.indexOf(row);
    const next = { ArrowDown: rows[place + 1], ArrowUp: rows[place - 1], Home: rows[0], End: rows.at(-1) }[event.key];
    if (!next) return;
    // From a tick to the next tick. The list moves no further than it must.
    partsOf(next)[partsOf(row).indexOf(event.target as HTMLElement)]?.focus({ preventScroll: true });
    next.scrollIntoView({ block: 'nearest' });
  });
  return () => reach(reached?.isConnected ? reached : list.querySelector(selector));
}

/** What of a row takes the focus: the row itself, or controls in it. */
const partsOf = (row: Element): HTMLElement[] =>
  [row, ...row.querySelectorAll('[tabindex]')].filter((part) => part.hasAttribute('tabindex')) as HTMLElement[];

function setTabIndex(row: Element | null, index: number): void {
  if (!row) return;
  for (const part of partsOf(row)) if (part.tabIndex !== index) part.tabIndex = index;
}
