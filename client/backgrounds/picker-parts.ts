// What the dialog is built of.
import { h } from '#ui/h.ts';
import type { BackgroundCard } from './rules/cards.ts';
import { aimScene, atmosphere, centerScene, restsMotion } from './scenes.ts';

/** The page's own symbols do not reach into the dialog, so it takes copies. */
function ownIcon(name: 'i-image' | 'i-smartphone' | 'i-cloud'): SVGSVGElement {
  const symbol = document.getElementById(name);
  const picture = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  picture.setAttribute('class', 'icon');
  picture.setAttribute('viewBox', symbol?.getAttribute('viewBox') ?? '0 0 24 24');
  for (const child of symbol?.children ?? []) picture.append(child.cloneNode(true));
  return picture;
}

interface Control {
  kind: string;
  text: string;
  label?: string;
  icon?: Parameters<typeof ownIcon>[0];
  press(event: MouseEvent): unknown;
}
export function control({ kind, text, label = text, icon, press }: Control): HTMLButtonElement {
  return h(
    'button',
    { type: 'button', class: `glass-control ${kind}`, 'aria-label': label, onclick: (event) => void press(event) },
    icon && ownIcon(icon),
    h('span', { class: 'ink', 'aria-hidden': 'true' }, text),
  );
}

export function cardTile(card: BackgroundCard, presses: { choose(): unknown; hide(): unknown }): HTMLLIElement {
  const { key, label, thumbnail, effect } = card;
  const hide = control({ kind: 'is-hide', text: '', label: `Hide ${label}`, press: presses.hide });
  hide.style.setProperty('--card-art', `url(${JSON.stringify(thumbnail)})`);
  return h(
    'li',
    {},
    h(
      'button',
      { type: 'button', class: 'card', 'aria-label': label, 'data-key': key, 'data-scene': effect, onclick: () => void presses.choose() },
      h('img', { src: thumbnail, alt: '', loading: 'lazy', decoding: 'async' }),
      effect && atmosphere(effect),
    ),
    hide,
  );
}

const LIGHT = ['--light-x', '--light-y', '--bend-x', '--bend-y'];

/** The light on the glass under the pointer, and the lean of a scene. */
export function followPointer({ target, type, pointerType, clientX, clientY }: PointerEvent): void {
  if (type === 'pointermove' && pointerType === 'touch') return;
  const button = (target as Element).closest<HTMLElement>('button:enabled');
  if (!button) return;
  const box = button.getBoundingClientRect();
  if (button.matches('.card[data-scene]') && !restsMotion()) aimScene(button, { clientX, clientY }, box);
  const [x, y] = [clientX - box.left, clientY - box.top];
  button.style.setProperty('--light-x', `${x}px`);
  button.style.setProperty('--light-y', `${y}px`);
  if (!button.classList.contains('is-hide') || !box.width || !box.height) return;
  button.style.setProperty('--bend-x', `${(0.5 - x / box.width) * 5}px`);
  button.style.setProperty('--bend-y', `${(0.5 - y / box.height) * 5}px`);
}

export function resetLight({ target, relatedTarget }: PointerEvent): void {
  const button = (target as Element).closest<HTMLElement>('button');
  if (!button || button.contains(relatedTarget as Node | null)) return;
  if (button.matches('.card[data-scene]')) centerScene(button);
  for (const name of LIGHT) button.style.removeProperty(name);
}
