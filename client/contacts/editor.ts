// The editor of one contact: opening it, saving what was typed, and closing.

import { closeContactPanels } from '#page/contact-panels.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { services } from '#page/services.ts';
import { holdCaret } from '#ui/hold-caret.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { addContacts, changeContact, deleteContact, loadContacts, moveToMailbox } from './address-book.ts';
import { askForAddress, collectContactEditorFields, fillContactForm, hasNewRow, isUsable, lacksAddress } from './contact-form.ts';
import { $ } from './dom.ts';
import { isAnyKept, isAnyLost, keepWriting, keptWriting, placeFor, type Writing } from './kept-cards.ts';
import { contactSelectedId, followCard, type OpenCard, openCard, renewCard, setOpenCard } from './open-card.ts';
import { showPersonHead } from './person-head.ts';
import { renderContactEditorTeamMemberSelected } from './pickers.ts';
import { provisioning, sectionFilled } from './provisioning/saving.ts';
import { type Contact, normalizeContact, type StoredContact } from './rules/contact.ts';
import { isMailboxContact, mailboxContactId, profileOfContact } from './rules/contact-list.ts';
import { type ContactFields, editedContact, namedLikeMailbox, typedFields, writtenOver } from './rules/edited-contact.ts';
import { state } from './state.ts';
import { showContactColumn, unfoldContactWindow } from './window.ts';

/** What the form held when it was opened. */
let openedWith: ContactFields | undefined;
const typed = (): Partial<ContactFields> => (openedWith ? typedFields(openedWith, collectContactEditorFields()) : {});

/** The card may have been changed elsewhere since an earlier page kept what was typed. */
let begunOver: Partial<Contact> = {};
function writing(): Writing {
  const fields = typed();
  return { typed: fields, over: writtenOver(state.editingContact, begunOver, fields), mailbox: openCard()?.mailbox };
}

/** The open contact as the form would save it. */
export const contactAsTyped = () => editedContact(state.editingContact, typed());

/** A contact with what is typed on its card, where that is open: whatever is done with it means what is seen. */
export const contactAsSeen = (contact: StoredContact): StoredContact =>
  contact.id === contactSelectedId() ? { ...normalizeContact(contactAsTyped()), id: contact.id } : contact;

/** Something was typed that is not saved. */
export const isChanged = (): boolean => !!openCard() && (Object.keys(typed()).length > 0 || !!provisioning?.isChanged());

/** The cards on their way to the server. Others can be opened and saved meanwhile. */
const saving = new Set<OpenCard>();

/** Where the open card was kept when the page might have ended. */
let keptOpen: string | undefined;
function keepOpenCard(): void {
  const card = openCard();
  // A registration is kept by its own form.
  if (!card || services.contacts?.registrationMode) return;
  keptOpen = card.place;
  const written = writing();
  const isWritten = Object.keys(written.typed).length > 0 || !!written.mailbox;
  keepWriting(keptOpen, isWritten && !saving.has(card) ? written : undefined);
}
/** The page went on, and the card was saved or let go. */
function forgetOpenCard(): void {
  if (keptOpen !== undefined) keepWriting(keptOpen, undefined);
  keptOpen = undefined;
}
/** What is typed on the open card waits until somebody opens it again. */
function leaveOpenCardKept(): void {
  keepOpenCard();
  keptOpen = undefined;
}

unfinished({
  keep: keepOpenCard,
  // A registration ends by leaving the page.
  isAtRisk: () => !services.contacts?.registrationMode && (saving.size > 0 || isAnyLost()),
  endsWithTab: isAnyKept,
});

/** Whether the person lets go what they typed; asked before another card takes its place. */
export const mayLeaveCard = (): boolean =>
  !isChanged() ||
  saving.has(openCard()!) ||
  confirm(`Leave ${state.editingContact?.name || 'the new contact'} without saving your changes?`);

const headingOf = ({ name }: StoredContact): string => name || 'Edit contact';

/** For whoever asked the assistant for a card: they go on talking, and their next sentence belongs in none of its fields. */
const leaveKeyboard = (): void => {};

/**
 * Opens a contact, unless the person stays with what they typed about another. The one that is open keeps what was typed about it. A letter
 * may wait for the contact's address.
 */
export function openContactEditor(contact: StoredContact, { forLetter = false, isTalking = false } = {}): boolean {
  if (contact.id === contactSelectedId()) showContactColumn({ editing: true });
  else if (mayLeaveCard()) showCard(contact, headingOf(contact));
  else return false;
  const asks = forLetter && lacksAddress(contact);
  const begin = asks ? () => askForAddress(contact) : isTalking ? leaveKeyboard : undefined;
  bringToFront({ step: 'edit', contact: contact.id, ...(asks && { for: 'letter' }) }, begin);
  return true;
}

/** Somebody has begun a new card. */
const isBegun = (): boolean => isChanged() && !openCard()!.contact && !saving.has(openCard()!);

