// Draws a part of the page again without taking anything away from whoever uses it: an element that is still wanted stays the one it was,
// and with it what was typed, the focus, the pointer on it and the place in a scrolled list. Every screen with fields is drawn this way.
import { hear, heardBy } from './h.ts';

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
 * markup is brought over, and what `h` let it listen to. A field keeps what was typed in it; one that must start anew gets another key.
 */
export function fill<Place extends Element>(place: Place, ...children: Children): Place {
  const wanted = flat(children).map((child) => (child instanceof Node ? child : document.createTextNode(String(child))));
  mendChildren(place, wanted);
  return place;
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

function mendChildren(parent: Element, wanted: readonly Node[]): void {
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
  for (const next of wanted) {
    const key = keyOf(next);
    const old = key === undefined ? (keyOf(place) === undefined ? place : null) : (keyed.get(key) ?? null);
    if (old && isAlike(old, next)) {
      if (old === place) place = drawn(place.nextSibling);
      else parent.insertBefore(old, place);
      mend(old, next);
    } else {
      if (old && old === place) {
        place = drawn(place.nextSibling);
        (old as ChildNode).remove();
      }
      parent.insertBefore(next, place);
    }
  }
  while (place) {
    const next = drawn(place.nextSibling);
    place.remove();
    place = next;
  }
}

function mend(old: Node, wanted: Node): void {
  if (!(old instanceof Element) || !(wanted instanceof Element)) {
    if (old.nodeValue !== wanted.nodeValue) old.nodeValue = wanted.nodeValue;
    return;
  }
  if (working.has(old) || old.hasAttribute('data-kept')) return;
  for (const { name } of [...old.attributes]) {
    if (!wanted.hasAttribute(name) && !(noted.has(old) && name.startsWith('aria-'))) old.removeAttribute(name);
  }
  for (const { name, value } of wanted.attributes) if (old.getAttribute(name) !== value) old.setAttribute(name, value);
  for (const type of new Set([...(heardBy.get(old)?.keys() ?? []), ...(heardBy.get(wanted)?.keys() ?? [])])) {
    hear(old, type, heardBy.get(wanted)?.get(type));
  }
  mendChildren(old, [...wanted.childNodes]);
}
