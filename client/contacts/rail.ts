// The tools beside the contacts, and what they do with the contact that is open.

import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { newest } from '#ui/newest.ts';
import { deleteContact, loadContacts } from './address-book.ts';
import { $ } from './dom.ts';
import { closeContactEditor } from './editor.ts';
import { followCard, openCard } from './open-card.ts';
import { profileOpen } from './provisioning/open-mailbox.ts';
import { sectionFilled } from './provisioning/saving.ts';
import { isMailboxContact } from './rules/contact-list.ts';
import { contactProvisionGateReason } from './rules/provisioning.ts';
import { state } from './state.ts';

const deletions = newest();

export async function deleteSelectedContact(): Promise<void> {
  const card = openCard();
  const id = card?.contact?.id;
  if (!id) {
    toast('Select a contact first.', 'error');
    return;
  }
  if (isMailboxContact({ id })) {
    // Until then it is not known whether it is protected.
    const isLatest = deletions();
    await sectionFilled()?.catch(() => {});
    if (openCard() !== card || !isLatest()) return;
  }
  if (isMailboxContact({ id }) && !profileOpen()) {
    toast('Deleting a provisioned mailbox requires administrator access.', 'error');
    return;
  }
  if (isMailboxContact({ id })) {
    const button = $('#contactEditorDeleteMailbox');
    if (button.disabled) toast("This mailbox is protected and can't be deleted.", 'error');
    else button.click();
    return;
  }
  if (!confirm('Delete this contact? This cannot be undone.')) return;
  try {
    await deleteContact(card.profile, id);
    if (openCard() === card) closeContactEditor();
    await loadContacts();
    toast('Contact deleted');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** Who is a member is known by the directory. */
async function offerChatToo(): Promise<void> {
  await services.messenger?.loadMessageDirectory().catch(() => {});
  services.mail?.renderContactSendCard();
}

/** Signature and Block belong to company mailboxes. Of any other contact they say why not. */
function sayWhyNot(event: Event): void {
  if (profileOpen()) return;
  event.stopImmediatePropagation();
  toast(contactProvisionGateReason(state.identity, openCard()?.contact ?? {}, false), 'error');
}

/** It saves the card that is seen: a company or a phone's list may lie over it. */
function showSave(): void {
  $('#contactRailSave').disabled = !openCard() || !$('#contactEditorForm').checkVisibility();
}

/** Called once. */
export function bindRail(): void {
  new ResizeObserver(showSave).observe($('#contactEditorForm'));
  for (const tool of [$('#contactRailSignature'), $('#contactRailBlock')]) tool.addEventListener('click', sayWhyNot);
  followCard((card) => {
    showSave();
    $('#contactRailDelete').disabled = !card?.contact?.id;
    // A press says why.
    $('#contactRailDelete').ariaDisabled = String(!!card?.contact && isMailboxContact(card.contact));
    services.mail?.renderContactSendCard();
    if (services.messenger && card?.contact?.emails?.length && state.messageDirectory.length === 0) void offerChatToo();
  });
}