/** An empty card, or the one that somebody has begun; false when they stay with another one. */
export function openNewContact({ isTalking = false, isFromElsewhere = false } = {}): boolean {
  // The list of a phone or a closed window may hide it.
  const isHidden = !$('#contactEditorForm').checkVisibility();
  if (isBegun() && (isFromElsewhere || isHidden)) showContactColumn({ editing: true });
  else if (mayLeaveCard()) showCard(undefined, 'New contact');
  else return false;
  bringToFront({ step: 'new' }, isTalking ? leaveKeyboard : undefined);
  return true;
}

/** A new card of somebody whose name and address are known. */
export function openSomebody(name: string, email: string): void {
  if (!mayLeaveCard()) return;
  showCard({ ...normalizeContact({ name, emails: [{ label: 'home', value: email }] }), id: '' }, name);
  bringToFront({ step: 'new' });
}

/** Shows a contact as it is by now, whatever stood in the form. */
export const showAgain = (contact: StoredContact): void => showCard(contact, headingOf(contact));

/** The open contact is another by now; what is typed on it stays. */
export function showUnderTyped(contact: StoredContact): void {
  leaveOpenCardKept();
  const { place } = openCard()!;
  holdCaret(
    (field) => () => field,
    () => layOut(contact, headingOf(contact), place, true),
  );
  renewCard(contact);
}

/** Shows a card with what is kept of it in its `place`. Gives the mailbox that was made for it. */
function layOut(contact: StoredContact | undefined, heading: string, place: string, again = false): string | undefined {
  forgetOpenCard();
  fillContactForm(contact, again);
  $('#contactEditorHeading').textContent = heading;
  showPersonHead(contact);
  renderContactEditorTeamMemberSelected(contact?.teamMemberId ?? '');
  openedWith = collectContactEditorFields();
  const left = keptWriting(place);
  begunOver = left?.over ?? {};
  if (left) fillContactForm({ ...contact, ...left.typed }, again);
  // Not before it stands in the form.
  keepWriting(place, undefined);
  return left?.mailbox;
}

/** Shows a contact, or an empty form without one, whatever stood there. */
export function showCard(contact: StoredContact | undefined, heading: string): void {
  const { profile } = state;
  const place = placeFor(profile, contact, saving);
  const mailbox = layOut(contact, heading, place);
  $('#contactEditorTeamMemberSearch').value = '';
  $('#contactEditorTeamMemberMatches').hidden = true;
  $('#contactEditorEmpty').hidden = true;
  $('#contactEditorForm').hidden = false;
  showOwnSections(contact?.id || 'new');
  showContactColumn({ editing: true });
  // Either of them scrolls.
  for (const part of [$('#contactEditorPanel'), $('.contact-fields')!]) part.scrollTop = 0;
  setOpenCard({ contact, profile, place, mailbox });
}

/** The step tells a window of its own what to show there. */
function bringToFront(step: Record<string, string>, begin?: () => void): void {
  // The card that is open may lie beneath one.
  closeContactPanels();
  const dialog = $('#contactIncubatorDialog');
  // Who looks up a number on a phone needs no keyboard over it.
  const typing = !contactSelectedId() || matchMedia('(pointer: fine)').matches;
  const start =
    begin ??
    ((): void => {
      if (mayTakeKeyboard()) (typing ? $('#contactEditorFirstName') : dialog).focus({ preventScroll: true });
    });
  if (!dialog.open) {
    // On a phone the window begins with the list.
    const lead = (): void => {
      showContactColumn({ editing: true });
      start();
    };
    services.contacts?.openContactIncubator(lead, step);
    return;
  }
  unfoldContactWindow();
  bringDialogToFront(dialog);
  start();
}

export function closeContactEditor(): void {
  forgetOpenCard();
  $('#contactEditorForm').hidden = true;
  $('#contactEditorEmpty').hidden = false;
  showOwnSections('');
  showContactColumn({ editing: false });
  setOpenCard(undefined);
}

/** The client works as another mailbox. What was typed in the last one's book stands there when the card is opened again. */
export function leaveBook(): void {
  const card = openCard();
  if (!card || card.profile === state.profile) return;
  leaveOpenCardKept();
  closeContactEditor();
}

/** What belongs to the person stands beside no contact but their own. */
function showOwnSections(id: string): void {
  const own = !id || (!!state.profile && profileOfContact({ id }) === state.profile);
  $('#contactOwnSections').hidden = !own || $('#contactIncubatorDialog').dataset.registration === '1';
}

/** Somebody else deleted the contact meanwhile: what was typed about it need not go with it. */
const offerAnew =
  (contact: StoredContact) =>
  (failure: Error & { status?: number }): never => {
    if (failure.status !== 404 || contactSelectedId() !== contact.id) throw failure;
    renewCard({ ...contact, id: '' });
    throw new Error(`${failure.message} Save again to add it anew.`);
  };

