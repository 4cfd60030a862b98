// A page in a panel keeps the corner free in which the panel's controls stand. The desk says how large that corner is when the page
// has loaded; the page's own close guard says it earlier, before anything is drawn.

/** Marks a panel's page and tells its styles where the panel's bar stands. */
export function markManagedPage(page: Window, bar: HTMLElement | null): void {
  const root = page.document.documentElement;
  root.classList.add('zunt-managed-window');
  if (!bar) return;
  const { top, right, position } = bar.ownerDocument.defaultView!.getComputedStyle(bar);
  const width = bar.offsetWidth;
  // Only on a phone does the bar lie over the page.
  const isAbove = position !== 'absolute';
  const space = width === 0 || isAbove ? '0px' : isPixels(right) ? `${width + Number.parseFloat(right) + 8}px` : '';
  tell(root, '--zunt-window-controls-top', isAbove ? '0px' : isPixels(top) ? top : '');
  tell(root, '--zunt-window-controls-space', space);
}

const isPixels = (length: string): boolean => /^\d+(\.\d+)?px$/.test(length);

function tell(root: HTMLElement, name: string, value: string): void {
  if (value && root.style.getPropertyValue(name) !== value) root.style.setProperty(name, value);
}
