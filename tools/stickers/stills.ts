// The stickers that stand still, by name.
import {
  arm,
  at,
  BLUE,
  bouquet,
  cake,
  confetti,
  cup,
  dog,
  flower,
  flutes,
  GOLD,
  gift,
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
  trophy,
  WINE,
} from './parts.ts';

const small = (drawing: string, x = 0, y = 0, turn = 0, scale = 0.84): string => at(drawing, { x, y, scale, turn });
export const SLEEP = `<g fill="none" stroke="${BLUE}" stroke-width="15" stroke-linecap="round" stroke-linejoin="round"><path d="M60 40h52l-52 56h52"/><path d="M144 22h32l-32 36h32" stroke-width="11"/></g>`;
const MOON = `<path d="M408 26a86 86 0 1 0 76 126 70 70 0 0 1-76-126z" fill="${GOLD}"/>`;
const HELLO = `<path d="M478 236q20 18 24 44M384 268q4-18 16-28" fill="none" stroke="${WINE}" stroke-width="11" stroke-linecap="round"/>`;

export const STILLS: Readonly<Record<string, string>> = {
  hello: `${arm('M250 392Q372 436 410 366')}<path d="M392 350L436 392" stroke="${PAPER}" stroke-width="24" stroke-linecap="round"/>${mitten(440, 322, 24)}${small(ixo('open', 'laugh'), -50, -8, 0, 0.8)}${HELLO}`,
  love: `${small(ixo('hearts', 'laugh'), -6, 20)}${heart(78, 92, 1.35, ROSE, -16)}${heart(452, 330, 1.15, RED, 14)}`,
  haha: `${small(ixo('glad', 'laugh'), 24, 0, -8, 0.88)}${tears()}`,
  thanks: `${small(ixo('glad', 'smile'), -30, 10, 4)}<path d="M414 470Q436 380 420 300" fill="none" stroke="#1f7a4d" stroke-width="15" stroke-linecap="round"/>${flower(418, 264, 1.2)}${mitten(420, 424, 8, 0.86)}`,
  yes: `${small(ixo('wink', 'laugh'), -40, -4, -4)}${thumb(420, 388, 8, 1.15)}`,
  wow: `${small(ixo('wide', 'big-o'), 0, 24)}<path d="M74 146L50 116M124 98L110 58M52 206L24 198" stroke="${GOLD}" stroke-width="17" stroke-linecap="round"/>`,
  party: `${at(ixo('glad', 'laugh', { feather: false }), { x: -10, y: 52, scale: 0.78 })}${partyHat(222, 106)}${confetti()}`,
  think: `${small(ixo('up', 'flat', { feather: false }), -34, 40)}<g fill="${PAPER}" stroke="${BLUE}" stroke-width="11"><circle cx="336" cy="150" r="12"/><circle cx="424" cy="90" r="70"/></g><path d="M402 76q6-26 30-20t14 32q-16 12-20 26M424 136v3" fill="none" stroke="${BLUE}" stroke-width="16" stroke-linecap="round"/>`,
  sorry: `${small(ixo('open', 'sad', { swing: 26 }), -14, 22, -6)}<path d="M112 372c-24 30-30 44-22 58s32 10 36-8c3-14-4-30-14-50z" fill="#6fb3e6"/>`,
  night: `${MOON}${at(ixo('shut', 'o', { feather: false }), { x: -26, y: 30, scale: 0.84, turn: 9 })}${SLEEP}`,
  dog: dog('glasses'),
  'dog-happy': small(dog('open', { ears: 10 }), 0, 0, -5, 0.96),
  'dog-love': `${small(dog('hearts'), 0, 26, 4, 0.88)}${heart(84, 76, 1.2, ROSE, -14)}${heart(448, 96, 0.95, RED, 14)}`,
  'dog-party': `${small(dog('glad'), 0, 54, 0, 0.82)}${partyHat(250, 74, 0.84, 4)}${confetti()}`,
  'dog-wow': `${small(dog('wide', { tongue: false, ears: 24 }), 0, 24, 0, 0.9)}<path d="M70 74L40 40M128 42L116 8M442 74L472 40M384 42L396 8" stroke="${GOLD}" stroke-width="16" stroke-linecap="round"/>`,
  'dog-flower': `${small(dog('glad', { tongue: false }), 0, -10, 0, 0.92)}<path d="M180 386Q280 416 396 378" fill="none" stroke="#1f7a4d" stroke-width="15" stroke-linecap="round"/>${flower(424, 366, 1.2)}`,
  'dog-sad': `${small(dog('sad', { tongue: false, ears: -10 }), 0, 0, 6, 0.94)}<path d="M146 262c-20 26-26 38-18 50s28 8 32-8c2-12-4-26-14-42z" fill="#6fb3e6"/>`,
  'dog-sleepy': `${small(dog('shut', { tongue: false }), 20, 34, 8, 0.86)}${SLEEP}`,
  coffee: cup(),
  sun: sun(),
  flowers: bouquet(),
  cake: cake(),
  gift: gift(),
  cheers: `${flutes()}${spark(256, 66, 1.3)}${spark(330, 40, 0.7, ROSE)}${spark(182, 40, 0.7, ROSE)}`,
  trophy: trophy(),
  rocket: rocket(),
  me: ME(),
};

function ME(): string {
  return `<g transform="translate(16 20) scale(5)"><defs><linearGradient id="sface"><stop offset="0.450" stop-color="#eec3a2"/><stop offset="1" stop-color="#d9a27f"/></linearGradient></defs><circle cx="48" cy="13.500" r="7.500" fill="#7a4a2b"/><path fill="#7a4a2b" d="M29 42c-1-15 7-24 19-24s20 9 19 24c-2 4-4 6-6 7H35c-2-1-5-3-6-7Z"/><path fill="#d9a27f" d="M40.500 54h15l2.500 20h-20Z"/><path fill="#4f6f64" d="M12 96c1-17 12-24 27-28 4 6 14 6 18 0 15 4 26 11 27 28Z"/><path fill="url(#sface)" d="M48 23c10 0 15.500 7 15.500 17.500 0 12-7 21.500-15.500 21.500s-15.500-9.500-15.500-21.500C32.500 30 38 23 48 23Z"/><path fill="#7a4a2b" d="M31.500 41C31 27 38 20 48 20s17 7 16.500 21c-3-7-7-12-13-14-5 5-13 8-20 14Z"/><g fill="none" stroke="#3a2117" stroke-width="1.700" stroke-linecap="round"><path d="M39.500 42q2.500-3 5 0M51.500 42q2.500-3 5 0"/><path d="M43.500 51q4.500 4.500 9 0" stroke="${WINE}"/></g><g fill="#e58a9b" opacity=".6"><circle cx="38.500" cy="47" r="2.400"/><circle cx="57.500" cy="47" r="2.400"/></g></g>`;
}
