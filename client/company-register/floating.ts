// What is read rather than filled in, such as an officer's profile, opens in a window over the page. There is one at a time.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { bindDialogDrag } from '#windows/floating/floating-window.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { printAlone } from '#windows/print-alone.ts';

/** Windows are stacked from here on, in the order in which they were used. */
let floatTop = 30;
const WIDEST = 780;
const EDGE = 12;
const TOP = 24;
/** So much of a window stays in sight. */
const IN_SIGHT = { width: 80, height: 48 };

export interface FloatingWindow {
  element: FloatElement;
  show(): void;
}

interface FloatElement extends HTMLElement {
  shut(): void;
}

const openWindows = (): FloatElement[] => [...document.querySelectorAll<FloatElement>('.xr-float:not([hidden])')];

/** Closes every open window but one. */
export function shutWindows(except?: HTMLElement): void {
  for (const win of openWindows()) if (win !== except) win.shut();
}

const topWindow = (): FloatElement | undefined =>
  openWindows().sort((one, other) => Number(other.style.zIndex) - Number(one.style.zIndex))[0];
printAlone({ part: () => (document.body.classList.contains('xr-printing') ? undefined : topWindow()) });

/** Closes the window that lies on top. */
export function shutTopWindow(): boolean {
  const top = topWindow();
  top?.shut();
  return !!top;
}

/** A kept window is only hidden when it closes, with all that was typed in it; any other leaves the page. `tool` stands in its head. */
export function floatWindow(
  title: string,
  body: HTMLElement | HTMLElement[],
  keep = false,
  widest = WIDEST,
  tool?: HTMLElement,
): FloatingWindow {
  floatTop += 1;
  const id = `xr-float-${floatTop}`;
  const closeButton = h(
    'button',
    { class: 'icon-button', type: 'button', 'aria-label': 'Close', title: 'Close', 'data-reads': '', onclick: () => element.shut() },
    icon('i-x'),
  );
  const head = h('header', {}, h('h2', { id }, title), tool, closeButton);
  // What is only read is scrolled with the keyboard as well.
  const reach = tool ? { tabindex: 0, role: 'region', 'aria-label': title } : { tabindex: -1 };
  const content = h('div', { class: 'xr-float-body', ...reach }, body);
  const section = h('section', { class: 'xr-float window', role: 'dialog', 'aria-labelledby': id, hidden: true }, head, content);
  let opener: Element | null = null;
  const windowStep = stepWhileOpen(() => element.shut());
  const element = Object.assign(section, {
    shut(): void {
      if (section.hidden) return;
      // A button that slept while it saved has left the keyboard nowhere.
      const { activeElement } = document;
      const hadFocus = !activeElement || activeElement === document.body || section.contains(activeElement);
      section.hidden = true;
      windowStep(false);
      // What opened it may be drawn anew right now, and passes the keyboard on.
      if (hadFocus && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
      // The one is for the drafts, the other for what keeps a moved window on the screen.
      for (const type of ['closed', 'close']) section.dispatchEvent(new Event(type));
      if (!keep) section.remove();
    },
  });
  const raise = (): void => {
    floatTop += 1;
    element.style.zIndex = String(floatTop);
  };
  element.addEventListener('pointerdown', raise);
  bindDialogDrag(element, { handle: head, inSight: IN_SIGHT });

  return {
    element,
    show(): void {
      shutWindows(element);
      if (element.hidden) {
        opener = document.activeElement;
        windowStep(true);
        // In the middle of the screen, also once a phone is turned.
        const width = `min(${widest}px, 100vw - ${2 * EDGE}px)`;
        const left = `max(${EDGE}px, 50vw - ${widest / 2}px)`;
        Object.assign(element.style, { width, left, top: `${TOP}px` });
      }
      if (!element.isConnected) document.body.append(element);
      element.hidden = false;
      raise();
      // Not at the button: whoever reads on by the space bar would close it.
      (writesOn() ?? content).focus({ preventScroll: true });
    },
  };
}
