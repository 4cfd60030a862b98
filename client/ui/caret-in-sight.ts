import { onceAFrame } from './once-a-frame.ts';

const ROOM = 12;

/** Scrolls a box to the caret in it. Browsers do so by themselves only while somebody types. */
export function showCaret(box: HTMLElement): void {
  const { focusNode: node, focusOffset: offset } = getSelection() ?? {};
  if (!node || !box.contains(node)) return;
  const place = document.createRange();
  place.setStart(node, offset!);
  const element = node instanceof Element ? ((node.childNodes[offset!] as Element | undefined) ?? node) : node.parentElement!;
  const caret = place.getClientRects()[0] ?? (element instanceof Element ? element : node.parentElement!).getBoundingClientRect();
  const seen = box.getBoundingClientRect();
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(box);
  const way = (before: number, after: number): number => (before > 0 ? -before : Math.max(0, after));
  box.scrollBy(
    way(seen.left + ROOM - caret.left, caret.right + ROOM - seen.right),
    way(
      seen.top + (Number.parseFloat(scrollPaddingTop) || ROOM) - caret.top,
      caret.bottom + (Number.parseFloat(scrollPaddingBottom) || ROOM) - seen.bottom,
    ),
  );
}

/** The caret, or the picture in hand, stays in sight when a keyboard, tools or what is attached take a part of the box. */
export function keepCaretInSight(box: HTMLElement): void {
  const show = (): void => {
    const picture = document.activeElement?.closest('[contenteditable="false"]');
    if (picture && box.contains(picture)) picture.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    else showCaret(box);
  };
  new ResizeObserver(onceAFrame(show)).observe(box);
}
