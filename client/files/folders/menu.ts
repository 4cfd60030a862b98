// The folder window's one menu.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from '../dom.ts';

export interface Choice {
  label: string;
  action(): unknown;
  /** Whether it is ticked; a choice without is a plain one. */
  ticked?: boolean;
  /** One of several, unless it stands for itself. */
  role?: 'radio' | 'check';
}
/** "-" draws a line; an element stands in the menu as it is. */
export type MenuEntry = Choice | HTMLElement | '-';

let open: AbortController | undefined;
const menuStep = stepWhileOpen(closeCloudMenu);

export function closeCloudMenu(): void {
  open?.abort();
  open = undefined;
  menuStep(false);
  $('#cloudMenu').hidden = true;
}

/** Opens under its anchor, or at the point that was pressed. */
export function openCloudMenu(
  anchor: HTMLElement,
  entries: readonly MenuEntry[],
  heading = '',
  point?: { clientX: number; clientY: number },
): void {
  closeCloudMenu();
  open = new AbortController();
  const { signal } = open;
  // The row keeps its button, under which the next menu opens.
  const row = anchor.closest('.cloud-item');
  row?.classList.add('has-menu');
  signal.addEventListener('abort', () => row?.classList.remove('has-menu'));
  const menu = $('#cloudMenu');
  const choices = entries.map((entry) => (entry === '-' ? h('hr') : entry instanceof HTMLElement ? entry : choice(entry, anchor)));
  const isMenu = entries.some((entry) => entry !== '-' && !(entry instanceof HTMLElement));
  menu.setAttribute('role', isMenu ? 'menu' : 'dialog');
  menu.setAttribute('aria-label', heading || anchor.getAttribute('aria-label') || 'Menu');
  menu.replaceChildren(
    ...(heading ? [h('strong', { class: 'cloud-menu-heading', role: 'presentation' }, heading)] : []),
    ...(choices.length > 0 ? choices : [h('p', { class: 'quiet' }, 'No other folder yet.')]),
  );
  menu.hidden = false;
  menuStep(true);
  place(menu, anchor, point);
  menu.tabIndex = -1;
  (menu.querySelector<HTMLElement>('input, button') ?? menu).focus({ preventScroll: true });

  menu.addEventListener('keydown', (event) => moveFocus(menu, event), { signal });
  document.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      anchor.focus({ preventScroll: true });
      closeCloudMenu();
    },
    { capture: true, signal },
  );
  // The click that opened it is still on its way.
  setTimeout(() => {
    if (signal.aborted) return;
    document.addEventListener(
      'click',
      (event) => {
        const target = event.target as Element;
        if (event.defaultPrevented || menu.contains(target)) return;
        closeCloudMenu();
        // Whoever typed there and goes on has chosen.
        menu.querySelector('input')?.dispatchEvent(new Event('leave'));
        // A finger that sends the menu away does not mean what lies under it.
        if ((event as PointerEvent).pointerType === 'touch' && target.closest('.cloud-open')) event.stopPropagation();
      },
      { capture: true, signal },
    );
  });
}

function choice({ label, action, ticked, role = 'radio' }: Choice, anchor: HTMLElement): HTMLElement {
  const isTick = ticked !== undefined;
  return h(
    'button',
    {
      type: 'button',
      role: isTick ? `menuitem${role === 'check' ? 'checkbox' : 'radio'}` : 'menuitem',
      'aria-checked': isTick ? String(ticked) : undefined,
      onclick(event) {
        // What the choice opens is not closed by the click that chose it.
        event.stopPropagation();
        anchor.focus({ preventScroll: true });
        closeCloudMenu();
        void action();
      },
    },
    isTick && icon('i-check'),
    label,
  );
}

function place(menu: HTMLElement, anchor: HTMLElement, point?: { clientX: number; clientY: number }): void {
  const area = $('#cloudBrowser').getBoundingClientRect();
  const from = anchor.getBoundingClientRect();
  const { offsetWidth: width, offsetHeight: height } = menu;
  const left = (point ? point.clientX : from.right - width) - area.left;
  const top = (point ? point.clientY : from.bottom + 4) - area.top;
  menu.style.left = `${Math.max(0, Math.min(left, area.width - width - 2))}px`;
  menu.style.top = `${Math.max(0, Math.min(top, area.height - height - 2))}px`;
}

function moveFocus(menu: HTMLElement, event: KeyboardEvent): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const stops = [...menu.querySelectorAll<HTMLElement>('button, input')];
  const next = stops.indexOf(document.activeElement as HTMLElement) + step;
  stops.at(next % stops.length)?.focus();
}
