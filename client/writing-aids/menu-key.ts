// The tools are asked for by keyboard too: by the menu key, or Shift and F10. Browsers on a Mac know neither, so there it is done here.

/** By then a browser that knows the keys has asked. */
const LATEST_MS = 50;

let isKeyed = false;
let isAsked = false;

/** Whether a menu was asked for by keyboard. */
export const isAskedByKey = (): boolean => isKeyed;

function askAt(target: Element): void {
  const selection = getSelection();
  const caret = selection?.rangeCount && target.contains(selection.focusNode) ? selection.getRangeAt(0).getClientRects()[0] : undefined;
  const { left, top } = target.getBoundingClientRect();
  const place = { clientX: caret?.left ?? left, clientY: caret?.bottom ?? top };
  target.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...place }));
}

/** Called once. */
export function hearMenuKey(): void {
  const hear = { capture: true, passive: true };
  addEventListener('pointerdown', () => (isKeyed = false), hear);
  addEventListener('contextmenu', () => (isAsked = true), hear);
  addEventListener(
    'keydown',
    ({ key, shiftKey }) => {
      isKeyed = key === 'ContextMenu' || (key === 'F10' && shiftKey);
      isAsked = false;
    },
    hear,
  );
  addEventListener(
    'keyup',
    ({ key, target }) => {
      if (isKeyed && key === 'F10' && target instanceof Element) setTimeout(() => isAsked || askAt(target), LATEST_MS);
    },
    hear,
  );
}

/** The first tool of a list that came by keyboard takes the focus. */
export const focusFirst = (list: HTMLElement): void =>
  [...list.querySelectorAll<HTMLElement>('button, select, a')].find((tool) => tool.checkVisibility())?.focus();
