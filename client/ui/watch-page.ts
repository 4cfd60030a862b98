// One observer for the whole page: features say which elements they wait for.
const wanted = new Map<string, ((element: HTMLElement) => void)[]>();
let watching = false;

/** Calls `found` once for every element that matches, whether it is in the page now or comes later. */
export function watchPage(selector: string, found: (element: HTMLElement) => void): void {
  const seen = new WeakSet<HTMLElement>();
  const once = (element: HTMLElement): void => {
    if (seen.has(element)) return;
    seen.add(element);
    found(element);
  };
  wanted.set(selector, [...(wanted.get(selector) ?? []), once]);
  for (const element of document.querySelectorAll<HTMLElement>(selector)) once(element);
  if (!watching) watch();
  watching = true;
}

function watch(): void {
  const observer = new MutationObserver((records) => {
    for (const { type, target, addedNodes } of records) {
      for (const node of type === 'attributes' ? [target] : addedNodes) {
        if (!(node instanceof HTMLElement)) continue;
        for (const [selector, listeners] of wanted) {
          const elements = [...(node.matches(selector) ? [node] : []), ...node.querySelectorAll<HTMLElement>(selector)];
          for (const element of elements) for (const listener of listeners) listener(element);
        }
      }
    }
  });
  // A field can become one of another type.
  observer.observe(document, { childList: true, subtree: true, attributeFilter: ['type'] });
}
