// What the stickers are drawn of: one head for IXO, one for the dog, and things, each on a field of 512 × 512. What moves takes its
// turn, its eyes and its mouth from outside, so that a still picture and each moment of a moving one come from the same drawing.

const INK = '#201e20';
export const WINE = '#7f172a';
export const RED = '#b3263f';
export const ROSE = '#d4667c';
export const GOLD = '#f2c14e';
export const PAPER = '#fffaf7';
export const BLUE = '#2a62a8';
const GREEN = '#1f7a4d';

const round = (value: number): number => Math.round(value * 100) / 100;

/** Places a drawing: `turn` in degrees around `cx cy` of the field. */
export function at(
  drawing: string,
  {
    x = 0,
    y = 0,
    scale = 1,
    turn = 0,
    cx = 256,
    cy = 256,
  }: { x?: number; y?: number; scale?: number; turn?: number; cx?: number; cy?: number },
): string {
  return `<g transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)} ${cx} ${cy}) translate(${round(cx * (1 - scale))} ${round(cy * (1 - scale))}) scale(${round(scale)})">${drawing}</g>`;
}

export const heart = (x: number, y: number, scale: number, colour: string, turn = 0): string =>
  `<path transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)}) scale(${round(scale)})" d="M0 34C-46 4-40-32-17-32-7-32 0-24 0-17 0-24 7-32 17-32 40-32 46 4 0 34Z" fill="${colour}"/>`;

export const spark = (x: number, y: number, scale: number, colour = GOLD): string =>
  `<path transform="translate(${round(x)} ${round(y)}) scale(${round(scale)})" d="M0-34C4-10 10-4 34 0 10 4 4 10 0 34-4 10-10 4-34 0-10-4-4-10 0-34Z" fill="${colour}"/>`;

type Eyes = 'open' | 'glad' | 'shut' | 'hearts' | 'wide' | 'wink' | 'up';
type Mouth = 'laugh' | 'smile' | 'o' | 'big-o' | 'sad' | 'flat';

const openEye = (x: number, y: number, size = 1, look = 0): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${26 * size}" ry="${34 * size}" fill="${INK}"/><circle cx="${x - 8 * size + look}" cy="${y - 13 * size}" r="${10 * size}" fill="#fff"/><circle cx="${x + 8 * size + look}" cy="${y + 14 * size}" r="${4.5 * size}" fill="#fff" opacity=".55"/>`;
const arcEye = (x: number, y: number, up: boolean): string =>
  `<path d="M${x - 30} ${up ? y + 10 : y - 10}Q${x} ${up ? y - 30 : y + 30} ${x + 30} ${up ? y + 10 : y - 10}" transform="rotate(7 ${x} ${y})" fill="none" stroke="${INK}" stroke-width="13" stroke-linecap="round"/>`;

const EYES: Record<Eyes, (x: number, y: number, isRight: boolean) => string> = {
  open: (x, y) => openEye(x, y),
  glad: (x, y) => arcEye(x, y, true),
  shut: (x, y) => arcEye(x, y, false),
  hearts: (x, y) => heart(x, y + 2, 1.12, RED),
  wide: (x, y) => openEye(x, y - 4, 1.26),
  wink: (x, y, isRight) => (isRight ? arcEye(x, y, true) : openEye(x, y)),
  up: (x, y) =>
    `<ellipse cx="${x}" cy="${y}" rx="34" ry="38" fill="#fff" stroke="${INK}" stroke-width="8"/><circle cx="${x + 9}" cy="${y - 14}" r="17" fill="${INK}"/><circle cx="${x + 4}" cy="${y - 20}" r="6" fill="#fff"/>`,
};

const MOUTHS: Record<Mouth, string> = {
  laugh: `<path d="M-44-16Q0-6 44-16 42 42 0 42T-44-16z" fill="${WINE}" stroke-linejoin="round"/><path d="M-22 28Q0 12 22 28 10 38 0 38T-22 28z" fill="#e58a9b" stroke="none"/>`,
  smile: '<path d="M-34-6Q0 30 34-6"/>',
  o: `<ellipse cy="6" rx="11" ry="13" fill="${WINE}" stroke="none"/>`,
  'big-o': `<ellipse cy="8" rx="27" ry="33" fill="${WINE}"/><path d="M-16 26Q0 12 16 26 8 38 0 38T-16 26z" fill="#e58a9b" stroke="none"/>`,
  sad: '<path d="M-30 18Q0-14 30 18"/>',
  flat: '<path d="M-26 6Q2 0 26 8"/>',
};

