// The page being designed, at the scale that fits it. A drawing touches only what changed, so that a page of hundreds of blocks answers
// as quickly as an empty one.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { browsing, loading, pagePictures } from '../pictures.ts';
import { LIGHT_INK } from '../rules/content.ts';
import { canvasHeight, darkColour, type Guide, homeMark, onDark, pageEnd } from '../rules/geometry.ts';
import { geo, type ShopBlock } from '../rules/record.ts';
import { FIRST_SCREEN } from '../rules/screen-rule.ts';
import { onCanvas, state, view } from '../working-record.ts';
import { ensureScreen } from './arrangement.ts';
import { blockNode, contentMark } from './block-node.ts';
import { isDragged } from './drag-time.ts';

const STAGE_EDGE = 32;

/** Pixels of the screen for each unit of the page. */
let scale = 1;
export const pageScale = (): number => scale;

let background = '';

/** Read when the stage changes its size, so that no drawing makes the browser lay the page out first. */
let stageWidth = 0;

/** Lets the page's scale follow its stage. */
export function followStage(): void {
  const stage = $('#peStage');
  new ResizeObserver(() => {
    if (stage.clientWidth === stageWidth) return;
    stageWidth = stage.clientWidth;
    draw();
  }).observe(stage);
}

const blocksLayer = (): HTMLElement => $('#peCanvas .pe-blocks')!;
const marksLayer = (): HTMLElement => $('#peCanvas .pe-marks')!;
export const nodeOf = (id: string): HTMLElement | undefined => drawnNodes.get(id);
const drawnNodes = new Map<string, HTMLElement>();

/** Draws the page, then what stands beside it. */
export function draw(): void {
  ensureScreen();
  const { width } = view();
  stageWidth ||= $('#peStage').clientWidth;
  scale = Math.min(1, (stageWidth - STAGE_EDGE) / width);
  const canvas = $('#peCanvas');
  canvas.style.width = `${width * scale}px`;
  canvas.style.setProperty('--pe-scale', String(scale));
  canvas.style.setProperty('--pe-width', `${width}px`);
  fitHeight();
  drawBelow(width);
  drawBackground();
  drawBlocks();
  drawMarks();
  markCut();
  drawBeside();
}

function drawBeside(): void {
  markChosen();
  hub.drawScratchpad?.();
  hub.drawProps?.();
  hub.markTicks?.();
}

/** Chooses a block; the empty id for none. Nothing on the page changes with it but the frame around the block. */
export function select(id: string): void {
  state.selected = id;
  drawBeside();
}

/** The node stays the same: a finger that chose it goes on to drag it. */
function markChosen(): void {
  const node = drawnNodes.get(state.selected);
  const before = blocksLayer().querySelector('.pe-block.is-on');
  if (before === node) return;
  before?.classList.remove('is-on');
  before?.setAttribute('aria-selected', 'false');
  before?.querySelector(':scope > .pe-handle')?.remove();
  node?.classList.add('is-on');
  node?.setAttribute('aria-selected', 'true');
  node?.append(h('span', { class: 'pe-handle', title: 'Size', dataset: { handle: '1' } }));
}

let fitted = 0;

export function fitHeight(): void {
  const height = canvasHeight(state.page.blocks, state.screen) * scale;
  // Under a block that is dragged up from the page's end, a shorter page would scroll away.
  if (height === fitted || (height < fitted && isDragged())) return;
  fitted = height;
  $('#peCanvas').style.height = `${height}px`;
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
  if (colour !== background) {
    background = colour;
    $('#peCanvas').style.backgroundColor = colour;
    $('#peBelow').style.backgroundColor = colour;
    $('#peBelow').classList.toggle('is-dark', darkColour(colour));
  }
  if (backdrop !== shownBackdrop) showBackdrop(backdrop);
}

let shownBackdrop = '';
let backdropPicture: HTMLImageElement | undefined;

/** Nobody hears that a background was lost on the line: a picture beside it does, and asks again. */
function showBackdrop(path: string): void {
  shownBackdrop = path;
  backdropPicture?.remove();
  backdropPicture = undefined;
  const { style } = $('#peCanvas');
  style.backgroundImage = '';
  if (!path) return;
  const picture = loading(encodeURI(browsing(path, 1280)));
  backdropPicture = picture;
  picture.hidden = true;
  picture.addEventListener('load', () => {
    if (picture === backdropPicture) style.backgroundImage = `url("${picture.src}")`;
  });
  $('#peCanvas').append(picture);
}

function drawBlocks(): void {
  const layer = blocksLayer();
  const blocks = onCanvas();
  const next = new Map(blocks.map((block) => [block.id, contentMark(block)]));
  drawnNodes.clear();
  drawList(layer, blocks, {
    key: ({ id }) => id,
    mark: ({ id }) => next.get(id)!,
    draw(block, old) {
      if (old) pagePictures.replace(old);
      return blockNode(block);
    },
  });
  pagePictures.done();
  const light = onDark(state.page, view());
  let node = layer.firstElementChild as HTMLElement | null;
  for (const block of blocks) {
    drawnNodes.set(block.id, node!);
    place(node!, block, light.has(block));
    node = node!.nextElementSibling as HTMLElement | null;
  }
}

