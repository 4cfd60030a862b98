// Draws a part of the page again without taking anything away from whoever uses it: an element that is still wanted stays the one it was,
// and with it what was typed, the focus, the pointer on it and the place in a scrolled list. Every screen with fields is drawn this way.
import { hear, heardBy } from './h.ts';
import { holdChoice } from './hold-choice.ts';

type Child = Node | string | number | false | null | undefined;
export type Children = (Child | Children)[];

const flat = (children: Children): (Node | string | number)[] =>
  children.flatMap((child) =>
    Array.isArray(child) ? flat(child) : child === null || child === undefined || child === false ? [] : [child],
  );

/** Buttons whose work runs stay as they are until it ends. */
export const working = new WeakSet<Element>();

/** Words that were put beside a field meanwhile stay there, and so do the marks of that field which name them. */
export const notes = new WeakSet<Node>();
export const noted = new WeakSet<Element>();

/**
 * Gives a node these children. Elements are told apart by `data-key` where they have one, else by their place. What stands in the
 * markup is brought over, and what `h` let it listen to: a listener therefore asks its event for the element (`currentTarget`), since
 * the one that it was written for may only have been the pattern. A field keeps what was typed in it; one that must start anew gets
 * another key.
 */
export function fill<Place extends Element>(place: Place, ...children: Children): Place {
  const wanted = flat(children).map((child) => (child instanceof Node ? child : document.createTextNode(String(child))));
  mendChildren(place, wanted);
  return place;
}

/** A part of the page with a life of its own, such as a form with a search in it. It is told what to show whenever the page is drawn. */
export interface Part<Shown = void> {
  node: HTMLElement;
  show?(shown: Shown): void;
}

interface Lasting {
  basis: readonly unknown[];
  build(): Part<unknown>;
  shown: unknown;
}
/** The places of parts in a drawing that is not in the page yet. */
const lastings = new WeakMap<Node, Lasting>();
const parts = new WeakMap<Element, Part<unknown> & Pick<Lasting, 'basis'>>();

/**
 * Stands for a part in what `fill` is given. It is built once and then only told what to show, as long as the page has it and nothing of
 * `basis` is another.
 */
export function lasting<Shown>(key: string, basis: readonly unknown[], build: () => Part<Shown>, shown?: Shown): HTMLElement {
  const place = document.createElement('div');
  Object.assign(place.dataset, { key, lasts: '' });
  lastings.set(place, { basis, build: build as () => Part<unknown>, shown });
  return place;
}

const isSamePart = (old: Node | null, { basis }: Lasting): old is HTMLElement => {
  const part = old instanceof HTMLElement ? parts.get(old) : undefined;
  return !!part && part.basis.length === basis.length && basis.every((value, place) => Object.is(value, part.basis[place]));
};

function buildPart(place: HTMLElement, { basis, build }: Lasting): HTMLElement {
  const part = build();
  part.node.dataset.key = place.dataset.key;
  parts.set(part.node, { ...part, basis });
  return part.node;
}

const showPart = (node: HTMLElement, { shown }: Lasting): void => parts.get(node)!.show?.(shown);

/** Builds the parts inside something that has come into the page. */
function buildWithin(node: Node): void {
  if (!(node instanceof Element)) return;
  for (const place of node.querySelectorAll<HTMLElement>('[data-lasts]')) {
    const wanted = lastings.get(place);
    if (!wanted) continue;
    const built = buildPart(place, wanted);
    place.replaceWith(built);
    buildWithin(built);
    showPart(built, wanted);
  }
}

/** The first of these siblings that a drawing made. */
function drawn(node: ChildNode | null): ChildNode | null {
  let at = node;
  while (at && notes.has(at)) at = at.nextSibling;
  return at;
}

const keyOf = (node: Node | null): string | undefined => (node instanceof HTMLElement ? node.dataset.key : undefined);
const isAlike = (old: Node, wanted: Node): boolean =>
  old.nodeName === wanted.nodeName &&
  (!(old instanceof Element) || ['id', 'name', 'type'].every((name) => old.getAttribute(name) === (wanted as Element).getAttribute(name)));

function mendChildren(parent: Element, wanted: readonly Node[], begins?: string): void {
  const giveChoiceBack = holdChoice(parent, begins);
  const keyed = new Map<string, Node>();
  const keys = new Set(wanted.map(keyOf));
  for (const node of [...parent.childNodes]) {
    const key = keyOf(node);
    if (key === undefined) continue;
    // Those that go leave first, so that those that stay need not move: whatever moves loses the focus.
    if (keys.has(key)) keyed.set(key, node);
    else node.remove();
  }
  let place = drawn(parent.firstChild);
  for (const one of wanted) {
    const key = keyOf(one);
    const old = key === undefined ? (keyOf(place) === undefined ? place : null) : (keyed.get(key) ?? null);
    const part = lastings.get(one);
    const next = part ? (isSamePart(old, part) ? old : buildPart(one as HTMLElement, part)) : one;
    if (old === next || (old && !part && isAlike(old, next))) {
      if (old === place) place = drawn(place.nextSibling);
      else parent.insertBefore(old, place);
      if (old !== next) mend(old, next);
    } else {
      if (old && old === place) {
        place = drawn(place.nextSibling);
        (old as ChildNode).remove();
      }
      parent.insertBefore(next, place);
      buildWithin(next);
    }
    if (part) showPart(next as HTMLElement, part);
  }
  while (place) {
    const next = drawn(place.nextSibling);
    place.remove();
    place = next;
  }
  giveChoiceBack();
}

function mend(old: Node, wanted: Node): void {
  if (!(old instanceof Element) || !(wanted instanceof Element)) {
    if (old.nodeValue !== wanted.nodeValue) old.nodeValue = wanted.nodeValue;
    return;
  }
  if (old === wanted || working.has(old) || old.hasAttribute('data-kept')) return;
  for (const { name } of [...old.attributes]) {
    if (!wanted.hasAttribute(name) && !(noted.has(old) && name.startsWith('aria-'))) old.removeAttribute(name);
  }
  for (const { name, value } of wanted.attributes) if (old.getAttribute(name) !== value) old.setAttribute(name, value);
  for (const type of new Set([...(heardBy.get(old)?.keys() ?? []), ...(heardBy.get(wanted)?.keys() ?? [])])) {
    hear(old, type, heardBy.get(wanted)?.get(type));
  }
  mendChildren(old, [...wanted.childNodes], wanted instanceof HTMLSelectElement ? wanted.value : undefined);
}
