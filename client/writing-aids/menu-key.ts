// The tools are asked for by keyboard too: by the menu key, or Shift and F10. Macs know neither, so there it is done here.

let isKeyed = false;

/** Whether a menu was asked for by keyboard. */
export const isAskedByKey = (): boolean => isKeyed;

/** Called once. */
export function hearMenuKey(): void {
  addEventListener('pointerdown', () => (isKeyed = false), { capture: true, passive: true });
  addEventListener('keydown', ({ key, shiftKey }) => (isKeyed = key === 'ContextMenu' || (key === 'F10' && shiftKey)), { capture: true });
  if (!navigator.platform.startsWith('Mac')) return;
  addEventListener('keydown', (event) => {
    const { target } = event;
    if (!isKeyed || event.defaultPrevented || !(target instanceof Element)) return;
    const selection = getSelection();
    const caret = selection?.rangeCount && target.contains(selection.focusNode) ? selection.getRangeAt(0).getClientRects()[0] : undefined;
    const { left, bottom } = caret ?? { left: target.getBoundingClientRect().left, bottom: target.getBoundingClientRect().top };
    const asked = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX: left, clientY: bottom });
    if (!target.dispatchEvent(asked)) event.preventDefault();
  });
}

/** The first tool of a list that came by keyboard takes the focus. */
export const focusFirst = (list: HTMLElement): void =>
  [...list.querySelectorAll<HTMLElement>('button, select, a')].find((tool) => tool.checkVisibility())?.focus();
