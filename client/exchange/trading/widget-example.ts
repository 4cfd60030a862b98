// Stands in for the provider of the markets outside: reads the settings between its own tags as the provider's scripts do, and draws
// example figures that are the same all day.
interface Quoted {
  s?: string;
  d?: string;
  proName?: string;
  title?: string;
}
interface Settings {
  symbols?: Quoted[];
  tabs?: { title: string; symbols: Quoted[] }[];
  symbol?: string;
  watchlist?: string[];
  theme?: string;
}

const script = document.currentScript as HTMLScriptElement;
const settings = JSON.parse(script.textContent || '{}') as Settings;

const element = <Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] => {
  const made = document.createElement(tag);
  made.className = className;
  made.append(...children);
  return made;
};
const nameOf = (symbol: string): string => symbol.slice(symbol.indexOf(':') + 1);
const idOf = ({ s, proName }: Quoted): string => s ?? proName ?? '';
const labelOf = (quoted: Quoted): string => quoted.d ?? quoted.title ?? nameOf(idOf(quoted));

interface Candle {
  open: number;
  high: number;
  low: number;
  close: number;
}
/** Roughly what these cost; others get a figure of their own. */
const USUAL: Record<string, number> = {
  GOLD: 2634,
  SILVER: 29.84,
  COPPER: 4.09,
  OIL: 70.2,
  GAS: 3.42,
  WHEAT: 538,
  EURUSD: 1.0412,
  USDCHF: 0.8934,
  WORLD: 3712,
  EUROPE: 509,
  AMERICA: 5948,
  ASIA: 2951,
  GREENBONDS: 112.4,
  US10Y: 4.52,
  DE10Y: 2.31,
  CH10Y: 0.38,
  BTCUSD: 97_400,
  ETHUSD: 3410,
  SOLUSD: 192,
  XRPUSD: 2.24,
  BTCEUR: 93_500,
  ETHEUR: 3275,
};
const HOURS = 96;
const courses = new Map<string, Candle[]>();
/** The same for a symbol all day. */
function courseOf(symbol: string): Candle[] {
  const known = courses.get(symbol);
  if (known) return known;
  let state = 17;
  for (const character of symbol + new Date().toISOString().slice(0, 10)) state = (state * 131 + character.charCodeAt(0)) % 100_003;
  const random = (): number => {
    state = (state * 16_807) % 2_147_483_647;
    return state / 2_147_483_647;
  };
  let price = USUAL[nameOf(symbol)] ?? 10 ** (0.5 + random() * 3.4);
  const course = Array.from({ length: HOURS }, (): Candle => {
    const open = price;
    price *= 1 + (random() - 0.495) * 0.005;
    return {
      open,
      close: price,
      high: Math.max(open, price) * (1 + random() * 0.0015),
      low: Math.min(open, price) * (1 - random() * 0.0015),
    };
  });
  courses.set(symbol, course);
  return course;
}

const priceText = (price: number): string =>
  price.toLocaleString('en-US', { minimumFractionDigits: price < 10 ? 4 : 2, maximumFractionDigits: price < 10 ? 4 : 2 });

function change(symbol: string): HTMLElement {
  const course = courseOf(symbol);
  const percent = (course.at(-1)!.close / course.at(-25)!.open - 1) * 100;
  return element('span', percent < 0 ? 'down' : 'up', `${percent < 0 ? '▼ −' : '▲ +'}${Math.abs(percent).toFixed(2)} %`);
}

