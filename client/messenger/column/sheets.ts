// What opens over the column goes again by itself when nobody uses it, and when somebody turns to the desk.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';

const SHEETS =
  '#chatAttachWays, #chatStickerPanel, #chatCardMaker, #chatCloudFiles, #chatIxoPanel, #chatIxoResults, .chat-plus-menu, .chat-head-calls-menu';
/** Results stay until they are closed. */
const STAYS = '#chatIxoResults';
const IDLE_MS = 3000;
const JUST_USED_MS = 1000;
const CHOSEN_MS = 400;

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
    sheet.hidePopover();
  });
  return button;
}

export function installSheets(): void {
  const hovers = matchMedia('(hover: hover) and (pointer: fine)');
  const closing = new WeakMap<Element, ReturnType<typeof setTimeout>>();
  const used = new WeakSet<Element>();
  let usedAt = Number.NEGATIVE_INFINITY;
  let isChoosingFile = false;

  const close = (sheet: HTMLElement): void => {
    if (sheet.matches(':popover-open')) sheet.hidePopover();
  };
  const arm = (sheet: HTMLElement): void => {
    clearTimeout(closing.get(sheet));
    if (used.has(sheet) || sheet.matches(':hover') || !hovers.matches) return;
    closing.set(
      sheet,
      setTimeout(() => used.has(sheet) || sheet.matches(':hover') || close(sheet), IDLE_MS),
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
      if (!sheet.querySelector('.chat-ixo-close')) sheet.prepend(cross(sheet));
      if (sheet.matches(STAYS)) used.add(sheet);
      arm(sheet);
    },
    { capture: true },
  );
  document.addEventListener('pointerout', ({ target, relatedTarget }) => {
    const sheet = sheetOf(target);
    if (sheet && !sheet.contains(relatedTarget as Node | null)) arm(sheet);
  });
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
  addEventListener('blur', () => {
    if (isChoosingFile || performance.now() - usedAt < JUST_USED_MS) return;
    for (const sheet of document.querySelectorAll<HTMLElement>(SHEETS)) close(sheet);
  });
}
