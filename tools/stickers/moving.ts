// The moving pictures, by name. Each is a drawing of one moment, `t` from 0 to 1, after which it begins again.
import {
  arm,
  at,
  BLUE,
  balloons,
  bouquet,
  confetti,
  cup,
  dog,
  flower,
  flutes,
  GOLD,
  heart,
  ixo,
  mitten,
  PAPER,
  partyHat,
  RED,
  ROSE,
  rocket,
  spark,
  sun,
  tears,
  thumb,
  tick,
  whole,
} from './parts.ts';
import { SLEEP } from './stills.ts';

type Moment = (t: number) => string;

const swing = (t: number, beats = 1, shift = 0): number => Math.sin((t * beats + shift) * 2 * Math.PI);
/** From 0 to 1 and back, once for each beat. */
const hop = (t: number, beats = 1): number => Math.abs(Math.sin(t * beats * Math.PI));
const part = (t: number, from: number, to: number): number => Math.min(1, Math.max(0, (t - from) / (to - from)));

const ROSY = '#f9dfdd';
const SKY = '#dcebf7';
const SAND = '#fbeccd';
const MINT = '#dceee3';
const LILAC = '#e9e2f4';
const NIGHT = '#c9d3ec';

/** Hearts that rise and fade. */
const rising = (t: number): string =>
  [
    [70, 0, ROSE],
    [440, 0.35, RED],
    [386, 0.75, ROSE],
    [126, 0.55, RED],
  ]
    .map(([x, shift, colour]) => {
      const way = (t + (shift as number)) % 1;
      return `<g opacity="${Math.min(1, 4 * (1 - way)).toFixed(2)}">${heart((x as number) + 14 * swing(way), 470 - way * 440, 0.7 + way * 0.5, colour as string, 12 * swing(way))}</g>`;
    })
    .join('');

const lines = (t: number): string =>
  Array.from({ length: 12 }, (_, index) => {
    const way = 190 + 44 * ((t * 2 + (index % 2) / 2) % 1);
    return `<path d="M256 ${256 - way}v-34" transform="rotate(${index * 30} 256 256)" stroke="${GOLD}" stroke-width="13" stroke-linecap="round"/>`;
  }).join('');

const stars = (t: number): string =>
  [0, 1, 2, 3, 4, 5]
    .map((index) => spark([52, 456, 110, 420, 40, 470][index]!, [(t * 540 + index * 90) % 540][0]! - 14, 0.4 + (index % 3) * 0.15, PAPER))
    .join('');

