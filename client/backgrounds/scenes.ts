// What moves over a winter card: falling snow, or the northern lights. Purely for the eye: it rests where nobody sees it, and for
// whoever asked for less motion there is none.
import { h } from '#ui/h.ts';
import type { Scene } from './rules/cards.ts';

const flake = (x: number, y: number, core: number, end: number, light: number): string =>
  `radial-gradient(circle at ${x}px ${y}px, rgb(255 255 255 / ${light}) ${core}px, transparent ${end}px)`;
const BACK = [
  flake(22, 30, 0.9, 1.55, 0.72),
  flake(96, 71, 0.55, 1.2, 0.6),
  flake(58, 122, 1, 1.65, 0.76),
  flake(134, 158, 0.7, 1.35, 0.66),
];
const FRONT = [flake(31, 38, 1, 2.2, 1), flake(104, 96, 0.85, 2, 1)];

/**
 * Also for the tiles of the dialog, which the page's sheets do not reach. Flakes fall in steps of less than half a pixel, twenty a second:
 * the eye sees no difference, and a computer without a graphics card has half the work. The northern lights swing in such steps, too, slower
 * at both ends by their keyframes, and their blur lies within what moves, so that it is drawn once.
 */
export const SCENE_STYLE = `
  .chatixo-atmosphere { position: absolute; z-index: -1; inset: 0; border-radius: inherit; overflow: hidden; pointer-events: none; }
  .chatixo-atmosphere::before, .chatixo-atmosphere::after { content: ""; position: absolute; inset: -195px -26px 0; animation: chatixo-snow-back 19s steps(190) infinite; animation-play-state: var(--scene-play, paused); }
  .chatixo-atmosphere[data-scene="snow"]::before { background: ${BACK.join(', ')}; background-size: 155px 176px; translate: calc(var(--scene-x, 0) * 3px) calc(var(--scene-y, 0) * 3px); }
  .chatixo-atmosphere[data-scene="snow"]::after { background: ${FRONT.join(', ')}; background-size: 139px 127px; opacity: 0.72; translate: calc(var(--scene-x, 0) * 6px) calc(var(--scene-y, 0) * 6px); animation-name: chatixo-snow-front; animation-duration: 9.5s; animation-timing-function: steps(95); animation-delay: -5.2s; }
  .chatixo-atmosphere[data-scene="aurora"] > i { position: absolute; inset: 1% -4% 42%; translate: calc(var(--scene-x, 0) * 4px) 0; animation: chatixo-aurora 11s steps(55) infinite alternate; animation-play-state: var(--scene-play, paused); }
  .chatixo-atmosphere[data-scene="aurora"] > i::before { content: ""; position: absolute; inset: 0; background: radial-gradient(ellipse at 42% 34%, transparent 22%, rgb(150 245 205 / 0.62) 38%, rgb(140 180 210 / 0.4) 52%, transparent 68%); filter: blur(5px); }
  .chatixo-atmosphere[data-scene="aurora"]::before, .chatixo-atmosphere[data-scene="aurora"]::after { display: none; }
  @keyframes chatixo-snow-back { 50% { transform: translate3d(7px, 88px, 0); } to { transform: translate3d(0, 176px, 0); } }
  @keyframes chatixo-snow-front { 50% { transform: translate3d(-5px, 63.5px, 0); } to { transform: translate3d(0, 127px, 0); } }
  @keyframes chatixo-aurora { from { opacity: 0.15; transform: rotate(-4deg); } 25% { opacity: 0.2; transform: translate(0.15%, 0.2%) rotate(-3.35deg); } 50% { opacity: 0.34; transform: translate(0.6%, 0.75%) rotate(-1.5deg); } 75% { opacity: 0.48; transform: translate(1.05%, 1.3%) rotate(0.35deg); } to { opacity: 0.53; transform: translate(1.2%, 1.5%) rotate(1deg); } }
  @media (prefers-reduced-motion: reduce), (forced-colors: active) { .chatixo-atmosphere { display: none; } }
`;

