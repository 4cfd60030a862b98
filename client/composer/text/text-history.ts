// What was done to the text, so that it can be taken back. The browsers' own undo knows only what they did by themselves: once a tool
// has moved a picture or a line, it would put words into wrong places.

import { isControl } from '../pictures/picture-box.ts';

type Change =
  | { target: CharacterData; text: string }
  | { target: Element; name: string; value: string | null }
  | {
      target: Node;
      added: Node[];
      removed: Node[];
      before: Node | null;
      after: Node | null;
      /** Where the removed ones went, if nobody heard of it: each with its parent and what follows it there. */
      aside?: (readonly [Node, ParentNode, Node | null])[];
    };

type Place = [anchor: Node, anchorOffset: number, focus: Node, focusOffset: number];

interface Step {
  changes: Change[];
  /** Where somebody wrote before it, and after it. */
  from?: Place;
  to?: Place;
  at: number;
}

/** Of an element's looks only what is sent. */
const ATTRIBUTES = ['style', 'href', 'color', 'face', 'size', 'data-wrap', 'data-side'];
/** What follows within this time is more of the same: letters of a word, or a picture being drawn larger. */
const PAUSE_MS = 1000;
const MOST_STEPS = 200;

let followed: ReadonlySet<Node> = new Set();
let observer: MutationObserver | undefined;
let steps: Step[] = [];
let undone: Step[] = [];
let place: Place | undefined;
/** Words that are dragged leave their place first, and what is pasted gets its looks: what comes in the same turn is the same step. */
let goesOn = false;

function placeNow(): Place | undefined {
  const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection()!;
  return anchorNode && focusNode ? [anchorNode, anchorOffset, focusNode, focusOffset] : undefined;
}

function changeOf({
  type,
  target,
  oldValue,
  attributeName,
  addedNodes,
  removedNodes,
  previousSibling,
  nextSibling,
}: MutationRecord): Change {
  if (type === 'characterData') return { target: target as CharacterData, text: oldValue! };
  if (type === 'attributes') return { target: target as Element, name: attributeName!, value: oldValue };
  return { target, added: [...addedNodes], removed: [...removedNodes], before: previousSibling, after: nextSibling };
}

/** Turns a change round: undone it can be done again. */
function turn(change: Change): void {
  const { target } = change;
  if ('text' in change) {
    const { data } = change.target;
    change.target.data = change.text;
    change.text = data;
  } else if ('name' in change) {
    const value = change.target.getAttribute(change.name);
    if (change.value === null) change.target.removeAttribute(change.name);
    else change.target.setAttribute(change.name, change.value);
    change.value = value;
  } else {
    const { added, removed, before, after, aside = [] } = change;
    for (const node of added) if (node.parentNode === target) target.removeChild(node);
    for (const [node, parent, next] of aside) parent.insertBefore(node, next);
    // Firefox moves words into a paragraph that isn't in the text yet, and nobody hears of it. Done again, it must hold them.
    const moved = removed.toReversed().flatMap((node) => (node.parentNode ? [[node, node.parentNode, node.nextSibling] as const] : []));
    const next = after?.parentNode === target ? after : before?.parentNode === target ? before.nextSibling : null;
    for (const node of removed) target.insertBefore(node, next);
    Object.assign(change, { added: removed, removed: added, aside: moved });
  }
}

/** The step holds already how things were before this change. */
function includes(step: Step, change: Change): boolean {
  if (!('text' in change || 'name' in change)) return false;
  return step.changes.some((known) => {
    if ('added' in known) return known.added.includes(change.target);
    if (known.target !== change.target) return false;
    // Letters that were written and letters that were deleted are taken back one after the other.
    if ('text' in known && 'text' in change) return grew(known) === grew(change);
    return 'name' in known && 'name' in change && known.name === change.name;
  });
}
const grew = ({ target, text }: { target: CharacterData; text: string }): boolean => target.length > text.length;

/** How a whole part looks is the message's business, and how a control does nobody's. */
const isSent = (element: Element): boolean => !followed.has(element) && !isControl(element);

function take(records: readonly MutationRecord[]): void {
  const changes = records.filter(({ type, target }) => type !== 'attributes' || isSent(target as Element)).map(changeOf);
  if (changes.length === 0) return;
  const now = performance.now();
  const last = steps.at(-1);
  const to = placeNow();
  undone = [];
  if (last && goesOn) {
    last.changes.push(...changes);
    last.to = to;
  } else if (last && now - last.at < PAUSE_MS && changes.every((change) => includes(last, change))) Object.assign(last, { at: now, to });
  else steps = [...steps.slice(1 - MOST_STEPS), { changes, from: place, to, at: now }];
  place = to;
}

/** Follows what is done to these parts of the page, by whomever. */
export function followText(parts: readonly HTMLElement[]): void {
  followed = new Set(parts);
  observer = new MutationObserver(take);
  for (const part of parts) {
    observer.observe(part, {
      subtree: true,
      childList: true,
      characterDataOldValue: true,
      attributeOldValue: true,
      attributeFilter: ATTRIBUTES,
    });
  }
  const early = { capture: true };
  document.addEventListener(
    'input',
    (event) => {
      const { inputType } = event as InputEvent;
      const isDragged = inputType === 'deleteByDrag';
      if (!isDragged && !inputType?.startsWith('insertFrom')) return;
      const last = steps.at(-1);
      if (last && isDragged) last.at = 0;
      take(observer!.takeRecords());
      goesOn = true;
      setTimeout(() => {
        goesOn = false;
      });
    },
    early,
  );
  const notePlace = (): void => {
    place = placeNow();
  };
  document.addEventListener('selectionchange', notePlace);
  // The browser tells of a moved caret a moment late.
  document.addEventListener('keydown', notePlace, early);
}

/** Changes something that nobody wrote, such as the signature while it is laid out beside the message. */
export function withoutStep(change: () => void): void {
  take(observer?.takeRecords() ?? []);
  change();
  observer?.takeRecords();
}

/** Another text begins. */
export function forgetTextSteps(): void {
  observer?.takeRecords();
  steps = [];
  undone = [];
}

/** Takes the last step back, or does it again. False when there is none. */
export function stepThroughText(way: 'back' | 'again'): boolean {
  take(observer?.takeRecords() ?? []);
  const [from, to] = way === 'back' ? [steps, undone] : [undone, steps];
  const step = from.pop();
  if (!step) return false;
  for (const change of way === 'back' ? step.changes.toReversed() : step.changes) turn(change);
  observer?.takeRecords();
  to.push({ ...step, at: 0 });
  const wanted = way === 'back' ? step.from : step.to;
  if (wanted?.[0].isConnected && wanted[2].isConnected) {
    const [anchor, anchorOffset, focus, focusOffset] = wanted;
    getSelection()?.setBaseAndExtent(anchor, Math.min(anchorOffset, lengthOf(anchor)), focus, Math.min(focusOffset, lengthOf(focus)));
  }
  return true;
}

const lengthOf = (node: Node): number => (node instanceof CharacterData ? node.length : node.childNodes.length);
