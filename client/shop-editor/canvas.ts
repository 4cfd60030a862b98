// The page being designed, at the scale that fits it. A drawing touches only what changed, so that a page of hundreds of blocks answers
// as quickly as an empty one.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { ensureScreen } from './arrangement.ts';
import { blockNode, contentMark } from './block-node.ts';
import { $ } from './dom.ts';
import { hub } from './hub.ts';
import { browsing, pagePictures } from './pictures.ts';
import { canvasHeight, darkColour, type Guide, homeMark, pageEnd } from './rules/geometry.ts';
import { geo, type ShopBlock } from './rules/record.ts';
import { FIRST_SCREEN } from './rules/screen-rule.ts';
import { onCanvas, state, view } from './working-record.ts';

const STAGE_EDGE = 32;

/** Pixels of the screen for each unit of the page. */
let scale = 1;
export const pageScale = (): number => scale;

let background = '';
let guides: Guide[] = [];

const blocksLayer = (): HTMLElement => $('#peCanvas .pe-blocks')!;
const marksLayer = (): HTMLElement => $('#peCanvas .pe-marks')!;
export const nodeOf = (id: string): HTMLElement | undefined => drawnNodes.get(id);
const drawnNodes = new Map<string, HTMLElement>();

/** Draws the page, then what stands beside it. */
export function draw(): void {
  ensureScreen();
  const { width } = view();
  scale = Math.min(1, ($('#peStage').clientWidth - STAGE_EDGE) / width);
  const canvas = $('#peCanvas');
  canvas.style.width = `${width * scale}px`;
  canvas.style.setProperty('--pe-scale', String(scale));
  fitHeight();
  drawBelow(width);
  drawBackground();
  drawBlocks();
  drawMarks();
  markCut();
  hub.drawScratchpad?.();
  hub.drawProps?.();
  hub.markTicks?.();
}

export function select(id: string): void {
  state.selected = id;
  draw();
}

export function fitHeight(): void {
  $('#peCanvas').style.height = `${canvasHeight(state.page.blocks, state.screen) * scale}px`;
}

function drawBelow(width: number): void {
  const below = $('#peBelow');
  below.style.width = `${width}px`;
  below.style.zoom = String(scale);
  below.style.setProperty('--pe-gutter', `${Math.min(40, Math.max(16, width * 0.04))}px`);
  below.classList.toggle('is-phone', width <= 700);
}

/** Set again only when it changed, so that no drawing asks for its picture anew. */
function drawBackground(): void {
  const { background: colour, backdrop = '' } = state.page;
  const next = `${colour} ${backdrop}`;
  if (next === background) return;
  background = next;
  const { style } = $('#peCanvas');
  style.backgroundColor = colour;
  style.backgroundImage = backdrop ? `url("${encodeURI(browsing(backdrop, 1280))}")` : '';
  $('#peBelow').classList.toggle('is-dark', darkColour(colour));
}

const marks = new Map<string, string>();

function drawBlocks(): void {
  const layer = blocksLayer();
  const blocks = onCanvas();
  const next = new Map(blocks.map((block) => [block.id, contentMark(block)]));
  // First what stays: a picture that it shows is not taken for another block.
  for (const [id, node] of drawnNodes) if (marks.get(id) === next.get(id)) pagePictures.leave(node);
  drawnNodes.clear();
  drawList(layer, blocks, { key: ({ id }) => id, mark: ({ id }) => next.get(id)!, draw: blockNode });
  pagePictures.done();
  marks.clear();
  let node = layer.firstElementChild as HTMLElement | null;
  for (const block of blocks) {
    marks.set(block.id, next.get(block.id)!);
    drawnNodes.set(block.id, node!);
    place(node!, block);
    node = node!.nextElementSibling as HTMLElement | null;
  }
}

const placed = new WeakMap<HTMLElement, string>();

/** Sets a node's box from its block. */
export function place(node: HTMLElement, block: ShopBlock): void {
  const { x, y, w, h: high } = geo(block, state.screen);
  const { z, background: colour } = block;
  const next = `${x} ${y} ${w} ${high} ${z} ${colour} ${scale}`;
  if (placed.get(node) === next) return;
  placed.set(node, next);
  const { style } = node;
  style.left = `${x * scale}px`;
  style.top = `${y * scale}px`;
  style.width = `${w * scale}px`;
  style.height = `${high * scale}px`;
  style.zIndex = String(z);
  style.background = colour;
}

const line = (className: string, axis: 'left' | 'top', at: number, words = ''): HTMLElement => {
  const drawn = h('div', { class: className }, words && h('span', {}, words));
  drawn.style[axis] = `${at * scale}px`;
  return drawn;
};

const guideLine = ({ axis, at }: Guide): HTMLElement => line(`pe-guide is-${axis}`, axis === 'v' ? 'left' : 'top', at);

export function showGuides(met: Guide[]): void {
  if (guides.length === 0 && met.length === 0) return;
  guides = met;
  for (const old of marksLayer().querySelectorAll('.pe-guide')) old.remove();
  marksLayer().prepend(...guides.map(guideLine));
}

function drawMarks(): void {
  const { screen, page } = state;
  const home = homeMark(page, view());
  const mark = home && h('div', { class: `pe-home${home.isDark ? ' is-dark' : ''}` }, icon('i-house'));
  if (mark) Object.assign(mark.style, { left: `${home.x * scale}px`, top: `${home.y * scale}px` });
  marksLayer().replaceChildren(
    ...guides.map(guideLine),
    ...(screen ? [line('pe-fold', 'top', FIRST_SCREEN[screen], 'End of the first screen')] : []),
    line('pe-fold', 'top', pageEnd(page.blocks, screen), 'End of the page'),
    ...(mark ? [mark] : []),
  );
}

let cutCheck = 0;

/** Marks the texts whose words do not fit their block, before a visitor sees half a line. */
function markCut(): void {
  cancelAnimationFrame(cutCheck);
  cutCheck = requestAnimationFrame(() => {
    const texts = [...blocksLayer().querySelectorAll<HTMLElement>(':scope > .pe-block > .pe-say')];
    const cut = texts.map((text) => text.offsetHeight > text.parentElement!.clientHeight + 2);
    texts.forEach((text, index) => void text.parentElement!.classList.toggle('is-cut', cut[index]));
    if (document.fonts.status === 'loading') void document.fonts.ready.then(markCut);
  });
}

/** The point of the page under a point of the window; undefined outside the page. */
export function onPage(clientX: number, clientY: number): { x: number; y: number } | undefined {
  const { left, top, right, bottom } = $('#peCanvas').getBoundingClientRect();
  if (clientX < left || clientX > right || clientY < top || clientY > bottom) return undefined;
  return { x: (clientX - left) / scale, y: (clientY - top) / scale };
}

/** The middle of the part of the page that is in sight. */
export function middleInSight(): { x: number; y: number } {
  const stage = $('#peStage');
  return { x: view().width / 2, y: (stage.scrollTop + stage.clientHeight / 2) / scale };
}