const SURFACE_STYLE = `${SCENE_STYLE}
  .chatixo-winter-surface { isolation: isolate; --scene-play: running; }
  .chatixo-winter-anchor { position: relative; }
  .chatixo-scenes-paused .chatixo-atmosphere { --scene-play: paused; }
  .is-forwarding > .chatixo-atmosphere { display: none; }
  .guest-home > .chatixo-atmosphere { position: fixed; }
`;

export const restsMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Where the page lets only marked styles in, these carry the mark. */
export const pageNonce = (): string | undefined =>
  [...document.querySelectorAll<HTMLElement>('script, style')].find(({ nonce }) => nonce)?.nonce || undefined;

export const atmosphere = (effect: Scene): HTMLElement =>
  h('div', { class: 'chatixo-atmosphere', 'data-scene': effect, 'aria-hidden': 'true' }, h('i'));

type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/** Lets the scene lean towards the pointer. */
export function aimScene(target: HTMLElement, { clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>, box: Box): void {
  const { left, top, width, height } = box;
  if (!width || !height) return;
  const aim = (way: number): string => Math.min(1, Math.max(-1, way * 2 - 1)).toFixed(3);
  target.style.setProperty('--scene-x', aim((clientX - left) / width));
  target.style.setProperty('--scene-y', aim((clientY - top) / height));
}

export function centerScene(target: HTMLElement): void {
  target.style.removeProperty('--scene-x');
  target.style.removeProperty('--scene-y');
}

const SURFACES = [
  '.embed-messages #chatContacts, .embed-messages .team-chat',
  'body.guest-home',
  '.guest-invitation main, .guest-invitation #room .call-chat',
].join(', ');

/** What is set on the surface itself, the browser hands on to each message in it. */
const layerOf = (surface: HTMLElement): HTMLElement => surface.querySelector(':scope > .chatixo-atmosphere')!;

const followAim = ({ currentTarget, type, pointerType, clientX, clientY }: PointerEvent): void => {
  if (document.hidden || restsMotion() || (type === 'pointermove' && pointerType === 'touch')) return;
  const surface = currentTarget as HTMLElement;
  aimScene(layerOf(surface), { clientX, clientY }, surface.getBoundingClientRect());
};
const loseAim = ({ currentTarget }: PointerEvent): void => centerScene(layerOf(currentTarget as HTMLElement));
const LISTENERS = { pointermove: followAim, pointerdown: followAim, pointerleave: loseAim, pointercancel: loseAim };

/** Brings the scene onto whatever shows the background. Called again with another, or with none, it changes or ends it. */
export function wallpaperMotion(): (effect?: Scene) => void {
  const layers = new Map<HTMLElement, HTMLElement>();

  function clear(surface: HTMLElement, layer: HTMLElement): void {
    layer.remove();
    layers.delete(surface);
    surface.classList.remove('chatixo-winter-surface', 'chatixo-winter-anchor');
    for (const [type, listener] of Object.entries(LISTENERS)) surface.removeEventListener(type, listener as EventListener);
  }

  function cover(surface: HTMLElement, effect: Scene): void {
    const layer = atmosphere(effect);
    surface.classList.toggle('chatixo-winter-anchor', getComputedStyle(surface).position === 'static');
    surface.classList.add('chatixo-winter-surface');
    surface.prepend(layer);
    layers.set(surface, layer);
    for (const [type, listener] of Object.entries(LISTENERS)) surface.addEventListener(type, listener as EventListener, { passive: true });
  }

  return (effect) => {
    const surfaces = new Set(effect ? document.querySelectorAll<HTMLElement>(SURFACES) : []);
    for (const [surface, layer] of layers) if (!surfaces.has(surface)) clear(surface, layer);
    if (!effect || surfaces.size === 0) return;
    if (!document.getElementById('chatixo-winter-style'))
      document.head.append(h('style', { id: 'chatixo-winter-style', nonce: pageNonce() }, SURFACE_STYLE));
    for (const surface of surfaces) {
      const layer = layers.get(surface);
      if (layer) layer.dataset.scene = effect;
      else cover(surface, effect);
    }
  };
}