const placed = new WeakMap<HTMLElement, string>();
/** Where a node was placed last: what moves it is told from there. */
const origins = new WeakMap<HTMLElement, { x: number; y: number }>();

/**
 * Places a node while it is dragged. Moved from where it was drawn instead of placed anew, it costs the browser neither a layout nor a
 * painting of the page around it.
 */
export function placeDragged(node: HTMLElement, block: ShopBlock): void {
  const { x, y, w, h: high } = geo(block, state.screen);
  const { style } = node;
  const origin = origins.get(node) ?? { x, y };
  style.translate = `${(x - origin.x) * scale}px ${(y - origin.y) * scale}px`;
  style.width = `${w * scale}px`;
  style.setProperty('--w', String(w));
  style.height = `${high * scale}px`;
  placed.delete(node);
}

/** Sets a node's box from its block. */
function place(node: HTMLElement, block: ShopBlock, isOnDark: boolean): void {
  const { x, y, w, h: high } = geo(block, state.screen);
  const { z, background: colour } = block;
  const next = `${x} ${y} ${w} ${high} ${z} ${colour} ${isOnDark} ${scale}`;
  if (placed.get(node) === next) return;
  placed.set(node, next);
  origins.set(node, { x, y });
  uncut.add(node);
  const { style } = node;
  style.translate = '';
  style.left = `${x * scale}px`;
  style.top = `${y * scale}px`;
  style.width = `${w * scale}px`;
  style.setProperty('--w', String(w));
  style.height = `${high * scale}px`;
  style.zIndex = String(z);
  style.background = colour;
  style.color = isOnDark ? LIGHT_INK : '';
}

/** The lines that a dragged block meets now: made once for a drag and then only moved. */
const guides = new Map<Guide['axis'], { node: HTMLElement; at: number | undefined }>();

export function prepareGuides(): void {
  for (const axis of ['v', 'h'] as const) {
    const node = h('div', { class: `pe-guide is-${axis}` });
    $('#peCanvas').append(node);
    guides.set(axis, { node, at: undefined });
  }
}

/** Moves the guide lines to where the dragged block meets them. Nothing of the page is painted for it. */
export function showGuides(met: Guide[]): void {
  for (const [axis, guide] of guides) {
    const at = met.find((one) => one.axis === axis)?.at;
    if (at === guide.at) continue;
    guide.at = at;
    guide.node.style.opacity = at === undefined ? '0' : '1';
    if (at !== undefined) guide.node.style.transform = axis === 'v' ? `translateX(${at * scale}px)` : `translateY(${at * scale}px)`;
  }
}

export function clearGuides(): void {
  for (const { node } of guides.values()) node.remove();
  guides.clear();
}

function fold(at: number, words: string): HTMLElement {
  const drawn = h('div', { class: 'pe-fold' }, h('span', {}, words));
  drawn.style.top = `${at * scale}px`;
  return drawn;
}

function drawMarks(): void {
  const { screen, page } = state;
  const home = homeMark(page, view());
  const mark = home && h('div', { class: `pe-home${home.isDark ? ' is-dark' : ''}` }, icon('i-house'));
  if (mark) Object.assign(mark.style, { left: `${home.x * scale}px`, top: `${home.y * scale}px` });
  marksLayer().replaceChildren(
    ...(screen ? [fold(FIRST_SCREEN[screen], 'End of the first screen')] : []),
    fold(pageEnd(page.blocks, screen), 'End of the page'),
    ...(mark ? [mark] : []),
    ...(state.saved && page.blocks.length === 0 ? [h('p', { class: 'pe-hint' }, 'Drag a tool or a picture here')] : []),
  );
}

let cutCheck = 0;
/** Blocks that changed since their words were last looked at. */
const uncut = new Set<HTMLElement>();

/** Marks the texts whose words do not fit their block, before a visitor sees half a line. */
function markCut(): void {
  cancelAnimationFrame(cutCheck);
  cutCheck = requestAnimationFrame(() => {
    const nodes = [...uncut].filter((node) => node.isConnected);
    uncut.clear();
    const cut = nodes.map((node) => (node.querySelector<HTMLElement>(':scope > .sp-say')?.offsetHeight ?? 0) > node.clientHeight + 2);
    nodes.forEach((node, index) => void node.classList.toggle('is-cut', cut[index]));
    if (document.fonts.status === 'loading') void document.fonts.ready.then(markAllCut);
  });
}

function markAllCut(): void {
  for (const node of drawnNodes.values()) uncut.add(node);
  markCut();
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
