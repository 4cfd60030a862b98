// What was typed on cards and could not be saved while another one was open, or before the page ended. It stands there when they are opened
// again in this tab.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import type { OpenCard } from './open-card.ts';
import type { Contact, StoredContact } from './rules/contact.ts';
import type { ContactFields } from './rules/edited-contact.ts';
import { state } from './state.ts';

/** What stands in the form and is not saved, beside what the card said there when somebody wrote it. */
export interface Writing {
  typed: Partial<ContactFields>;
  over: Partial<Contact>;
  mailbox?: string;
}

const TYPED = 'zunt-contact-typed:';
/** The places in which something waits. */
const unsaved = new Set<string>();
export const isAnyKept = (): boolean => unsaved.size > 0;

/** Nothing is kept there any more without `written`. */
export function keepWriting(place: string, written: Writing | undefined): void {
  rememberForTab(TYPED + place, written && JSON.stringify(written));
  if (written) unsaved.add(place);
  else unsaved.delete(place);
}

/** What waits there. */
export function keptWriting(place: string): Writing | undefined {
  const left = JSON.parse(recallForTab(TYPED + place) ?? 'null');
  if (!left) return undefined;
  // Older pages kept the typed fields alone.
  return left.typed ? left : { typed: left, over: {} };
}

/** The browser keeps nothing for this page. */
export const isAnyLost = (): boolean => [...unsaved].some((place) => recallForTab(TYPED + place) === null);

/** Several people may have one mailbox, and one device. Somebody who is to get a card is known by their address. */
const placeOf = (profile: string, contact?: Partial<StoredContact>): string =>
  `${state.identity?.id} ${profile} ${contact?.id || (contact?.emails?.[0]?.value ?? '')}`;
/** As many new cards can wait, one after the other, and a card can be opened again while it is saved. */
const MOST_PLACES = 9;

/** The first place in which something waits for this card; else the first one that is free. Cards that are being saved have theirs. */
export function placeFor(profile: string, contact: StoredContact | undefined, saving: ReadonlySet<OpenCard>): string {
  const first = placeOf(profile, contact);
  const taken = new Set([...saving].map(({ place }) => place));
  const places = Array.from({ length: MOST_PLACES }, (_, index) => (index === 0 ? first : `${first} ${index + 1}`)).filter(
    (place) => !taken.has(place),
  );
  return places.find((place) => recallForTab(TYPED + place) !== null) ?? places.find((place) => !unsaved.has(place)) ?? first;
}