const MOMENTS: Readonly<Record<string, readonly [ground: string, moment: Moment]>> = {
  'hi-ixo': [
    ROSY,
    (t) =>
      `${arm('M250 400Q372 436 410 366')}${at(mitten(440, 322, 20), { turn: 20 * swing(t, 2), cx: 410, cy: 380 })}${at(ixo(t > 0.8 && t < 0.9 ? 'shut' : 'open', 'laugh', { swing: 6 * swing(t) }), { x: -46, y: 4 - 6 * hop(t, 2), scale: 0.78, turn: 3 * swing(t) })}`,
  ],
  'hi-dog': [
    SKY,
    (t) => at(dog('open', { ears: 14 * swing(t, 2), open: 0.9 + 0.1 * swing(t, 2) }), { y: 10, scale: 0.82, turn: 9 * swing(t) }),
  ],
  'hi-hand': [
    SAND,
    (t) =>
      `${at(`<path d="M256 500V392" stroke="#3a3338" stroke-width="120" stroke-linecap="round"/><path d="M190 396H322" stroke="${PAPER}" stroke-width="44" stroke-linecap="round"/>${mitten(256, 236, 0, 2.6)}`, { turn: 17 * swing(t, 2), cy: 470, y: 20, scale: 0.94 })}<g fill="none" stroke="${BLUE}" stroke-width="14" stroke-linecap="round" opacity="${hop(t, 4).toFixed(2)}"><path d="M76 190q-24 40-16 92M436 190q24 40 16 92"/></g>`,
  ],
  'haha-ixo': [
    SAND,
    (t) =>
      at(`${at(ixo('glad', 'laugh', { swing: 8 * swing(t, 3) }), { x: 24, scale: 0.88, turn: -8 })}${tears(22 * ((t * 3) % 1))}`, {
        scale: 0.84,
        y: 12 - 20 * hop(t, 3),
        turn: 4 * swing(t, 3),
      }),
  ],
  'haha-dog': [
    ROSY,
    (t) =>
      at(dog('glad', { ears: 16 * hop(t, 3), open: 0.8 + 0.25 * hop(t, 3) }), {
        scale: 0.82,
        y: 14 - 18 * hop(t, 3),
        turn: 3 * swing(t, 3),
      }),
  ],
  'haha-two': [
    MINT,
    (t) =>
      `${at(dog('glad', { open: 0.85 + 0.2 * hop(t, 3) }), { scale: 0.6, x: 112, y: 62 - 20 * hop(t, 3), turn: 8 })}${at(ixo('glad', 'laugh', { swing: 8 * swing(t, 3) }), { scale: 0.66, x: -76, y: 10 - 20 * hop(t + 0.16, 3), turn: -10 })}`,
  ],
  'love-ixo': [
    ROSY,
    (t) =>
      `${rising(t)}${at(ixo('hearts', 'laugh', { swing: 5 * swing(t) }), { x: 14, y: 10, scale: 0.74 + 0.02 * swing(t, 2), turn: 5 * swing(t) })}`,
  ],
  'love-heart': [
    LILAC,
    (t) => {
      const beat = 1 + 0.12 * Math.max(0, swing(t, 2)) ** 2;
      return `${rising(t)}${heart(256, 256, 4.4 * beat, RED)}<path d="M158 196q8-44 50-50" fill="none" stroke="#e58a9b" stroke-width="20" stroke-linecap="round"/>`;
    },
  ],
  'love-dog': [SAND, (t) => `${rising(t)}${at(dog('hearts', { ears: 8 * swing(t, 2) }), { scale: 0.72, y: 14, turn: 6 * swing(t) })}`],
  'thanks-ixo': [
    MINT,
    (t) =>
      `${at(ixo('glad', 'smile', { swing: 10 * swing(t) }), { x: -22, y: 10 + 12 * hop(t), scale: 0.76, turn: 9 * hop(t) })}${at(`<path d="M414 470Q436 380 420 300" fill="none" stroke="#1f7a4d" stroke-width="15" stroke-linecap="round"/>${flower(418, 264, 1.2)}${mitten(420, 424, 8, 0.86)}`, { turn: 8 * swing(t), cx: 420, cy: 430, x: -8 })}`,
  ],
  'thanks-flowers': [
    SKY,
    (t) =>
      `${at(bouquet(), { scale: 0.86, turn: 6 * swing(t), cy: 420 })}${spark(80, 130, 1.1 * hop(t, 1), GOLD)}${spark(436, 100, 1.2 * hop(t + 0.4, 1), GOLD)}${spark(420, 370, 0.9 * hop(t + 0.7, 1), GOLD)}`,
  ],
  'thanks-dog': [
    ROSY,
    (t) =>
      at(
        `${dog('glad', { tongue: false, ears: 8 * swing(t, 2) })}<path d="M180 386Q280 416 396 378" fill="none" stroke="#1f7a4d" stroke-width="15" stroke-linecap="round"/>${flower(424, 366, 1.2)}`,
        { scale: 0.8, turn: 7 * swing(t) },
      ),
  ],
  'wow-ixo': [SKY, (t) => `${lines(t)}${at(ixo('wide', 'big-o', { swing: 12 * swing(t, 2) }), { x: 14, scale: 0.62 + 0.05 * hop(t, 2) })}`],
  'wow-rocket': [
    NIGHT,
    (t) => `${stars(t)}${at(rocket(0.8 + 0.5 * hop(t, 5)), { scale: 0.78, turn: -38, x: 3 * swing(t, 5), y: 8 * swing(t) - 10 })}`,
  ],
  'wow-dog': [
    LILAC,
    (t) => `${lines(t)}${at(dog('wide', { tongue: false, ears: 20 + 14 * swing(t, 2) }), { scale: 0.62 + 0.05 * hop(t, 2) })}`,
  ],
  'yes-ixo': [
    MINT,
    (t) =>
      `${at(ixo(t < 0.5 ? 'open' : 'wink', 'laugh'), { x: -36, y: 2 + 16 * hop(t, 2), scale: 0.76, turn: -4 })}${at(thumb(414, 380, 8, 1.15), { y: -22 * hop(t, 2), turn: 6 * swing(t, 2), cx: 414, cy: 420 })}`,
  ],
  'yes-tick': [SAND, (t) => tick(part(t, 0.12, 0.42), 0.74 + 0.1 * Math.sin(part(t, 0, 0.5) * Math.PI) - 0.74 * part(t, 0.93, 1.3))],
  'yes-dog': [SKY, (t) => at(dog('glasses', { ears: 12 * hop(t, 2) }), { scale: 0.8, y: 2 + 30 * hop(t, 2) })],
  'party-ixo': [
    LILAC,
    (t) =>
      `${at(`${at(ixo('glad', 'laugh', { feather: false }), { x: -10, y: 52, scale: 0.78 })}${partyHat(222, 106)}`, { scale: 0.84, y: 16 - 20 * hop(t, 2), turn: 8 * swing(t) })}${confetti(t)}`,
  ],
  'party-balloons': [SKY, (t) => `${at(balloons(2 * swing(t)), { scale: 0.9, y: 8 * swing(t, 1, 0.2) })}${confetti(t)}`],
  'party-cheers': [
    ROSY,
    (t) => {
      const clink = part(hop(t), 0.86, 1);
      return `${at(flutes(20 * (1 - hop(t))), { scale: 0.96, y: 24 })}${spark(256, 92, 1.6 * clink)}${spark(330, 60, 0.9 * clink, ROSE)}${spark(182, 60, 0.9 * clink, ROSE)}`;
    },
  ],
  'morning-sun': [
    SKY,
    (t) =>
      `${at(sun(t * 60, t > 0.1 && t < 0.2 ? 'shut' : 'glad'), { scale: 0.88, y: 26 + 12 * swing(t) })}<path d="M0 420Q140 340 280 410T512 390V512H0z" fill="#7fb694"/><path d="M0 460Q160 400 320 452T512 440V512H0z" fill="#4f9a72"/>`,
  ],
  'morning-coffee': [SAND, (t) => at(cup(t), { scale: 0.8, x: 16, y: 16 })],
  'morning-ixo': [
    NIGHT,
    (t) => {
      const isAwake = t > 0.55;
      return `${isAwake ? at(sun(t * 90), { scale: 0.42, x: 160, y: -160 }) : `<g opacity="${(1 - part(t, 0.4, 0.55)).toFixed(2)}" transform="translate(20 ${(20 - 30 * t).toFixed(1)})">${SLEEP}</g>`}${at(ixo(isAwake ? 'open' : 'shut', isAwake ? 'laugh' : 'o', { swing: isAwake ? 6 * swing(t, 4) : 18 }), { x: -10, y: 30 - (isAwake ? 16 * hop(t, 4) : 4 * swing(t, 2)), scale: 0.76, turn: isAwake ? 0 : 9 })}`;
    },
  ],
};

export function moment(name: string, t: number): string {
  const [ground, draw] = MOMENTS[name]!;
  return whole(draw(t), ground);
}