const FEATHER = `<path d="M352 236C352 150 384 62 458 8c10 60 0 96-22 128l14 2c-14 34-34 54-58 70l10 6c-14 12-28 20-44 26z" fill="url(#sf)"/><path d="M340 300C352 190 392 96 446 34" fill="none" stroke="${WINE}" stroke-width="7" stroke-linecap="round"/>`;

/** IXO's head fills the field from 8 to 412 across and from 108 to 500 down. */
export function ixo(eyes: Eyes, mouth: Mouth, { feather = true, swing = 0 } = {}): string {
  return `${feather ? `<g transform="rotate(${round(swing)} 345 290)">${FEATHER}</g>` : ''}<g transform="translate(210 304) rotate(7)"><path d="M0-196C152-196 202-150 202 0S152 196 0 196-202 150-202 0-152-196 0-196Z" fill="url(#sm)"/><path d="M0-122C126-122 166-92 166 2S126 122 0 122-166 96-166 2-126-122 0-122Z" transform="translate(-10 32)" fill="url(#sp)"/></g>
  <g fill="#f0a3b0" opacity=".8"><ellipse cx="84" cy="376" rx="27" ry="16" transform="rotate(7 84 376)"/><ellipse cx="301" cy="403" rx="27" ry="16" transform="rotate(7 301 403)"/></g>
  ${EYES[eyes](127, 315, false)}${EYES[eyes](272, 335, true)}
  <g transform="translate(191 394) rotate(7)" fill="none" stroke="${INK}" stroke-width="11" stroke-linecap="round">${MOUTHS[mouth]}</g>`;
}

export const mitten = (x: number, y: number, turn: number, scale = 1): string =>
  `<g transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)}) scale(${scale})"><path d="M-30 10c-26-2-36-20-28-32s28-6 38 14z" fill="#a32b43"/><path d="M-42 14c-2-40 12-70 42-70s44 30 42 70c-2 26-18 40-42 40s-40-14-42-40z" fill="url(#sh)"/></g>`;

/** A hand with its thumb up. */
export const thumb = (x: number, y: number, turn: number, scale = 1): string =>
  `<g transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)}) scale(${scale})"><path d="M-22-8C-20-40-12-58-6-84-2-104 30-102 30-74 30-56 24-42 22-28Z" fill="url(#sh)"/><rect x="-44" y="-32" width="96" height="92" rx="34" fill="url(#sh)"/><path d="M14-6H44M14 16H46M14 38H40" stroke="#5c0f1e" stroke-width="7" stroke-linecap="round" opacity=".55"/></g>`;

export const arm = (path: string): string => `<path d="${path}" fill="none" stroke="#3a3338" stroke-width="58" stroke-linecap="round"/>`;

export const partyHat = (x: number, y: number, scale = 1, turn = 0): string =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})"><path d="M-74 66L30-56 72 88z" fill="${GOLD}" stroke="${GOLD}" stroke-width="12" stroke-linejoin="round"/><path d="M-34 24L52 22M-2-12L40-14" stroke="${PAPER}" stroke-width="15"/><circle cx="30" cy="-54" r="20" fill="${ROSE}"/></g>`;

const CONFETTI = [
  [60, 96, 30, BLUE],
  [112, 40, 80, GREEN],
  [430, 76, -40, BLUE],
  [462, 168, -10, RED],
  [378, 30, 100, GREEN],
  [34, 188, -4, RED],
  [476, 262, 10, GREEN],
  [30, 300, 60, GOLD],
] as const;

