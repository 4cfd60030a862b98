// The chat column goes where the hand carries it and takes the size that two fingers give it. The column itself feels the hand
// and says where on the desk it is.

import { onceAFrame } from '#ui/once-a-frame.ts';
import type { Box, Size } from '#windows/rules/geometry.ts';
import { hearColumn } from './column-messages.ts';
import { $ } from './dom.ts';
import { carried, keptWhole, type Point, sized } from './rules/column-box.ts';

/** On a narrow screen the column has its fixed place above the buttons. */
export const roomy = matchMedia('(min-width: 960px)');
/** Where somebody left it. In a desk that is too small for that it stands elsewhere, until there is room again. */
let placed: Box | undefined;

const desk = (): Size => ({ width: innerWidth, height: innerHeight });

export function installColumnPlace(): void {
  follow('grab', point, (box, from, to) => carried(box, from, to, desk()));
  follow('pinch', twoPoints, (box, from, to) => sized(box, from, to, desk()));
  addEventListener('resize', () => placed && show(keptWhole(placed, desk())));
}

/** Runs one gesture: each of its moves is reckoned from where it began. */
function follow<Hand>(gesture: string, read: (value: unknown) => Hand | undefined, boxFor: (box: Box, from: Hand, to: Hand) => Box): void {
  let under: { box: Box; from: Hand; to: Hand } | undefined;
  const go = (): unknown => under && under.to !== under.from && place(boxFor(under.box, under.from, under.to));
  const goSoon = onceAFrame(go);
  hearColumn(gesture, ({ key, value }) => {
    const hand = read(value);
    if (key === 'start' && hand && roomy.matches) under = { box: boxOf($('#column')), from: hand, to: hand };
    else if (key === 'move' && hand && under) {
      under.to = hand;
      goSoon();
    } else if (key === 'end') {
      go();
      under = undefined;
    }
  });
}

function boxOf(element: HTMLElement): Box {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { left, top, width, height };
}

function place(box: Box): void {
  placed = box;
  show(box);
}

function show(box: Box): void {
  const { style, classList } = $('#column');
  classList.add('is-placed');
  for (const side of ['left', 'top', 'width', 'height'] as const) style.setProperty(`--column-${side}`, `${box[side]}px`);
}

function point(value: unknown): Point | undefined {
  const { x, y } = (value ?? {}) as Partial<Point>;
  return Number.isFinite(x) && Number.isFinite(y) ? { x: x!, y: y! } : undefined;
}

function twoPoints(value: unknown): [Point, Point] | undefined {
  const [first, second] = Array.isArray(value) ? value.map(point) : [];
  return first && second && [first, second];
}
