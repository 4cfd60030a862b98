// Moving and sizing blocks under the pointer. One block, the guide lines and the page's height change with it; the rest is drawn when it
// is let go.
import { follow } from '#ui/gesture.ts';
import { $ } from '../dom.ts';
import { takeDropped } from '../dropped.ts';
import { hub } from '../hub.ts';
import { type DragMode, dragged, guideLines, snap, topmostAt } from '../rules/geometry.ts';
import { type Box, geo, type ShopBlock, walling } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { find, onCanvas, state, view } from '../working-record.ts';
import { arrange } from './arrangement.ts';
import {
  clearGuides,
  draw,
  fitHeight,
  followStage,
  nodeOf,
  onPage,
  pageScale,
  placeDragged,
  prepareGuides,
  select,
  showGuides,
} from './canvas.ts';
import { setDragging } from './drag-time.ts';

/** So near, in pixels of the screen, a block meets a line. */
const SNAP = 7;

let endDrag: (() => void) | undefined;

function dragBlock(press: PointerEvent, block: ShopBlock, mode: DragMode): void {
  const { x, y, w, h } = geo(block, state.screen);
  const start: Box = { x, y, w, h };
  const lines = guideLines(block, onCanvas(), view());
  const stage = $('#peStage');
  const { scrollTop } = stage;
  let hasMoved = false;
  let isDropped = false;
  // Its layer and those of the guide lines are made with the press, so that the first step is as quick as the others.
  nodeOf(block.id)?.classList.add('is-dragged');
  prepareGuides();
  const stop = follow(press, $('#peCanvas'), {
    move(drag) {
      const now = find(block.id);
      const node = nodeOf(block.id);
      // A wheel turned meanwhile brings the page along under the pointer.
      const by = { x: drag.x / pageScale(), y: (drag.y + stage.scrollTop - scrollTop) / pageScale() };
      if (!now || !node || isDropped || (!hasMoved && Math.abs(by.x) + Math.abs(by.y) < 1)) return;
      hasMoved = true;
      setDragging(true);
      dragged(now, start, by, mode, view());
      showGuides(snap(now, mode, lines, SNAP / pageScale(), view()));
      placeDragged(node, now);
      fitHeight();
    },
    end(_, isTaken) {
      endDrag = undefined;
      // A finger that the browser took for something else has moved nothing.
      if (hasMoved && isTaken && press.pointerType === 'touch') takeBack();
      setDragging(false);
      nodeOf(block.id)?.classList.remove('is-dragged');
      clearGuides();
      if (!hasMoved || isDropped) {
        draw();
        // A finger that holds a block gives no double click: a tap on the chosen one writes in it.
        if (press.pointerType === 'touch' && mode === 'move' && !isTaken && !isDropped) hub.writeWords?.();
        return;
      }
      arrange();
      changed();
    },
  });
  const takeBack = (): void => {
    isDropped = true;
    const now = find(block.id);
    if (now) Object.assign(geo(now, state.screen), start);
  };
  endDrag = () => {
    takeBack();
    stop();
  };
}

/** One finger moves the chosen block, which may cover the whole page; two scroll it. */
function scrollStage(press: PointerEvent): void {
  const stage = $('#peStage');
  const { scrollTop } = stage;
  follow(press, $('#peCanvas'), { move: ({ y }) => stage.scrollTo({ top: scrollTop - y }) });
}

/** The chosen block's handle shows through words that lie over it, and is pressed through them too. */
function isOnHandle({ clientX, clientY }: PointerEvent, front: ShopBlock): boolean {
  if (front.background || (front.type !== 'text' && front.type !== 'nav')) return false;
  const handle = nodeOf(state.selected)?.querySelector('.pe-handle')?.getBoundingClientRect();
  return !!handle && clientX >= handle.left && clientX <= handle.right && clientY >= handle.top && clientY <= handle.bottom;
}

const blockAt = (target: Element): ShopBlock | undefined => find(target.closest<HTMLElement>('.pe-block')?.dataset.id ?? '');

/** What is being written beside the page is taken in before another block is chosen. */
function takeWritingIn(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** So far, in pixels, a finger may stray and still tap. */
const TAP_SLACK = 10;

/** A finger may be about to scroll: only a tap chooses. */
function chooseByTap(press: PointerEvent, id = ''): void {
  follow(press, $('#peCanvas'), {
    slack: Number.POSITIVE_INFINITY,
    move() {},
    end({ x, y }, isTaken) {
      if (isTaken || Math.hypot(x, y) > TAP_SLACK || id === state.selected) return;
      takeWritingIn();
      select(id);
    },
  });
}

function pressed(press: PointerEvent): void {
  if (press.button !== 0) return;
  if (endDrag) {
    if (press.pointerType !== 'touch') return;
    endDrag();
    scrollStage(press);
    return;
  }
  const target = press.target as Element;
  const front = blockAt(target);
  const isSizing = !!target.closest('[data-handle]') || (!!front && isOnHandle(press, front));
  if (press.pointerType === 'touch' && !isSizing && (!front || front.id !== state.selected)) {
    chooseByTap(press, front?.id);
    return;
  }
  takeWritingIn();
  const block = isSizing ? find(state.selected) : front;
  if (!block) {
    if (state.selected) select('');
    return;
  }
  press.preventDefault();
  if (state.selected !== block.id) select(block.id);
  dragBlock(press, block, isSizing ? 'size' : 'move');
}

async function dropped(drop: DragEvent): Promise<void> {
  if (!drop.dataTransfer?.types.includes('Files')) return;
  const at = onPage(drop.clientX, drop.clientY);
  const front = at && topmostAt(state.page.blocks, state.screen, at);
  const files = await takeDropped(drop);
  if (files.length === 0) return;
  if (!front || !walling(front)) return hub.upload?.(files);
  select(front.id);
  if (await hub.wallFolder?.(front)) await hub.upload?.(files, front);
}

export function bindCanvas(): void {
  hub.draw = draw;
  const canvas = $('#peCanvas');
  canvas.addEventListener('pointerdown', pressed);
  // A finger that holds a block doesn't scroll, whatever lies over the block.
  canvas.addEventListener('touchstart', (touch) => endDrag && touch.preventDefault(), { passive: false });
  // The Tab key goes from block to block, and the arrows then move the one that it reached.
  canvas.addEventListener('focusin', ({ target }) => {
    const { id = '' } = (target as HTMLElement).dataset;
    if (id !== state.selected && (target as Element).matches('.pe-block:focus-visible')) select(id);
  });
  canvas.addEventListener('dragover', (event) => {
    if (!event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
  });
  canvas.addEventListener('drop', (drop) => void dropped(drop));
  followStage();
}
