// The editor of one contact: opening it, saving what was typed, and closing.

import { services } from '#page/services.ts';
import { setLoading } from '#page/set-loading.ts';
import { toast } from '#page/toast.ts';
import { bringDialogToFront } from '#windows/window-stack.ts';
import { addContacts, changeContact, loadContacts } from './address-book.ts';
import { collectContactEditorFields, fillContactForm, unusableField } from './contact-form.ts';
import { $ } from './dom.ts';
import { contactSelectedId, openCard, setOpenCard } from './open-card.ts';
import { renderContactEditorTeamMemberSelected } from './pickers.ts';
import type { StoredContact } from './rules/contact.ts';
import { profileOfContact } from './rules/contact-list.ts';
import { editedContact } from './rules/edited-contact.ts';
import { state } from './state.ts';
import { showContactColumn } from './window.ts';

/** What the form held when it was opened. */
let openedWith = '';
const formText = (): string => JSON.stringify(collectContactEditorFields());

/** Something was typed that is not saved. */
const isChanged = (): boolean => !!openCard() && formText() !== openedWith;

/** Whether the person lets go what they typed; asked before another card takes its place. */
export const mayLeaveCard = (): boolean =>
  !isChanged() || confirm(`Leave ${state.editingContact?.name || 'the new contact'} without saving your changes?`);

const headingOf = ({ name }: StoredContact): string => name || 'Edit contact';

export function openContactEditor(contact: StoredContact): void {
  show(contact, headingOf(contact));
  bringToFront({ step: 'edit', contact: contact.id });
}

export function openNewContact(): void {
  show(undefined, 'New contact');
  bringToFront({ step: 'new' });
}

function show(contact: StoredContact | undefined, heading: string): void {
  fillContactForm(contact);
  $('#contactEditorHeading').textContent = heading;
  $('#contactEditorTeamMemberSearch').value = '';
  $('#contactEditorTeamMemberMatches').hidden = true;
  renderContactEditorTeamMemberSelected(contact?.teamMemberId ?? '');
  openedWith = formText();
  $('#contactEditorEmpty').hidden = true;
  $('#contactEditorForm').hidden = false;
  $('.contact-fields')!.inert = false;
  showOwnSections(contact ? contact.id : 'new');
  showContactColumn({ editing: true });
  $('.contact-fields')!.scrollTop = 0;
  services.company?.closeCompanyPanel();
  setOpenCard({ contact });
}

/** The step tells a window of its own what to show there. */
function bringToFront(step: Record<string, string>): void {
  const dialog = $('#contactIncubatorDialog');
  // Who looks up a number on a phone needs no keyboard over it.
  const typing = !contactSelectedId() || matchMedia('(pointer: fine)').matches;
  const start = (): void => (typing ? $('#contactEditorFirstName') : dialog).focus({ preventScroll: true });
  if (!dialog.open) {
    services.contacts?.openContactIncubator(start, step);
    return;
  }
  bringDialogToFront(dialog);
  start();
}

export function closeContactEditor(): void {
  $('#contactEditorForm').hidden = true;
  $('#contactEditorEmpty').hidden = false;
  showOwnSections('');
  showContactColumn({ editing: false });
  setOpenCard(undefined);
}

/** What belongs to the person stands beside no contact but their own. */
function showOwnSections(id: string): void {
  const own = !id || (!!state.profile && profileOfContact({ id }) === state.profile);
  $('#contactOwnSections').hidden = !own || $('#contactIncubatorDialog').dataset.registration === '1';
}

/** Saves the open form and loads the list again; answers what was saved. */
async function persistContactEdit(): Promise<{ name: string }> {
  const { profile, editingContact: contact } = state;
  const edited = editedContact(contact, collectContactEditorFields());
  if (contact?.id) await changeContact(profile, contact.id, edited);
  else await addContacts(profile, [edited]);
  await loadContacts();
  return edited;
}

let saving = false;

export async function saveContactEdit(event?: Event): Promise<void> {
  event?.preventDefault();
  if (saving || !openCard()) return;
  const odd = unusableField();
  if (odd) {
    odd.field.focus();
    toast(odd.reason, 'error');
    return;
  }
  const card = openCard();
  const fields = $('.contact-fields')!;
  saving = true;
  // What is typed now would neither be saved nor stay.
  fields.inert = true;
  setLoading($('#contactEditorSave'), true, 'Saving…');
  try {
    const { name } = await persistContactEdit();
    // Another contact may be open by now, half typed.
    if (openCard() === card) closeContactEditor();
    toast(`${name} saved`);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    saving = false;
    if (openCard() === card) fields.inert = false;
    setLoading($('#contactEditorSave'), false);
  }
}

/** Brings the open contact in line with a list that was loaded again; what somebody typed meanwhile stays. */
export function refreshOpenCard(): void {
  const shown = openCard()?.contact;
  const stored = shown && state.contacts.find(({ id }) => id === shown.id);
  if (stored && !isChanged() && JSON.stringify(stored) !== JSON.stringify(shown)) show(stored, headingOf(stored));
  else if (shown) renderContactEditorTeamMemberSelected($('#contactEditorTeamMember').value);
}
