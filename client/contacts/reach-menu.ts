// "Message or call" beside a number or handle, and the ways that it offers.
import { openWay } from '#page/own-windows/outside.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { phoneWays } from './rules/reach.ts';

const MARGIN = 8;
const GAP = 4;

let menu: { element: HTMLElement; end: AbortController } | undefined;

function closePhoneWays(): void {
  menu?.end.abort();
  menu?.element.remove();
  menu = undefined;
}

export function showPhoneWays(button: HTMLElement, number: string): void {
  closePhoneWays();
  const ways = phoneWays(number);
  if (!ways) return;
  const item = (words: string, link: string): HTMLElement => {
    const pick = (): void => {
      closePhoneWays();
      openWay(link);
    };
    return h('button', { type: 'button', role: 'menuitem', onclick: pick }, words);
  };
  const element = h(
    'div',
    { class: 'panel menu phone-ways-menu', role: 'menu', 'aria-label': 'Message or call' },
    item('WhatsApp', ways.whatsapp),
    item('SMS', ways.sms),
    item('Call', ways.call),
  );
  const end = new AbortController();
  menu = { element, end };
  document.body.append(element);
  placeBy(button, element);
  (element.firstElementChild as HTMLElement).focus({ preventScroll: true });
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!element.contains(target as Node) && !(target as Element).closest('.contact-ways')) closePhoneWays();
    },
    { capture: true, signal: end.signal },
  );
  document.addEventListener('scroll', closePhoneWays, { capture: true, signal: end.signal });
  end.signal.addEventListener('abort', letBackUndo(closePhoneWays));
  document.addEventListener('keydown', (event) => moveIn(event, element, button), { capture: true, signal: end.signal });
}

function placeBy(button: HTMLElement, { style, offsetWidth, offsetHeight }: HTMLElement): void {
  const { right, top, bottom } = button.getBoundingClientRect();
  const below = bottom + GAP;
  const above = Math.max(MARGIN, top - GAP - offsetHeight);
  style.top = `${below + offsetHeight + MARGIN > innerHeight ? above : below}px`;
  style.left = `${Math.max(MARGIN, Math.min(right, innerWidth - MARGIN) - offsetWidth)}px`;
}

function moveIn(event: KeyboardEvent, element: HTMLElement, button: HTMLElement): void {
  const items = [...element.children] as HTMLElement[];
  const at = items.indexOf(document.activeElement as HTMLElement);
  if (event.key === 'Escape') {
    closePhoneWays();
    button.focus();
  } else if (event.key === 'ArrowDown') items[(at + 1) % items.length]!.focus();
  else if (event.key === 'ArrowUp') items.at(at < 1 ? -1 : at - 1)!.focus();
  else return;
  // The window around must not close as well.
  event.preventDefault();
  event.stopPropagation();
}

/** A button that stands there only while what was typed has a link. */
export function waysButton(
  link: () => string,
  open: (link: string, button: HTMLButtonElement) => unknown,
): { button: HTMLButtonElement; refresh(): void } {
  const button = h('button', { class: 'icon-button contact-ways', type: 'button', title: 'Message or call' });
  button.append(icon('i-message-circle'));
  button.addEventListener('click', () => open(link(), button));
  const refresh = (): void => {
    button.hidden = !link();
  };
  refresh();
  return { button, refresh };
}
