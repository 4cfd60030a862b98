// The ticked contacts, and copies of them as new cards.

import { setLoading } from '#page/set-loading.ts';
import { state } from '#page/state.ts';
import { toast } from '#page/toast.ts';
import { addContacts, loadContacts } from './address-book.ts';
import { $ } from './dom.ts';
import { editedContact } from './rules/edited-contact.ts';

export const ticked = new Set<string>();

export function showTickedCount(): void {
  $('#contactCopySelected').disabled = ticked.size === 0;
  $('#contactCopyCount').textContent = ticked.size > 0 ? `${ticked.size} selected` : '';
}

export function untickAll(): void {
  ticked.clear();
  showTickedCount();
}

export async function copySelectedContacts(): Promise<void> {
  const { profile } = state;
  const chosen = state.contacts.filter(({ id }) => ticked.has(id));
  if (chosen.length === 0) {
    untickAll();
    return;
  }
  const button = $('#contactCopySelected');
  setLoading(button, true, 'Copying…');
  try {
    await addContacts(
      profile,
      chosen.map((contact) => ({ ...editedContact(contact, contact), name: `Copy of ${contact.name || 'Contact'}` })),
    );
    if (state.profile === profile) ticked.clear();
    await loadContacts();
    toast(`${chosen.length} ${chosen.length === 1 ? 'contact' : 'contacts'} copied`);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    setLoading(button, false);
    showTickedCount();
  }
}
