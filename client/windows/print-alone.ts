// What somebody is at is printed alone and whole, and not the screen around it. `ui/parts.css` says how the marked elements stand on paper.
import { pagesAround } from './frames.ts';

interface Printed {
  /** What is to be printed now; nothing while it isn't in front. */
  part(): HTMLElement | null | undefined;
  /** Gives what puts things back afterwards. */
  prepare?(part: HTMLElement): () => void;
}

const ways = new Set<Printed>();
let putBack: (() => void) | undefined;

function begin(): void {
  putBack?.();
  // What opened last lies in front.
  for (const { part, prepare } of [...ways].reverse()) {
    const found = part();
    if (!found) continue;
    const restore = prepare?.(found);
    const marked: Element[] = [];
    for (let element: Element | null = found; element; element = element.parentElement ?? hostOf(element)) {
      element.classList.add('printed');
      marked.push(element);
    }
    found.classList.add('printed-part');
    putBack = () => {
      found.classList.remove('printed-part');
      for (const { classList } of marked) classList.remove('printed');
      restore?.();
      putBack = undefined;
    };
    return;
  }
}

/** A window that was lifted out of its panel stands in the page around. */
const hostOf = (element: Element): Element | null => (element.getRootNode() as Partial<ShadowRoot>).host ?? null;

export const isPrintKey = ({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean =>
  key.toLowerCase() === 'p' && (ctrlKey || metaKey) && !altKey && !shiftKey;

/** Of a page in a panel, browsers print what its panel shows, and the desk around it. It prints itself. */
export function printFromPanel(event: KeyboardEvent): void {
  if (!isPrintKey(event) || event.defaultPrevented || pagesAround().length === 1) return;
  event.preventDefault();
  window.print();
}

/** Gives what takes it back. */
export function printAlone(way: Printed): () => void {
  if (ways.size === 0) {
    addEventListener('beforeprint', begin);
    addEventListener('afterprint', () => putBack?.());
  }
  ways.add(way);
  return () => void ways.delete(way);
}
