// The paper of the register's certificates: security lines, a frame and a seal, drawn as curves, so that they are sharp at any size.

/** A landscape A4 page. */
const WIDTH = 1414;
const HEIGHT = 1000;
const EDGE = 34;
const BAND = 40;

interface Ink {
  ink: string;
  paper: readonly [light: string, deep: string];
}

export const INKS = {
  night: { ink: '#2f3140', paper: ['#fdfcf8', '#f0ece0'] },
  wine: { ink: '#7f1526', paper: ['#fffafa', '#f9e6e6'] },
  sea: { ink: '#1f3e6d', paper: ['#f8fbff', '#dde8f5'] },
  gold: { ink: '#84600f', paper: ['#fffdf5', '#f5e9c6'] },
  slate: { ink: '#43464d', paper: ['#fcfcfc', '#e6e7e9'] },
  forest: { ink: '#1d5a3c', paper: ['#f7fdf9', '#dcefe3'] },
} satisfies Record<string, Ink>;
export type InkName = keyof typeof INKS;

const place = (value: number): string => String(Math.round(value * 10) / 10);

/** A closed curve through points, as one smooth path. */
function curve(points: readonly (readonly [x: number, y: number])[]): string {
  const middle = (one: readonly [number, number], two: readonly [number, number]): string =>
    `${place((one[0] + two[0]) / 2)} ${place((one[1] + two[1]) / 2)}`;
  const steps = points.map(
    (point, index) => `Q${place(point[0])} ${place(point[1])} ${middle(point, points[(index + 1) % points.length]!)}`,
  );
  return `M${middle(points.at(-1)!, points[0]!)}${steps.join('')}Z`;
}

/** A rose of interlaced loops, as banknotes have it. */
function rose(x: number, y: number, radius: number, petals: number, depth: number, turns: number): string {
  const count = petals * 12;
  return Array.from({ length: turns }, (_, turn) => {
    const points = Array.from({ length: count }, (__, index): [number, number] => {
      const angle = (index / count) * 2 * Math.PI;
      const wave = Math.cos(petals * angle + (turn / turns) * 2 * Math.PI);
      const reach = radius * (1 - depth + depth * wave);
      return [x + reach * Math.cos(angle), y + reach * Math.sin(angle)];
    });
    return curve(points);
  }).join('');
}

/** A notched rim, such as a seal's. */
function rim(x: number, y: number, radius: number, notches: number): string {
  const points = Array.from({ length: notches * 2 }, (_, index) => {
    const angle = (index / (notches * 2)) * 2 * Math.PI;
    const reach = radius * (index % 2 ? 0.92 : 1);
    return `${place(x + reach * Math.cos(angle))} ${place(y + reach * Math.sin(angle))}`;
  });
  return `M${points.join('L')}Z`;
}

function seal(x: number, y: number, radius: number, ink: string): string {
  const star = Array.from({ length: 16 }, (_, index) => {
    const angle = (index / 16) * 2 * Math.PI - Math.PI / 2;
    const reach = radius * (index % 2 ? 0.2 : 0.44);
    return `${place(x + reach * Math.cos(angle))} ${place(y + reach * Math.sin(angle))}`;
  });
  return `<path d="${rim(x, y, radius, 28)}" fill="${ink}"/><circle cx="${x}" cy="${y}" r="${radius * 0.78}" fill="none" stroke="#fff" stroke-opacity=".75" stroke-width="2"/><circle cx="${x}" cy="${y}" r="${radius * 0.68}" fill="none" stroke="#fff" stroke-opacity=".45" stroke-dasharray="3 5" stroke-width="2"/><path d="M${star.join('L')}Z" fill="#fff"/>`;
}

