// What opens over the column goes again by itself when nobody uses it, and when somebody turns to the desk.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { showStickerPanel, stickerSheetIsUp } from '../stickers/open-sheet.ts';

const SHEETS =
  '#chatAttachWays, #chatStickerPanel, #chatCardMaker, #chatCloudFiles, #chatIxoPanel, #chatIxoResults, .chat-plus-menu, .chat-head-calls-menu';
/** Those that a press outside does not close by itself. */
const BY_HAND = '#chatStickerPanel, #chatCardMaker';
/** Results stay until they are closed. */
const STAYS = '#chatIxoResults';
const IDLE_MS = 3000;
const JUST_USED_MS = 1000;
const CHOSEN_MS = 400;

const isStickers = (sheet: Element): boolean => sheet.id === 'chatStickerPanel';
const isOpen = (sheet: Element): boolean => (isStickers(sheet) ? stickerSheetIsUp() : sheet.matches(':popover-open'));
function close(sheet: HTMLElement): void {
  if (!isOpen(sheet)) return;
  if (isStickers(sheet)) showStickerPanel(false);
  else sheet.hidePopover();
}

function cross(sheet: HTMLElement): HTMLElement {
  const button = h(
    'button',
    {
      class: 'icon-button chat-ixo-close cockpit-shut',
      type: 'button',
      role: sheet.role === 'menu' && 'menuitem',
      title: 'Close',
      'aria-label': 'Close',
      tabindex: -1,
    },
    icon('i-x'),
  );
  button.addEventListener('click', (press) => {
    press.stopPropagation();
    close(sheet);
  });
  return button;
}

export function installSheets(): void {
  const hovers = matchMedia('(hover: hover) and (pointer: fine)');
  const closing = new WeakMap<Element, ReturnType<typeof setTimeout>>();
  const used = new WeakSet<Element>();
  let usedAt = Number.NEGATIVE_INFINITY;
  let isChoosingFile = false;

  /** Also by the keyboard, which is in it, or on the button that opened it. */
  const isInUse = (sheet: HTMLElement): boolean => {
    const focused = document.querySelector<HTMLButtonElement>(':focus-visible');
    return used.has(sheet) || sheet.matches(':hover') || sheet.contains(focused) || (!!focused && focused.popoverTargetElement === sheet);
  };
  const arm = (sheet: HTMLElement): void => {
    clearTimeout(closing.get(sheet));
    if (isInUse(sheet) || !hovers.matches) return;
    closing.set(
      sheet,
      setTimeout(() => isInUse(sheet) || close(sheet), IDLE_MS),
    );
  };
  const sheetOf = (target: EventTarget | null): HTMLElement | null =>
    target instanceof Element ? target.closest<HTMLElement>(SHEETS) : null;

  document.addEventListener(
    'toggle',
    ({ target, newState }) => {
      const sheet = target as HTMLElement;
      if (!sheet.matches(SHEETS)) return;
      clearTimeout(closing.get(sheet));
      used.delete(sheet);
      if (newState !== 'open') return;
      if (!sheet.querySelector('[aria-label^="Close"]')) sheet.prepend(cross(sheet));
      if (sheet.matches(STAYS)) used.add(sheet);
      arm(sheet);
    },
    { capture: true },
  );
  document.addEventListener('pointerout', ({ target, relatedTarget }) => {
    const sheet = sheetOf(target);
    if (sheet && !sheet.contains(relatedTarget as Node | null)) arm(sheet);
  });
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (sheetOf(target) || (target as Element).closest('#chatStickers')) return;
      for (const sheet of document.querySelectorAll<HTMLElement>(BY_HAND)) close(sheet);
    },
    { capture: true },
  );
  for (const sign of ['pointerdown', 'keydown', 'input', 'change', 'wheel', 'drop'])
    document.addEventListener(
      sign,
      ({ target }) => {
        const sheet = sheetOf(target);
        if (!sheet) return;
        used.add(sheet);
        usedAt = performance.now();
      },
      { capture: true, passive: true },
    );

  // The device's own window for files takes the focus, and what it gives comes a moment later.
  document.addEventListener('click', ({ target }) => {
    if (target instanceof HTMLInputElement && target.type === 'file') isChoosingFile = true;
  });
  const chosen = (): unknown =>
    setTimeout(() => {
      isChoosingFile = false;
    }, CHOSEN_MS);
  addEventListener('focus', chosen);
  for (const end of ['change', 'cancel'])
    document.addEventListener(end, ({ target }) => target instanceof HTMLInputElement && target.type === 'file' && chosen(), {
      capture: true,
    });
  addEventListener('blur', () => {
    if (isChoosingFile || performance.now() - usedAt < JUST_USED_MS) return;
    for (const sheet of document.querySelectorAll<HTMLElement>(SHEETS)) close(sheet);
  });
}
