// Other cards of the open contact: how many there are, and making one of two.

import { toast } from '#page/drawing/toast.ts';
import { changeContact, deleteContact, followContacts, loadContacts } from './address-book.ts';
import { $ } from './dom.ts';
import { isChanged, mayLeaveCard, showAgain, showUnderTyped } from './editor.ts';
import { contactSelectedId, followCard, openCard } from './open-card.ts';
import { wireContactPicker } from './pickers.ts';
import { lostInMerge } from './rules/card-room.ts';
import { mergeContacts, type StoredContact } from './rules/contact.ts';
import { duplicateFinder, duplicateText, isMailboxContact } from './rules/contact-list.ts';
import { state } from './state.ts';

let finder: { of: readonly StoredContact[]; find(contact: StoredContact): StoredContact[] } | undefined;
/** Worked out once a list: cards are opened one after another. */
function duplicatesOf(contact: StoredContact): StoredContact[] {
  if (finder?.of !== state.contacts) finder = { of: state.contacts, find: duplicateFinder(state.contacts) };
  return finder!.find(contact);
}

const contactWith = (id: string): StoredContact | undefined => state.contacts.find((contact) => contact.id === id);

function updateContactDuplicateBanner(contact = openCard()?.contact): void {
  const banner = $('#contactDuplicateBanner');
  const duplicates = contact ? duplicatesOf(contact) : [];
  banner.hidden = duplicates.length === 0;
  if (banner.hidden) delete banner.dataset.duplicateIds;
  else banner.dataset.duplicateIds = duplicates.map(({ id }) => id).join(',');
  $('#contactDuplicateBannerText').textContent = banner.hidden ? '' : duplicateText(duplicates.length);
}

let merging = false;

/** False when the card has changed since it was merged. */
const deleteMerged = (profile: string, other: StoredContact, into: string): Promise<boolean> =>
  deleteContact(profile, other.id, { into, merged: other }).then(
    () => true,
    (failure: { code?: string }) => {
      if (failure.code !== 'changed_meanwhile') throw failure;
      return false;
    },
  );

/** Makes one card of two, after asking: `target` stays, and takes from `source` what it lacks. */
async function mergeContactInto(target: StoredContact, source: StoredContact): Promise<void> {
  if (merging || !target.id || !source.id || target.id === source.id) return;
  if (isMailboxContact(target) || isMailboxContact(source)) {
    toast("A provisioned mailbox can't be merged with another contact.", 'error');
    return;
  }
  if (target.id === contactSelectedId() && !mayLeaveCard()) return;
  const question =
    `Merge ${source.name || source.email || 'this contact'} into ${target.name || 'this contact'}? ` +
    `This combines both cards into one and deletes ${source.name || 'the other card'}.`;
  const lossWith = (other: StoredContact): string => {
    const lost = lostInMerge(target, other);
    return lost.length > 0 ? `\n\nWhat does not fit on the one card is lost:\n${lost.join('\n')}` : '';
  };
  if (!confirm(question + lossWith(source))) return;
  const { profile } = state;
  // The person has let that go. What they type from now on is theirs.
  if (target.id === contactSelectedId() && isChanged()) showAgain(target);
  merging = true;
  let outcome: [words: string, kind: '' | 'error'] | undefined = ['Contacts merged', ''];
  try {
    let [known, other]: (StoredContact | undefined)[] = [target, source];
    while (other) {
      const merged = { ...mergeContacts(target, other), id: target.id };
      if (!(await changeContact(profile, known!, merged))) {
        outcome = undefined;
        break;
      }
      if (await deleteMerged(profile, other, target.id)) break;
      // Somebody has written on the card that was to go: what they wrote comes along.
      await loadContacts({ propagate: true });
      if (state.profile !== profile) throw new Error('Not merged - another mailbox was opened.');
      known = merged;
      other = contactWith(source.id);
      if (!other || !lossWith(other) || confirm(question + lossWith(other))) continue;
      outcome = undefined;
      break;
    }
  } catch (failure) {
    outcome = [(failure as Error).message, 'error'];
  }
  await loadContacts();
  merging = false;
  // The card may have been changed though the other one is still there.
  const merged = contactWith(target.id);
  if (merged && contactSelectedId() === target.id && state.profile === profile) {
    if (isChanged()) showUnderTyped(merged);
    else showAgain(merged);
    updateContactDuplicateBanner(merged);
  }
  if (outcome) toast(...outcome);
}

/** Merges the first of the duplicates that the banner counts. */
function onContactDuplicateMerge(): Promise<void> | undefined {
  const ids = ($('#contactDuplicateBanner').dataset.duplicateIds ?? '').split(',').filter(Boolean);
  const target = contactWith(contactSelectedId());
  const source = contactWith(ids[0] ?? '');
  return target && source && mergeContactInto(target, source);
}

/** Called once. */
export function bindDuplicates(): void {
  followCard((card) => {
    updateContactDuplicateBanner(card?.contact);
    // Only what is saved can take in another card.
    $('#contactLinkSearch').closest<HTMLElement>('.field')!.hidden = !card?.contact?.id;
  });
  followContacts(() => updateContactDuplicateBanner());
  $('#contactDuplicateBannerAction').addEventListener('click', () => void onContactDuplicateMerge());
  wireContactPicker(
    $('#contactLinkSearch'),
    $('#contactLinkMatches'),
    (picked) => {
      const target = contactWith(contactSelectedId());
      if (target) void mergeContactInto(target, picked);
    },
    { isOffered: (contact) => contact.id !== contactSelectedId() && !isMailboxContact(contact), asks: true },
  );
}
