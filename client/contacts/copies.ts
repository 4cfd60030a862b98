// The ticked contacts, and copies of them as new cards.

import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { addContacts, loadContacts } from './address-book.ts';
import { $ } from './dom.ts';
import { contactAsSeen } from './editor.ts';
import { editedContact } from './rules/edited-contact.ts';
import { state } from './state.ts';

export const contactCopySelectedIds = new Set<string>();

export function updateContactCopySelectedButton(): void {
  // A row that did not change otherwise is not drawn again.
  for (const tick of $('#contactList').querySelectorAll<HTMLInputElement>('.contact-row-copy-select > :checked')) {
    tick.checked = contactCopySelectedIds.has(tick.closest<HTMLElement>('.contact-row')!.dataset.contactId!);
  }
  $('#contactCopySelected').disabled = contactCopySelectedIds.size === 0;
  $('#contactCopyCount').textContent = contactCopySelectedIds.size > 0 ? `${contactCopySelectedIds.size} selected` : '';
}

/** Whoever was merged or deleted meanwhile is ticked no more. */
export function forgetGoneTicks(): void {
  const there = new Set(state.contacts.map(({ id }) => id));
  for (const id of contactCopySelectedIds) if (!there.has(id)) contactCopySelectedIds.delete(id);
  updateContactCopySelectedButton();
}

export function untickAll(): void {
  contactCopySelectedIds.clear();
  updateContactCopySelectedButton();
}

export async function copySelectedContacts(): Promise<void> {
  const { profile } = state;
  const chosen = state.contacts.filter(({ id }) => contactCopySelectedIds.has(id));
  if (chosen.length === 0) {
    untickAll();
    return;
  }
  const button = $('#contactCopySelected');
  setLoading(button, true, 'Copying…');
  try {
    await addContacts(
      profile,
      chosen.map(contactAsSeen).map((contact) => ({ ...editedContact(contact, {}), name: `Copy of ${contact.name || 'Contact'}` })),
    );
    // Others may have been ticked meanwhile.
    if (state.profile === profile) for (const { id } of chosen) contactCopySelectedIds.delete(id);
    await loadContacts();
    toast(`${chosen.length} ${chosen.length === 1 ? 'contact' : 'contacts'} copied`);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    setLoading(button, false);
    updateContactCopySelectedButton();
  }
}
