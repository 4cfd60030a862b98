// The strip of tiles: arrows and the mouse move it, and a drag opens nothing.
import { bank } from './page.ts';

const SLACK = 2;
/** A hand that presses is never quite still. */
const STILL = 6;
const STEP = 0.85;

export function startTiles(open: (tile: string) => void): void {
  const strip = bank.root.querySelector<HTMLElement>('.bk-tiles')!;
  const arrows = [...bank.root.querySelectorAll<HTMLButtonElement>('[data-scroll]')];

  const markArrows = (): void => {
    const end = strip.scrollWidth - strip.clientWidth - SLACK;
    for (const arrow of arrows) arrow.disabled = arrow.dataset.scroll === '-1' ? strip.scrollLeft <= SLACK : strip.scrollLeft >= end;
  };
  for (const arrow of arrows) {
    arrow.addEventListener('click', () =>
      strip.scrollBy({ left: Number(arrow.dataset.scroll) * STEP * strip.clientWidth, behavior: 'smooth' }),
    );
  }
  strip.addEventListener('scroll', markArrows, { passive: true });
  addEventListener('resize', markArrows);
  markArrows();

  strip.addEventListener('click', ({ target }) => {
    const tile = (target as Element).closest<HTMLElement>('[data-tile]')?.dataset.tile;
    if (tile) open(tile);
  });
  strip.addEventListener('pointerdown', (press) => {
    if (press.pointerType === 'mouse' && press.button === 0 && strip.scrollWidth > strip.clientWidth + SLACK) drag(strip, press);
  });
}

function drag(strip: HTMLElement, press: PointerEvent): void {
  const start = strip.scrollLeft;
  let hasMoved = false;
  const listening = new AbortController();
  const options = { signal: listening.signal };
  const move = ({ clientX }: PointerEvent): void => {
    const way = clientX - press.clientX;
    hasMoved ||= Math.abs(way) > STILL;
    if (!hasMoved) return;
    strip.classList.add('is-dragging');
    strip.scrollLeft = start - way;
  };
  const end = (): void => {
    listening.abort();
    strip.classList.remove('is-dragging');
    if (hasMoved) swallowClick(strip);
  };
  addEventListener('pointermove', move, options);
  addEventListener('pointerup', end, options);
  addEventListener('pointercancel', end, options);
}

/** The click that ends a drag comes within the same turn, or not at all. */
function swallowClick(strip: HTMLElement): void {
  const swallow = (click: Event): void => {
    click.preventDefault();
    click.stopPropagation();
  };
  strip.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => strip.removeEventListener('click', swallow, { capture: true }));
}