/** The woven band along an edge: three waves that cross, repeated. */
function frame(ink: string): string {
  const wave = (from: number): string => {
    const points = Array.from({ length: 9 }, (_, index) => {
      const x = index * 10;
      return `${x} ${place(BAND / 2 + (BAND / 2 - 5) * Math.sin(((x + from) / 80) * 2 * Math.PI))}`;
    });
    return `M${points.join('L')}`;
  };
  const weave = [0, 16, 32, 48, 64].map(wave).join('');
  const inner = EDGE + BAND;
  const [width, height] = [WIDTH - 2 * EDGE, HEIGHT - 2 * EDGE];
  const lying = `<rect x="${inner}" y="${EDGE}" width="${WIDTH - 2 * inner}" height="${BAND}" fill="url(#weave)"/>`;
  const standing = (x: number): string =>
    `<g transform="translate(${x + BAND} ${inner}) rotate(90)"><rect width="${HEIGHT - 2 * inner}" height="${BAND}" fill="url(#weave-upright)"/></g>`;
  const corners = [EDGE, WIDTH - inner].flatMap((x) =>
    [EDGE, HEIGHT - inner].map((y) => `<path d="${rose(x + BAND / 2, y + BAND / 2, BAND / 2 - 2, 8, 0.34, 3)}"/>`),
  );
  const pattern = (id: string, x: number, y: number): string =>
    `<pattern id="${id}" x="${x}" y="${y}" width="80" height="${BAND}" patternUnits="userSpaceOnUse"><path d="${weave}" fill="none" stroke="${ink}" stroke-width="1.1"/></pattern>`;
  return `<defs>${pattern('weave', inner, EDGE)}${pattern('weave-upright', 0, 0)}</defs>
${lying}<g transform="translate(0 ${HEIGHT - EDGE - inner})">${lying}</g>${standing(EDGE)}${standing(WIDTH - inner)}
<g fill="none" stroke="${ink}"><g stroke-width="1">${corners.join('')}</g>
<rect x="${EDGE}" y="${EDGE}" width="${width}" height="${height}" stroke-width="3"/>
<rect x="${inner}" y="${inner}" width="${WIDTH - 2 * inner}" height="${HEIGHT - 2 * inner}" stroke-width="1.6"/>
<rect x="${inner + 8}" y="${inner + 8}" width="${WIDTH - 2 * inner - 16}" height="${HEIGHT - 2 * inner - 16}" stroke-width=".8" stroke-opacity=".6"/></g>`;
}

export interface Paper {
  ink: InkName;
  /** Shown large where a design or an example is looked at; the register's own papers are written on by the page. */
  title?: readonly string[];
  /** The columns of a table to be filled in by hand. */
  columns?: readonly string[];
}

const TABLE = { left: 130, top: 400, width: WIDTH - 260, head: 34, row: 44, rows: 9 };

function table(columns: readonly string[], ink: string): string {
  const { left, top, width, head, row, rows } = TABLE;
  const height = head + row * rows;
  const column = width / columns.length;
  const lying = Array.from({ length: rows + 1 }, (_, index) => `M${left} ${top + head + row * index}h${width}`);
  const standing = columns.slice(1).map((_, index) => `M${place(left + column * (index + 1))} ${top}v${height}`);
  const names = columns.map(
    (name, index) =>
      `<text x="${place(left + column * index + 12)}" y="${top + 23}" fill="${ink}" font-family="Arial, sans-serif" font-size="15">${name}</text>`,
  );
  return `<rect x="${left}" y="${top}" width="${width}" height="${height}" fill="#fff" fill-opacity=".55" stroke="${ink}" stroke-opacity=".6"/><path d="${lying.join('')}${standing.join('')}" stroke="${ink}" stroke-opacity=".35"/>${names.join('')}`;
}

export function certificatePaper({ ink: name, title, columns }: Paper): string {
  const { ink, paper } = INKS[name];
  const middle = WIDTH / 2;
  const words = (text: string, y: number, look: string): string =>
    `<text x="${middle}" y="${y}" text-anchor="middle" fill="${ink}" ${look}>${text}</text>`;
  const serif = 'font-family="Georgia, \'Times New Roman\', serif" font-weight="700"';
  const written = title
    ? words('SAMPLE', 270, 'font-family="Arial, sans-serif" font-size="26" font-weight="700" letter-spacing="9"') +
      title.map((line, index) => words(line, 400 + index * 118, `${serif} font-size="112"`)).join('') +
      [0, 1, 2, 3]
        .map(
          (line) =>
            `<path d="M${line % 2 ? 560 : 430} ${620 + line * 42}H${line % 2 ? 860 : 990}" stroke="${ink}" stroke-opacity=".4" stroke-width="3"/>`,
        )
        .join('') +
      `<path d="M190 830H470" stroke="${ink}" stroke-opacity=".55" stroke-width="2"/>`
    : '';
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}">
<defs><linearGradient id="paper" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${paper[0]}"/><stop offset="1" stop-color="${paper[1]}"/></linearGradient></defs>
<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#paper)"/>
<g fill="none" stroke="${ink}" stroke-opacity=".13" stroke-width="1.2"><path d="${rose(middle, 500, 380, 12, 0.3, 6)}${rose(middle, 500, 200, 8, 0.42, 5)}"/></g>
${frame(ink)}
${written}
${columns ? table(columns, ink) : seal(title ? WIDTH - 300 : 900, title ? 770 : 812, title ? 78 : 60, ink)}
</svg>`;
}