export function confetti(fallen = 0): string {
  return CONFETTI.map(([x, y, turn, colour], index) => {
    const down = (y + fallen * 460 + index * 0) % 500;
    const across = x + Math.sin(fallen * 6.283 + index) * (fallen ? 12 : 0);
    return `<path d="M-12 0H12" transform="translate(${round(across)} ${round(down)}) rotate(${round(turn + fallen * 360)})" stroke="${colour}" stroke-width="15" stroke-linecap="round"/>`;
  }).join('');
}

export const tears = (down = 0): string =>
  `<g fill="#6fb3e6" transform="translate(0 ${round(down)})"><path d="M84 330c-30 26-46 46-36 64s38 12 44-10c4-16-2-34-8-54zM388 318c34 18 54 34 48 54s-34 20-44 0c-7-15-6-33-4-54z"/></g>`;

type DogEyes = 'glasses' | 'open' | 'glad' | 'shut' | 'hearts' | 'wide' | 'sad';

const dogEye = (x: number, size = 1): string =>
  `<ellipse cx="${x}" cy="214" rx="${22 * size}" ry="${28 * size}" fill="#2a1c18"/><circle cx="${x - 7}" cy="${214 - 10 * size}" r="${8 * size}" fill="#fff"/>`;
const dogArc = (x: number, up: boolean): string =>
  `<path d="M${x - 28} ${up ? 226 : 206}Q${x} ${up ? 182 : 248} ${x + 28} ${up ? 226 : 206}" fill="none" stroke="#2a1c18" stroke-width="13" stroke-linecap="round"/>`;
const DOG_EYES: Record<DogEyes, string> = {
  glasses: `<path d="M96 178h320" stroke="${WINE}" stroke-width="16" stroke-linecap="round"/><path d="M118 176h122c4 62-18 88-58 88s-64-30-64-88zM272 176h122c0 58-24 88-64 88s-62-26-58-88z" fill="#2a2529" stroke="${WINE}" stroke-width="12" stroke-linejoin="round"/><path d="M140 196l34 44M164 192l22 28M294 196l34 44M318 192l22 28" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity=".4"/>`,
  open: dogEye(182) + dogEye(330),
  glad: dogArc(182, true) + dogArc(330, true),
  shut: dogArc(182, false) + dogArc(330, false),
  hearts: heart(182, 214, 1.2, RED) + heart(330, 214, 1.2, RED),
  wide: dogEye(182, 1.32) + dogEye(330, 1.32),
  sad: `${dogEye(182, 1.1)}${dogEye(330, 1.1)}<path d="M146 172q22-20 48-22M366 172q-22-20-48-22" fill="none" stroke="#8a5433" stroke-width="12" stroke-linecap="round"/>`,
};

export function dog(eyes: DogEyes, { tongue = true, ears = 0, open = 1 }: { tongue?: boolean; ears?: number; open?: number } = {}): string {
  return `<path transform="rotate(${round(ears)} 112 140)" d="M112 128C58 116 22 190 34 268c8 52 48 66 74 42 20-18 26-60 28-98z" fill="#8a5433"/><path transform="rotate(${round(-ears)} 400 140)" d="M400 128c54-12 90 62 78 140-8 52-48 66-74 42-20-18-26-60-28-98z" fill="#8a5433"/>
  <path d="M256 70c92 0 150 54 154 148 4 128-58 228-154 228S98 346 102 218C106 124 164 70 256 70z" fill="#d99a5b"/><path d="M256 74c18 40 20 90 22 130 66 10 104 66 92 130-10 62-56 108-114 108s-104-46-114-108c-12-64 26-120 92-130 2-40 4-90 22-130z" fill="#fbeedd"/>
  ${tongue ? `<g transform="translate(0 ${round(352 * (1 - open))}) scale(1 ${round(open)})"><path d="M214 352q42 30 84 0 6 82-42 86-48-4-42-86z" fill="#e58a9b"/><path d="M256 366v40" stroke="#c2667a" stroke-width="7" stroke-linecap="round"/></g>` : ''}
  <path d="M168 330q40 44 88 12 48 32 88-12" fill="none" stroke="#3a2117" stroke-width="12" stroke-linecap="round"/><path d="M256 268c26 0 42 10 40 26s-24 32-40 32-38-16-40-32 14-26 40-26z" fill="#2a1c18"/><path d="M240 284q10-7 22-5" fill="none" stroke="#8c7a74" stroke-width="7" stroke-linecap="round"/>${DOG_EYES[eyes]}`;
}

