// Dragging onto the page from beside it: tools, the repository's pictures and documents, what waits on the scratchpad.
import { type Drag, follow } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { middleInSight, onPage } from './canvas.ts';

interface DropTargets {
  /** Let go on the page, or pressed without moving: then in the middle of what is in sight. */
  make(x: number, y: number): void;
  /** Let go on the assistant's field. */
  ai?(): void;
  /** Let go on a folder of the repository. */
  folder?(id: string): void;
}

/** So far a press may stray and still be a click. */
const SLACK = 4;
const GHOST_OFFSET = 8;
/** A second press so soon, in milliseconds, is the first one's double. */
const DOUBLE_PRESS = 400;

const isEditing = (event: Event): boolean => !!(event.target as Element).closest('[data-edit]');

/** Browsers move a finger's press to a small control near it. What lies right under the finger counts. */
function isOnControl(press: PointerEvent): boolean {
  if (!isEditing(press)) return false;
  if (document.elementFromPoint(press.clientX, press.clientY)?.closest('[data-edit]')) return true;
  // The click that follows is not the control's either.
  const stop = (click: Event): void => {
    click.preventDefault();
    click.stopPropagation();
  };
  const control = press.target as Element;
  control.addEventListener('click', stop, { capture: true, once: true });
  addEventListener('pointerdown', () => control.removeEventListener('click', stop, { capture: true }), { capture: true, once: true });
  return false;
}

/** What lies over the page gives way, so that what is put there is seen. */
function showPage(): void {
  hub.showLarge?.(false);
  for (const panel of $('#pe').querySelectorAll<HTMLElement>(':popover-open')) panel.hidePopover();
}

function place({ make }: DropTargets, at: { x: number; y: number } | undefined): void {
  if (!at) return;
  showPage();
  make(at.x, at.y);
}

const underPointer = ({ clientX, clientY }: PointerEvent): { ai: boolean; folder: HTMLElement | undefined } => {
  const under = document.elementFromPoint(clientX, clientY);
  return { ai: !!under?.closest('#peAi'), folder: under?.closest<HTMLElement>('[data-pe-folder]') ?? undefined };
};

function markTargets(over: { ai: boolean; folder: HTMLElement | undefined }): void {
  $('#peAi').classList.toggle('is-over', over.ai);
  for (const folder of document.querySelectorAll('[data-pe-folder]')) folder.classList.toggle('is-over', folder === over.folder);
}

/** Browsers tell a finger's first steps before they take it to scroll what the node lies in. */
function isScrolling(node: HTMLElement, { x, y, event }: Drag): boolean {
  if (event.pointerType !== 'touch') return false;
  const isSideways = Math.abs(x) > Math.abs(y);
  return getComputedStyle(node).touchAction === (isSideways ? 'pan-x' : 'pan-y');
}

const NOWHERE = { ai: false, folder: undefined };

/** Where the assistant's field is put away, as on a phone, it comes for what can be let go on it. */
function offerField(isOffered: boolean): void {
  $('#peProperties').classList.toggle('is-offered', isOffered && !$('#peAi').checkVisibility());
}

/** Makes a node draggable onto the page. */
export function draggable(node: HTMLElement, targets: DropTargets): void {
  const { ai, folder } = targets;
  let clickedAt = Number.NEGATIVE_INFINITY;
  node.addEventListener('pointerdown', (press) => {
    if (press.button !== 0 || isOnControl(press)) return;
    press.preventDefault();
    // What is being written elsewhere is taken in first.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const ghost = h('div', { class: 'pe-tool pe-ghost' }, node.dataset.ghost || node.textContent.trim() || node.title);
    const offered = (event: PointerEvent): typeof NOWHERE | ReturnType<typeof underPointer> => {
      const over = underPointer(event);
      return { ai: over.ai && !!ai, folder: folder && over.folder };
    };
    let hasScrolled = false;
    // The node itself may be drawn anew meanwhile, as when the repository goes back to its column.
    follow(press, $('#pe'), {
      slack: SLACK,
      move(drag) {
        const { event } = drag;
        if (!ghost.isConnected) {
          hasScrolled = isScrolling(node, drag);
          if (hasScrolled) return;
          document.body.append(ghost);
          showPage();
          offerField(!!ai);
        }
        ghost.style.translate = `${event.clientX + GHOST_OFFSET}px ${event.clientY + GHOST_OFFSET}px`;
        markTargets(offered(event));
      },
      end({ event }, isTaken) {
        const wasDragged = ghost.isConnected;
        const over = wasDragged ? offered(event) : NOWHERE;
        ghost.remove();
        markTargets(NOWHERE);
        offerField(false);
        // A finger that scrolls the tools or the tiles makes nothing.
        if (isTaken || hasScrolled) return;
        if (!wasDragged) {
          const isDouble = event.timeStamp - clickedAt < DOUBLE_PRESS;
          clickedAt = event.timeStamp;
          if (isDouble) return;
        }
        if (over.folder) folder!(over.folder.dataset.peFolder!);
        else if (over.ai) ai!();
        else place(targets, wasDragged ? onPage(event.clientX, event.clientY) : middleInSight());
      },
    });
  });
  // Presses that come without a pointer, as from a screen reader. It also tells browsers that a finger means this node and not a tick near it.
  node.addEventListener('click', (event) => {
    if (event.detail === 0 && !isEditing(event)) place(targets, middleInSight());
  });
  node.addEventListener('keydown', (event) => {
    if ((event.key !== 'Enter' && event.key !== ' ') || isEditing(event)) return;
    event.preventDefault();
    if (!event.repeat) place(targets, middleInSight());
  });
}
