const KEYS: Readonly<Record<string, 'next' | 'before' | 'first' | 'last'>> = {
  ArrowDown: 'next',
  ArrowUp: 'before',
  Home: 'first',
  End: 'last',
};
/** For what stands side by side, too. */
export const ALL_ARROWS: typeof KEYS = { ...KEYS, ArrowRight: 'next', ArrowLeft: 'before' };

const WRITTEN_IN = 'textarea, select, input:not([type="checkbox"], [type="radio"])';

/**
 * Lets Tab reach one row of a long list and arrows the others from there: what stands behind the list must not be hundreds of stops
 * away. Rows, or the controls in them, are drawn with a `tabindex` of -1. The function returned is called after each drawing. Where the
 * newest row stands last, Tab begins there.
 */
export function arrowRows(list: HTMLElement, selector: string, { keys = KEYS, isNewestLast = false } = {}): () => void {
  let reached: Element | null = null;
  let chosen: Element | null = null;
  const reach = (row: Element | null): void => {
    if (reached !== row) setTabIndex(reached, -1);
    setTabIndex(row, 0);
    reached = row;
  };
  const rowOf = ({ target }: Event): Element | null => (target as Element).closest(selector);
  list.addEventListener('focusin', (event) => {
    chosen = rowOf(event) ?? chosen;
    reach(chosen ?? reached);
  });
  list.addEventListener('keydown', (event) => {
    const row = rowOf(event);
    const key = keys[event.key];
    if (!row || !key || (event.target as Element).matches(WRITTEN_IN)) return;
    event.preventDefault();
    const rows = [...list.querySelectorAll(selector)];
    const place = rows.indexOf(row);
    const next = { next: rows[place + 1], before: rows[place - 1], first: rows[0], last: rows.at(-1) }[key];
    if (!next) return;
    // From a tick to the next tick. The list moves no further than it must.
    partsOf(next)[partsOf(row).indexOf(event.target as HTMLElement)]?.focus({ preventScroll: true });
    next.scrollIntoView({ block: 'nearest' });
  });
  return () => {
    // A new row at the top changes nothing about the others.
    const kept = isNewestLast ? chosen : reached;
    if (kept?.isConnected && kept.matches(selector)) return reach(kept);
    const rows = list.querySelectorAll(selector);
    reach(rows[isNewestLast ? rows.length - 1 : 0] ?? null);
  };
}

/** The same for a few controls that stand side by side or below each other, such as the folders. */
export function arrowControls(group: HTMLElement, selector: string): () => void {
  const keepReachable = arrowRows(group, selector, { keys: ALL_ARROWS });
  return () => {
    for (const control of group.querySelectorAll<HTMLElement>(selector)) control.tabIndex = -1;
    keepReachable();
  };
}

/** What of a row takes the focus: the row itself, or controls in it. */
const partsOf = (row: Element): HTMLElement[] =>
  [row, ...row.querySelectorAll('[tabindex]')].filter((part) => part.hasAttribute('tabindex')) as HTMLElement[];

function setTabIndex(row: Element | null, index: number): void {
  if (!row) return;
  for (const part of partsOf(row)) if (part.tabIndex !== index) part.tabIndex = index;
}