export function cup(steam = 0): string {
  const line = (x: number, shift: number): string => {
    const sway = 26 * Math.cos(steam * 6.283 + shift);
    return `M${x} 132c${round(-sway)}-30 ${round(sway * 0.8)}-46-4-82`;
  };
  return `<path d="M372 232c70-16 104 18 96 62-8 46-54 72-116 66" fill="none" stroke="#a32b43" stroke-width="34" stroke-linecap="round"/><path d="M70 196H390c8 120-24 226-90 252H160C94 422 62 316 70 196z" fill="url(#sm)"/><ellipse cx="230" cy="198" rx="160" ry="40" fill="${PAPER}"/><ellipse cx="230" cy="200" rx="136" ry="29" fill="#6a3d28"/><path d="M150 202q40 20 84 18" fill="none" stroke="#a8714e" stroke-width="9" stroke-linecap="round"/>${heart(230, 326, 1.7, PAPER)}<path d="M52 458H408" stroke="#4d0c18" stroke-width="24" stroke-linecap="round"/><path d="${line(168, 0)}${line(236, 1)}${line(304, 2)}" fill="none" stroke="#c9b7b0" stroke-width="16" stroke-linecap="round"/>`;
}

const petals = (x: number, y: number, size: number, colour: string, middle = GOLD): string =>
  `<g transform="translate(${x} ${y}) scale(${size})">${[0, 72, 144, 216, 288].map((turn) => `<ellipse cy="-34" rx="25" ry="32" transform="rotate(${turn})" fill="${colour}"/>`).join('')}<circle r="20" fill="${middle}"/></g>`;

export const flower = (x: number, y: number, size: number, colour = ROSE): string => petals(x, y, size, colour);

export const bouquet = (): string =>
  `<path d="M256 330C236 250 190 200 150 170M256 330C256 240 256 190 256 130M256 330C276 250 322 200 362 170" fill="none" stroke="${GREEN}" stroke-width="14"/><path d="M150 262q-52 4-68 44 50 10 84-16zM362 262q52 4 68 44-50 10-84-16z" fill="#3c9467"/>${petals(146, 164, 1.2, ROSE)}${petals(366, 164, 1.2, '#f3c4cb', RED)}${petals(256, 112, 1.35, RED)}${petals(204, 226, 0.9, '#f3c4cb', RED)}${petals(312, 226, 0.9, ROSE)}<path d="M130 268L256 486 382 268Q256 330 130 268z" fill="${PAPER}"/><path d="M130 268L256 486 262 310Q190 302 130 268z" fill="#f3dcd6"/><path d="M206 396q50 26 100 0" fill="none" stroke="${WINE}" stroke-width="20" stroke-linecap="round"/><path d="M256 408q-44-24-50 4t50-4q44-24 50 4t-50-4z" fill="${RED}"/>`;

export const cake = (flame = 0): string =>
  `<ellipse cx="256" cy="444" rx="214" ry="30" fill="#e7dcd6"/><path d="M76 286v132c0 40 360 40 360 0V286z" fill="#8a5433"/><path d="M76 340c60 26 300 26 360 0v34c-60 26-300 26-360 0z" fill="${PAPER}"/><path d="M76 286c0-54 360-54 360 0 0 22-2 50-22 50s-18-22-38-22-16 44-40 44-22-34-44-34-18 40-42 40-20-32-44-32-20 36-42 36-20-44-40-44-14 22-34 22-16-34-16-60z" fill="${ROSE}"/><ellipse cx="256" cy="282" rx="180" ry="36" fill="#eba0ae"/>${[
    [166, 226],
    [256, 212],
    [346, 226],
  ]
    .map(
      ([x, y], index) =>
        `<path d="M${x} ${y! + 62}V${y! - 22}" stroke="${[BLUE, WINE, GREEN][index]}" stroke-width="20" stroke-linecap="round"/><path transform="translate(${x} ${y! - 40}) rotate(${round(10 * Math.sin(flame * 6.283 + index * 2))})" d="M0 12C-24 4-18-22 0-54 18-22 24 4 0 12z" fill="${GOLD}"/>`,
    )
    .join('')}`;

