// The candle chart. Its lines and shapes are drawn once and only changed from then on.
import { localFormat } from '#page/rules/local-format.ts';
import { $, $$ } from './dom.ts';
import { write } from './parts.ts';
import { CHART, type ChartCandle, type ChartLayout, candleAt, candlesOf, chartLayout, type Interval } from './rules/candles.ts';
import { fmt, num, qty } from './rules/values.ts';
import { bankingSecurity, state } from './state.ts';

const SVG = 'http://www.w3.org/2000/svg';
const RESIZED_MS = 120;

type Attributes = Record<string, string | number>;

function put(node: Element, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes))
    if (node.getAttribute(name) !== String(value)) node.setAttribute(name, String(value));
}
function shape(tag: string, attributes: Attributes = {}): Element {
  const node = document.createElementNS(SVG, tag);
  put(node, attributes);
  return node;
}

/** As many elements of a kind as there are to place; those that are left over go. */
function place(group: Element, tag: string, wanted: readonly (Attributes & { text?: string })[]): void {
  while (group.childElementCount > wanted.length) group.lastElementChild!.remove();
  wanted.forEach(({ text, ...attributes }, index) => {
    const node = group.children[index] ?? group.appendChild(shape(tag));
    put(node, attributes);
    if (text !== undefined) write(node, text);
  });
}

const PARTS = [
  'grid',
  'rise volume',
  'fall volume',
  'rise wicks',
  'fall wicks',
  'rise',
  'fall',
  'reference',
  'labels',
  'last',
  'times',
  'note',
];

function surface(box: HTMLElement): { svg: Element; part(name: string): Element } {
  let svg = box.querySelector('svg') as Element | null;
  if (!svg) {
    svg = shape('svg', { class: 'chart', role: 'img' });
    for (const name of PARTS) {
      const isPath = /rise|fall|reference/.test(name);
      svg.append(shape(isPath ? 'path' : 'g', { class: name, 'data-part': name }));
    }
    svg.querySelector('.last')!.append(shape('rect', { class: 'tag', rx: 4 }), shape('text', { class: 'xc-tag' }));
    box.replaceChildren(svg);
  }
  const found = svg;
  return { svg, part: (name) => found.querySelector(`[data-part="${name}"]`)! };
}

let shown: ChartLayout | undefined;
let pointer: { x: number } | undefined;

const day = (t: number): string => new Date(t).toISOString().slice(0, 10);
const clock = localFormat('en-GB', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
const moment = localFormat('en-GB', {
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

const candles = (): ChartCandle[] => candlesOf(state.data, state.iv);

export function drawChart(): void {
  if (!state.data) return;
  const box = $('#xcChart');
  const { clientWidth, clientHeight } = box;
  const layout = chartLayout(candles(), num(state.data.summary.last), { width: clientWidth, height: clientHeight });
  shown = layout;
  const { width, height, plot, grid, rising, falling, last, times } = layout;
  const { svg, part } = surface(box);
  put(svg, { viewBox: `0 0 ${width} ${height}`, 'aria-label': `${state.symbol} chart` });
  place(
    part('grid'),
    'line',
    grid.map(({ y }) => ({ x1: 0, x2: plot, y1: y, y2: y })),
  );
  for (const [name, { wicks, bodies, volumes }] of [
    ['rise', rising],
    ['fall', falling],
  ] as const) {
    put(part(`${name} volume`), { d: volumes });
    put(part(`${name} wicks`), { d: wicks });
    put(part(name), { d: bodies });
  }
  put(part('reference'), { d: last ? `M0 ${last.y}H${plot}` : '' });
  place(
    part('labels'),
    'text',
    // Without any price the scale has none to name.
    layout.shown.length || last ? grid.map(({ y, label }) => ({ x: plot + 6, y: y + 4, text: label })) : [],
  );
  const [tag, price] = part('last').children as unknown as [Element, Element];
  put(part('last'), { visibility: last ? 'visible' : 'hidden' });
  if (last) {
    put(tag, { x: plot + 2, y: last.y - 9, width: CHART.right - 4, height: CHART.tag });
    put(price, { x: plot + 6, y: last.y + 4 });
    write(price, last.label);
  }
  place(
    part('times'),
    'text',
    times.map(({ x, t }) => ({ x, y: height - 6, text: state.iv === '1D' ? day(t).slice(5) : clock.format(t) })),
  );
  const note = layout.shown.length ? [] : [{ x: 12, y: 28, text: (bankingSecurity() && state.bankingError) || 'No trades yet' }];
  place(part('note'), 'text', note);
  readOut();
}

/** What the candle under the pointer says; it stays right while the chart moves on. */
function readOut(): void {
  const box = $('#xcChart').querySelector('svg')?.getBoundingClientRect();
  const candle = pointer && shown && box?.width ? candleAt(shown, ((pointer.x - box.left) * shown.width) / box.width) : undefined;
  write($('#xcOhlc'), candle ? wordsOf(candle) : '');
}

function wordsOf({ t, o, h, l, c, v }: ChartCandle): string {
  const when = state.iv === '1D' ? day(t) : moment.format(t).slice(0, 17);
  return [when, `O ${fmt(o)}`, `H ${fmt(h)}`, `L ${fmt(l)}`, `C ${fmt(c)}`, `V ${qty(v)}`].join('  ');
}

export function bindChart(): void {
  const box = $('#xcChart');
  box.addEventListener('pointermove', ({ clientX }) => {
    pointer = { x: clientX };
    readOut();
  });
  box.addEventListener('pointerleave', () => {
    pointer = undefined;
    readOut();
  });
  for (const button of $$('[data-iv]')) {
    button.addEventListener('click', () => {
      state.iv = button.dataset.iv as Interval;
      for (const one of $$('[data-iv]')) one.setAttribute('aria-pressed', String(one === button));
      drawChart();
    });
  }
  let resized: ReturnType<typeof setTimeout> | undefined;
  addEventListener('resize', () => {
    clearTimeout(resized);
    resized = setTimeout(drawChart, RESIZED_MS);
  });
}
