// The example pictures of the city's menu: one scene each, drawn from a few shapes in two tones of one colour.

const WIDTH = 480;
const HEIGHT = 300;
const GROUND = 236;

interface Scene {
  /** From the deep tone at the lower left to the light one at the upper right. */
  tones: readonly [deep: string, light: string];
  draw(): string;
}

type Shade = 'light' | 'dark';
const paint = (shade: Shade, strength: number): string => `fill="${shade === 'light' ? '#fff' : '#1a0a10'}" fill-opacity="${strength}"`;
const box = (x: number, y: number, width: number, height: number, shade: Shade, strength: number, round = 0): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" ${paint(shade, strength)}/>`;
const shape = (path: string, shade: Shade, strength: number): string => `<path d="${path}" ${paint(shade, strength)}/>`;
const disc = (x: number, y: number, radius: number, shade: Shade, strength: number): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" ${paint(shade, strength)}/>`;
const line = (path: string, strength: number, width = 3): string =>
  `<path d="${path}" fill="none" stroke="#fff" stroke-opacity="${strength}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;
const many = (count: number, draw: (index: number) => string): string => Array.from({ length: count }, (_, index) => draw(index)).join('');
const ground = (strength = 0.22): string => box(0, GROUND, WIDTH, HEIGHT - GROUND, 'dark', strength);

/** A tower with lit windows; which ones are lit follows from its place. */
function tower(x: number, width: number, height: number, strength: number): string {
  const columns = Math.floor((width - 10) / 12);
  const rows = Math.floor((height - 14) / 16);
  const top = GROUND - height;
  const lit = many(columns * rows, (index) => {
    const column = index % columns;
    const row = Math.floor(index / columns);
    return (column * 7 + row * 5 + x) % 4 ? '' : box(x + 8 + column * 12, top + 12 + row * 16, 5, 8, 'light', 0.62, 1);
  });
  return box(x, top, width, height, 'light', strength, 3) + lit;
}

const SCENES: Record<string, Scene> = {
  city: {
    tones: ['#5d0f1f', '#d9806f'],
    draw: () =>
      disc(352, 96, 44, 'light', 0.3) +
      many(9, (index) => tower(index * 56 - 12, 44, 70 + ((index * 47) % 66), 0.1)) +
      [tower(60, 52, 150, 0.2), tower(150, 40, 186, 0.26), tower(228, 64, 128, 0.2), tower(330, 46, 168, 0.24)].join('') +
      ground(),
  },
  robotics: {
    tones: ['#1f3355', '#86a8d4'],
    draw: () =>
      ground() +
      box(120, 214, 120, 22, 'light', 0.34, 6) +
      box(158, 190, 44, 28, 'light', 0.44, 6) +
      line('M180 186 L214 104 L318 84', 0.62, 20) +
      line('M318 84 L352 138', 0.62, 14) +
      [disc(180, 186, 17, 'dark', 0.42), disc(214, 104, 15, 'dark', 0.42), disc(318, 84, 12, 'dark', 0.42)].join('') +
      line('M338 148 L330 170 M352 138 L374 158', 0.62, 8) +
      box(328, 178, 44, 44, 'light', 0.3, 6) +
      box(0, 222, WIDTH, 14, 'light', 0.14),
  },
  fashion: {
    tones: ['#56255c', '#dba1c6'],
    draw: () =>
      line('M40 78 H440', 0.5, 5) +
      many(5, (index) => {
        const x = 84 + index * 78;
        const long = 92 + ((index * 37) % 50);
        const strength = 0.26 + (index % 3) * 0.12;
        return (
          line(`M${x} 78 v10 M${x - 22} 108 L${x} 90 L${x + 22} 108`, 0.6, 3) +
          shape(
            `M${x - 22} 108 Q${x} 124 ${x + 22} 108 L${x + 17} 146 L${x + 32} ${108 + long} H${x - 32} L${x - 17} 146 Z`,
            'light',
            strength,
          )
        );
      }) +
      ground(0.16),
  },
  green: {
    tones: ['#173f2e', '#93cda4'],
    draw: () =>
      disc(372, 88, 34, 'light', 0.36) +
      shape('M0 196 Q120 120 252 186 T480 158 V300 H0 Z', 'light', 0.16) +
      shape('M0 232 Q150 164 300 222 T480 206 V300 H0 Z', 'dark', 0.2) +
      [112, 196, 292].map((x, index) => windmill(x, 206 - index * 6, 92 - index * 10)).join(''),
  },
  motor: {
    tones: ['#25262d', '#a9adb8'],
    draw: () =>
      shape('M130 0 L350 0 L420 236 L60 236 Z', 'light', 0.09) +
      `<ellipse cx="240" cy="234" rx="196" ry="26" ${paint('light', 0.18)}/>` +
      shape('M84 214 Q82 180 122 174 L162 168 Q196 130 248 130 Q304 130 336 166 L382 176 Q404 184 402 214 Z', 'light', 0.66) +
      shape('M178 166 Q204 142 240 142 V166 Z M252 142 Q296 142 318 166 H252 Z', 'dark', 0.5) +
      [142, 342].map((x) => disc(x, 214, 25, 'dark', 0.82) + disc(x, 214, 12, 'light', 0.6)).join(''),
  },
  art: {
    tones: ['#64420f', '#e5bd7b'],
    draw: () =>
      [frame(48, 66, 104, 128), frame(176, 50, 138, 108), frame(338, 72, 92, 118)].join('') +
      disc(100, 118, 22, 'light', 0.6) +
      shape('M190 146 L226 96 L252 128 L270 108 L300 146 Z', 'light', 0.56) +
      line('M354 156 C366 96 396 176 412 104', 0.72, 6) +
      ground(0.18) +
      box(150, 214, 190, 10, 'light', 0.32, 4),
  },
  legal: {
    tones: ['#2c2350', '#a89ade'],
    draw: () =>
      tower(40, 62, 122, 0.1) +
      tower(384, 62, 146, 0.1) +
      shape('M150 104 L240 52 L330 104 Z', 'light', 0.52) +
      box(158, 110, 164, 12, 'light', 0.42) +
      many(5, (index) => box(168 + index * 32, 126, 16, 88, 'light', 0.46, 2)) +
      box(146, 216, 188, 20, 'light', 0.52) +
      ground(),
  },
  harbour: {
    tones: ['#0f3d47', '#8cc9cc'],
    draw: () =>
      disc(110, 92, 30, 'light', 0.36) +
      line('M392 214 V76 L330 96 M392 76 L440 100 M360 86 V128', 0.46, 6) +
      many(6, (index) => box(150 + (index % 3) * 40, 150 + Math.floor(index / 3) * 22, 37, 19, 'light', 0.3 + (index % 3) * 0.12, 2)) +
      box(286, 136, 32, 58, 'light', 0.62, 3) +
      shape('M96 196 H346 L322 240 H126 Z', 'light', 0.72) +
      many(3, (row) => line(`M0 ${252 + row * 17} q30 -9 60 0 t60 0 t60 0 t60 0 t60 0 t60 0 t60 0 t60 0`, 0.26)),
  },
  exchange: {
    tones: ['#14243a', '#7d9dbc'],
    draw: () =>
      many(4, (row) => line(`M30 ${70 + row * 44} H450`, 0.12, 2)) +
      many(11, (index) => {
        const x = 46 + index * 36;
        const middle = 186 - index * 9 + ((index * 53) % 41) - 20;
        const rises = index % 3 !== 1;
        return line(`M${x + 9} ${middle - 36} V${middle + 36}`, 0.5, 2) + box(x, middle - 21, 18, 42, 'light', rises ? 0.74 : 0.3, 3);
      }),
  },
  bank: {
    tones: ['#3d0a15', '#b4505c'],
    draw: () =>
      [0, 1, 2].map((index) => coins(98 + index * 58, 62 + index * 34)).join('') +
      box(292, 104, 130, 132, 'light', 0.24, 10) +
      disc(357, 168, 40, 'light', 0.5) +
      disc(357, 168, 27, 'dark', 0.34) +
      line('M357 168 V146 M357 168 L338 180 M357 168 L376 180', 0.86, 6) +
      ground(),
  },
};

const frame = (x: number, y: number, width: number, height: number): string =>
  box(x, y, width, height, 'light', 0.4, 3) + box(x + 9, y + 9, width - 18, height - 18, 'dark', 0.36, 1);

const coins = (x: number, height: number): string =>
  many(Math.floor(height / 11), (index) => box(x, GROUND - 10 - index * 11, 48, 8, 'light', 0.42 + (index % 2) * 0.2, 4));

function windmill(x: number, foot: number, height: number): string {
  const hub = foot - height;
  const blade = (turn: number): string =>
    `<path d="M${x} ${hub} q5 -20 0 -${height * 0.52} q-5 20 0 ${height * 0.52}" transform="rotate(${turn} ${x} ${hub})" ${paint('light', 0.82)}/>`;
  return line(`M${x} ${foot} V${hub}`, 0.72, 4) + [10, 130, 250].map(blade).join('');
}

/** A scene as an SVG picture, or undefined for a name that there is none of. */
export function cityPicture(name: string): string | undefined {
  if (!Object.hasOwn(SCENES, name)) return undefined;
  const { tones, draw } = SCENES[name]!;
  const [deep, light] = tones;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}"><defs><linearGradient id="a" x1="0" y1="1" x2="1" y2="0"><stop offset="0.1" stop-color="${deep}"/><stop offset="1" stop-color="${light}"/></linearGradient><linearGradient id="b" x1="0" y1="0" x2="0" y2="1"><stop offset="0.5" stop-color="${deep}" stop-opacity="0"/><stop offset="1" stop-color="${deep}" stop-opacity="0.86"/></linearGradient></defs><path fill="url(#a)" d="M0 0h${WIDTH}v${HEIGHT}H0z"/>${draw()}<path fill="url(#b)" d="M0 0h${WIDTH}v${HEIGHT}H0z"/></svg>`;
}