export const gift = (lid = 0): string =>
  `<path d="M88 262H424V448q0 18-18 18H106q-18 0-18-18z" fill="url(#sm)"/><path d="M226 262h60v204h-60z" fill="${GOLD}"/><g transform="translate(0 ${round(-lid)}) rotate(${round(-lid / 6)} 90 230)"><rect x="66" y="196" width="380" height="78" rx="16" fill="#a32b43"/><path d="M226 196h60v78h-60z" fill="#ffd877"/><path d="M256 194C190 206 120 180 132 128 146 76 232 110 256 194zM256 194c66 12 136-14 124-66-14-52-100-18-124 66z" fill="none" stroke="${GOLD}" stroke-width="30" stroke-linejoin="round"/><circle cx="256" cy="188" r="26" fill="#ffd877"/></g>`;

export function sun(turn = 0, eyes: 'glad' | 'shut' = 'glad'): string {
  const rays = Array.from(
    { length: 12 },
    (_, index) =>
      `<path d="M256 ${index % 2 ? 62 : 40}V92" transform="rotate(${round(index * 30 + turn)} 256 256)" stroke="${GOLD}" stroke-width="26" stroke-linecap="round"/>`,
  ).join('');
  const bend = eyes === 'glad' ? 212 : 276;
  const end = eyes === 'glad' ? 250 : 238;
  return `${rays}<circle cx="256" cy="256" r="138" fill="${GOLD}"/><circle cx="256" cy="256" r="138" fill="#f7a94b" opacity=".28"/><circle cx="240" cy="238" r="118" fill="#ffd877" opacity=".75"/><path d="M178 ${end}Q206 ${bend} 234 ${end}M278 ${end}Q306 ${bend} 334 ${end}M208 290Q256 342 304 290" fill="none" stroke="#6a3d14" stroke-width="14" stroke-linecap="round"/><g fill="#f08a6b" opacity=".6"><ellipse cx="176" cy="286" rx="22" ry="14"/><ellipse cx="336" cy="286" rx="22" ry="14"/></g>`;
}

export const trophy = (): string =>
  `<path d="M136 120C60 110 62 240 176 246M376 120c76-10 74 120-40 126" fill="none" stroke="#d79a2b" stroke-width="28" stroke-linecap="round"/><path d="M126 66H386c6 130-30 224-100 240H226C156 290 120 196 126 66z" fill="${GOLD}"/><path d="M158 92c2 94 22 150 54 178" fill="none" stroke="#ffe7a8" stroke-width="22" stroke-linecap="round"/><path d="M232 300h48v70h-48z" fill="#d79a2b"/><path d="M166 370H346q18 0 18 18v66H148v-66q0-18 18-18z" fill="url(#sm)"/><path d="M256 120l20 42 46 6-34 32 9 46-41-23-41 23 9-46-34-32 46-6z" fill="${PAPER}"/>`;

export const rocket = (flame = 1): string =>
  `<g transform="rotate(38 256 256)"><path transform="translate(256 392) scale(1 ${round(flame)})" d="M-46 0C-40 60-16 84 0 116 16 84 40 60 46 0z" fill="${GOLD}"/><path transform="translate(256 392) scale(1 ${round(flame)})" d="M-22 0C-18 34-8 44 0 62 8 44 18 34 22 0z" fill="#f08a4b"/><path d="M180 286C124 306 112 360 116 408 150 380 176 374 200 376zM332 286c56 20 68 74 64 122-34-28-60-34-84-32z" fill="${RED}"/><path d="M256 20C330 84 352 180 344 280c-2 40-12 78-24 112H192c-12-34-22-72-24-112C160 180 182 84 256 20z" fill="${PAPER}"/><path d="M256 20c40 34 64 78 78 124H178C192 98 216 54 256 20z" fill="url(#sm)"/><circle cx="256" cy="222" r="46" fill="${BLUE}"/><circle cx="256" cy="222" r="46" fill="none" stroke="#4d444b" stroke-width="14"/><path d="M232 208q8-16 24-18" fill="none" stroke="#d9eefb" stroke-width="10" stroke-linecap="round"/></g>`;