/** Saves the open form and loads the list again; answers what was saved, or nothing when the person went back to the form. */
async function persistContactEdit(card: OpenCard): Promise<{ name: string; id: string | undefined } | undefined> {
  provisioning?.requireNothingUndone();
  const { profile } = card;
  const { editingContact: contact } = state;
  const { typed: changed, over } = writing();
  const edited = editedContact(contact, changed);
  const known = new Set(state.contacts.map(({ id }) => id));
  if (card.mailbox || isMailboxContact(contact ?? {}) || provisioning?.isOn()) {
    await sectionFilled();
    if (openCard() !== card) throw new Error('Its mailbox was not read yet.');
  }
  const mailbox = provisioning?.isOn() ? await provisioning.save(edited, changed) : undefined;
  if (mailbox && !isMailboxContact(contact ?? {})) {
    card.mailbox = mailbox.id;
    await moveToMailbox(profile, edited, mailbox);
    if (contact?.id) await deleteContact(profile, contact.id, { into: mailboxContactId(mailbox.id) });
  } else if (!contact?.id) await addContacts(profile, [edited]);
  else {
    const stored = contact as StoredContact;
    const shown = { ...editedContact(stored, {}), ...over };
    // A card that is named like its mailbox was renamed with it.
    const seen = mailbox?.wasNamed.includes(stored.name) ? namedLikeMailbox(shown, edited.name) : shown;
    if (!(await changeContact(profile, stored, edited, seen).catch(offerAnew(stored)))) return undefined;
  }
  await loadContacts();
  const { name } = edited;
  const saved = mailbox ? mailboxContactId(mailbox.id) : contact?.id;
  return { name, id: saved || state.contacts.find((one) => one.name === name && !known.has(one.id))?.id };
}

const rowOf = (id = ''): HTMLElement | null =>
  $('#contactList').querySelector<HTMLElement>(`[data-contact-id="${CSS.escape(id)}"] .contact-row-open`);

/** What Save does while the form asks for something else than a contact. */
let otherwise: { busy: string; submit(): Promise<void> } | undefined;
export function submitWith(other: typeof otherwise): void {
  otherwise = other;
}

/** What is typed on a card while it is saved would neither be saved nor stay. */
function showSaving(card = openCard()): void {
  const isSaving = !!card && saving.has(card);
  $('.contact-fields')!.inert = isSaving;
  setLoading($('#contactEditorSave'), isSaving, otherwise?.busy ?? 'Saving…');
}
followCard(showSaving);

/** Saves the open form and closes it; answers the name, or nothing when the person has to look at the form again. */
export async function saveOpenCard(): Promise<string | undefined> {
  const card = openCard();
  if (!card || saving.has(card) || !isUsable()) return undefined;
  const [written, { name: called }] = [writing(), contactAsTyped()];
  const isOpen = (): boolean => openCard() === card;
  const keepWritten = (): void => keepWriting(card.place, { ...written, mailbox: card.mailbox });
  saving.add(card);
  showSaving();
  try {
    if (otherwise) {
      await otherwise.submit();
      return undefined;
    }
    const saved = await persistContactEdit(card);
    // Another contact may be open by now, half typed.
    if (saved && isOpen()) {
      closeContactEditor();
      goOnAt(() => rowOf(saved.id));
    } else if (!saved && !isOpen()) keepWritten();
    return saved?.name;
  } catch (failure) {
    if (isOpen() || otherwise) throw failure;
    keepWritten();
    throw new Error(`${called} is not saved: ${(failure as Error).message} What you typed stands there when you open it again.`);
  } finally {
    saving.delete(card);
    showSaving();
  }
}

export async function saveContactEdit(event?: Event): Promise<void> {
  event?.preventDefault();
  // Whoever can't change their mailbox renames themselves in their own address book alone.
  const before = provisioning?.isOn() ? undefined : state.editingContact;
  const own = before && profileOfContact(before) === state.profile && state.mailboxes.find(({ id }) => id === state.profile);
  try {
    const name = await saveOpenCard();
    if (name === undefined) return;
    const isOnlyHere = own && ![before.name, own.displayName].includes(name);
    toast(isOnlyHere ? `${name} saved. Others still see ${own.displayName}: an administrator can change that.` : `${name} saved`);
  } catch (failure) {
    sayNotSaved(failure);
  }
}

/** At the field that it is about, where there is one. */
export function sayNotSaved(failure: unknown): void {
  if (!sayRefusal($('#contactEditorForm'), failure)) toast((failure as Error).message, 'error');
}

/** Brings the open contact in line with a list that was loaded again; what somebody typed meanwhile stays. */
export function refreshOpenCard(): void {
  const shown = openCard()?.contact;
  const stored = shown && state.contacts.find(({ id }) => id === shown.id);
  if (stored && !isSame(stored, shown) && !isChanged() && !hasNewRow()) {
    layOut(stored, headingOf(stored), openCard()!.place, true);
    renewCard(stored);
  } else if (shown) renderContactEditorTeamMemberSelected($('#contactEditorTeamMember').value);
}