/** Draws again whenever its size changes. */
function chart(symbol: () => string): { canvas: HTMLCanvasElement; draw(): void } {
  const canvas = element('canvas', '');
  canvas.setAttribute('role', 'img');
  function draw(): void {
    const { clientWidth: width, clientHeight: height } = canvas;
    if (!width || !height) return;
    const scale = devicePixelRatio || 1;
    canvas.width = Math.round(width * scale);
    canvas.height = Math.round(height * scale);
    canvas.ariaLabel = `Example course of ${nameOf(symbol())}`;
    const context = canvas.getContext('2d')!;
    context.scale(scale, scale);
    const course = courseOf(symbol()).slice(-Math.max(24, Math.floor(width / 8)));
    const [top, bottom] = [Math.max(...course.map(({ high }) => high)), Math.min(...course.map(({ low }) => low))];
    const room = 18;
    const y = (price: number): number => room + ((top - price) / (top - bottom)) * (height - 2 * room);
    const { color: ink, fontFamily } = getComputedStyle(canvas);
    context.font = `11px ${fontFamily}`;
    const margin = context.measureText(priceText(top)).width + 14;
    const step = (width - margin - 6) / course.length;
    context.textBaseline = 'middle';
    for (let line = 0; line <= 4; line += 1) {
      const price = bottom + ((top - bottom) * line) / 4;
      context.fillStyle = ink;
      context.globalAlpha = 0.12;
      context.fillRect(0, Math.round(y(price)), width - margin, 1);
      context.globalAlpha = 0.75;
      context.fillText(priceText(price), width - margin + 6, y(price));
    }
    context.globalAlpha = 1;
    const [up, down] = settings.theme === 'light' ? ['#1f7a4d', '#b3261e'] : ['#58cf8f', '#e2665e'];
    course.forEach(({ open, close, high, low }, place) => {
      const x = (place + 0.5) * step;
      const rises = close >= open;
      context.strokeStyle = rises ? up! : down!;
      context.fillStyle = down!;
      context.beginPath();
      context.moveTo(x, y(high));
      context.lineTo(x, y(Math.max(open, close)));
      context.moveTo(x, y(Math.min(open, close)));
      context.lineTo(x, y(low));
      const body = [x - step * 0.32, y(Math.max(open, close)), step * 0.64, Math.max(1, Math.abs(y(open) - y(close)))] as const;
      context.rect(...body);
      context.stroke();
      if (!rises) context.fillRect(...body);
    });
  }
  new ResizeObserver(draw).observe(canvas);
  return { canvas, draw };
}

/** One is chosen at a time. */
function choice(labels: [key: string, ...content: (Node | string)[]][], chosen: string, choose: (key: string) => void): HTMLElement[] {
  const buttons = labels.map(([key, ...content]) => {
    const button = element('button', '', ...content);
    button.type = 'button';
    button.ariaPressed = String(key === chosen);
    button.addEventListener('click', () => {
      for (const one of buttons) one.ariaPressed = String(one === button);
      choose(key);
    });
    return button;
  });
  return buttons;
}

const row = (symbol: string, label: string): [string, ...Node[]] => [symbol, element('span', '', label), change(symbol)];
const look = settings.theme === 'light' ? 'ex-w is-light' : 'ex-w';
const example = (): HTMLElement => element('small', '', 'Example figures');

function tape(symbols: Quoted[]): HTMLElement {
  const quotes = symbols.map((quoted) =>
    element('span', '', element('b', '', labelOf(quoted)), ` ${priceText(courseOf(idOf(quoted)).at(-1)!.close)} `, change(idOf(quoted))),
  );
  const made = element('div', `${look} ex-w-tape`, ...quotes, example());
  made.tabIndex = 0;
  return made;
}

function largeChart(first: string, watchlist: string[]): HTMLElement {
  let shown = first;
  const { canvas, draw } = chart(() => shown);
  const head = element('header', 'ex-w-head');
  const name = (): void =>
    head.replaceChildren(element('b', '', nameOf(shown)), priceText(courseOf(shown).at(-1)!.close), change(shown), example());
  const buttons = choice(
    watchlist.map((symbol) => row(symbol, nameOf(symbol))),
    first,
    (symbol) => {
      shown = symbol;
      name();
      draw();
    },
  );
  name();
  const list = element('ul', 'ex-w-list', ...buttons.map((button) => element('li', '', button)));
  return element('div', look, head, element('div', 'ex-w-body', canvas, ...(buttons.length ? [list] : [])));
}

function overview(tabs: NonNullable<Settings['tabs']>): HTMLElement {
  let shown = idOf(tabs[0]?.symbols[0] ?? {});
  const { canvas, draw } = chart(() => shown);
  const list = element('ul', 'ex-w-list');
  function show(title: string): void {
    const symbols = tabs.find((tab) => tab.title === title)?.symbols ?? [];
    shown = idOf(symbols[0] ?? {});
    const buttons = choice(
      symbols.map((quoted) => row(idOf(quoted), labelOf(quoted))),
      shown,
      (symbol) => {
        shown = symbol;
        draw();
      },
    );
    list.replaceChildren(...buttons.map((button) => element('li', '', button)));
    draw();
  }
  const titles = choice(
    tabs.map(({ title }) => [title, title]),
    tabs[0]?.title ?? '',
    show,
  );
  show(tabs[0]?.title ?? '');
  return element(
    'div',
    `${look} ex-w-overview`,
    element('div', 'ex-w-tabs', ...titles),
    canvas,
    list,
    element('p', 'ex-w-head', example()),
  );
}

script.after(
  settings.tabs
    ? overview(settings.tabs)
    : settings.symbols
      ? tape(settings.symbols)
      : largeChart(settings.symbol ?? '', settings.watchlist ?? []),
);

export {};