const flute = (turn: number, x: number): string =>
  `<g transform="translate(${x} 0) rotate(${round(turn)} 0 300)"><path d="M-52 110H52c10 96-10 168-52 176-42-8-62-80-52-176z" fill="#f4f1ef"/><path d="M-52 152H53c2 76-18 126-53 134-35-8-55-58-52-134z" fill="${GOLD}"/><path d="M0 286V420M-46 424H46" stroke="#cfc4c0" stroke-width="18" stroke-linecap="round"/><g fill="#fff" opacity=".8"><circle cx="-16" cy="190" r="8"/><circle cx="14" cy="216" r="6"/><circle cx="-4" cy="244" r="5"/></g></g>`;
export const flutes = (apart = 0): string => flute(16 - apart, 160 - apart) + flute(-16 + apart, 352 + apart);

export const tick = (drawn = 1, size = 1): string =>
  `<g transform="translate(${256 * (1 - size)} ${256 * (1 - size)}) scale(${round(size)})"><circle cx="256" cy="256" r="196" fill="#2f9464"/><circle cx="232" cy="226" r="158" fill="#46ad7c" opacity=".5"/><path d="M160 264l66 68L354 190" fill="none" stroke="#fff" stroke-width="46" stroke-linecap="round" stroke-linejoin="round" stroke-dasharray="290" stroke-dashoffset="${round(290 * (1 - drawn))}"/></g>`;

export const balloons = (sway = 0): string =>
  [
    [150, 190, RED, '#d4667c'],
    [362, 190, BLUE, '#6fa0d8'],
    [256, 130, GOLD, '#ffe7a8'],
  ]
    .map(([x, y, colour, light], index) => {
      const left = (x as number) + sway * (10 + index * 4);
      return `<path d="M${round(left)} ${(y as number) + 104}Q${round(left + 8)} 380 256 480" fill="none" stroke="#8c7a74" stroke-width="7"/><path d="M${round(left)} ${(y as number) - 98}c120 0 98 150 0 206-98-56-120-206 0-206z" fill="${colour}"/><path d="M${round(left - 44)} ${(y as number) - 30}q6-34 34-44" fill="none" stroke="${light}" stroke-width="15" stroke-linecap="round"/>`;
    })
    .join('');

const COLOURS = `<defs><radialGradient id="sm" cx=".3" cy=".2" r=".95"><stop stop-color="#d4667c"/><stop offset=".55" stop-color="#8f1f35"/><stop offset="1" stop-color="#5c0f1e"/></radialGradient><radialGradient id="sh" cx=".35" cy=".25" r=".9"><stop stop-color="#d4667c"/><stop offset="1" stop-color="#8f1f35"/></radialGradient><linearGradient id="sp" x2="0" y2="1"><stop stop-color="#fff"/><stop offset="1" stop-color="#f8ecea"/></linearGradient><linearGradient id="sf" x1="1" x2="0" y2="1"><stop stop-color="#f3c4cb"/><stop offset="1" stop-color="#d4667c"/></linearGradient></defs>`;
/** The white edge along which a sticker was cut. */
const CUT = `<filter id="se" x="-10%" y="-10%" width="120%" height="120%"><feGaussianBlur in="SourceAlpha" stdDeviation="9"/><feComponentTransfer><feFuncA type="linear" slope="24" intercept="-1.6"/></feComponentTransfer><feComposite in2="SourceAlpha" operator="over" result="a"/><feFlood flood-color="#fff"/><feComposite in2="a" operator="in"/><feMerge><feMergeNode/><feMergeNode in="SourceGraphic"/></feMerge></filter>`;

/** A sticker with its cut edge; on a ground of its own it needs none. */
export const whole = (drawing: string, ground?: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512" width="512" height="512">${COLOURS}${
    ground ? `<path d="M0 0h512v512H0z" fill="${ground}"/>${drawing}` : `${CUT}<g filter="url(#se)">${drawing}</g>`
  }</svg>`;
