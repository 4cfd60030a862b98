// Somebody's face, the same wherever they stand: their picture where one is known, else the letters of their name.
import { shownPicture } from '#contacts/rules/shown-picture.ts';
import { h } from '#ui/h.ts';
import { orStandIn } from '../files/second-try.ts';
import { avatarTone, initials } from '../rules/initials.ts';

interface Shown {
  name?: string;
  /** Finds their picture, now or once it is known. */
  address?: string;
  /** The picture, where whoever draws knows it. */
  face?: string;
}

/** A page that knows people's pictures finds them here, by address. */
export const knownFaces: { at?(address: string): string } = {};

const shown = new WeakMap<Element, Shown>();

export function showAvatar(node: HTMLElement, person: Shown): void {
  const { name = '', address = '' } = person;
  // Whoever sent an address of elsewhere would learn who looks at it, and when.
  const face = shownPicture(person.face ?? ((address && knownFaces.at?.(address)) || ''));
  shown.set(node, person);
  node.dataset.tone = avatarTone(name || address);
  const letters = initials(name || address);
  node.replaceChildren(face ? orStandIn(h('img', { src: face, alt: '', loading: 'lazy' }), new Text(letters)) : letters);
}

export function avatar(person: string | Shown | undefined): HTMLElement {
  const node = h('span', { class: 'avatar', 'aria-hidden': 'true' });
  showAvatar(node, typeof person === 'object' ? person : { name: person });
  return node;
}

/** People's pictures became known, or others were chosen. */
export function showFacesAgain(): void {
  for (const node of document.querySelectorAll<HTMLElement>('.avatar')) {
    const person = shown.get(node);
    if (!person?.address || person.face !== undefined) continue;
    const now = node.querySelector('img')?.getAttribute('src') ?? '';
    if (now !== shownPicture(knownFaces.at?.(person.address))) showAvatar(node, person);
  }
}
