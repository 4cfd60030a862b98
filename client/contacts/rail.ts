// The tools beside the contacts, and what they do with the contact that is open.

import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { untilHandsRest } from '#windows/keyboard/still-there.ts';
import { deleteContact, loadContacts } from './address-book.ts';
import { $ } from './dom.ts';
import { closeContactEditor } from './editor.ts';
import { followCard, type OpenCard, openCard } from './open-card.ts';
import { config, profileOpen } from './provisioning/open-mailbox.ts';
import { provisioning, whenFilled } from './provisioning/saving.ts';
import { isMailboxContact } from './rules/contact-list.ts';
import { contactProvisionGateReason, isProtectedMailboxAlias } from './rules/provisioning.ts';
import { state } from './state.ts';

const HANDS_REST_MS = 1000;

/** Others can be opened, and deleted as well, meanwhile. */
const deleting = new Set<OpenCard>();

export async function deleteSelectedContact(): Promise<void> {
  const card = openCard();
  const id = card?.contact?.id;
  if (!id) {
    toast('Select a contact first.', 'error');
    return;
  }
  if (isMailboxContact({ id })) {
    whenFilled(() => void deleteMailboxOf(card));
    return;
  }
  if (!confirm('Delete this contact? This cannot be undone.')) return;
  deleting.add(card);
  showForCard();
  try {
    await deleteContact(card.profile, id);
    if (openCard() === card) {
      closeContactEditor();
      goOnAt(() => $('#contactEditorEmpty').querySelector('h3'));
    }
    await loadContacts();
    toast('Contact deleted');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    deleting.delete(card);
    showForCard();
  }
}

async function deleteMailboxOf(card: OpenCard): Promise<void> {
  // It may be filled late, and the question must not take a blank of whoever has gone on writing for a yes.
  await untilHandsRest(HANDS_REST_MS);
  if (openCard() !== card) return;
  const profile = profileOpen();
  if (!profile || !config) toast('Deleting a provisioned mailbox requires administrator access.', 'error');
  else if (isProtectedMailboxAlias(config, profile)) toast("This mailbox is protected and can't be deleted.", 'error');
  else $('#contactEditorDeleteMailbox').click();
}

/** Who is a member is known by the directory. */
async function offerChatToo(): Promise<void> {
  await services.messenger?.loadMessageDirectory().catch(() => {});
  services.mail?.renderContactSendCard();
}

/** Signature and Block belong to company mailboxes. Of any other contact they say why not. */
const forMailbox = (act: () => void) => () =>
  whenFilled(() => (profileOpen() ? act() : toast(contactProvisionGateReason(state.identity, openCard()?.contact ?? {}, false), 'error')));

/** They save and delete the card that is seen: a company or a phone's list may lie over it. */
function showForCard(): void {
  const seen = $('#contactEditorForm').checkVisibility() ? openCard() : undefined;
  const isDeleting = !!seen && deleting.has(seen);
  $('#contactRailSave').disabled = !seen;
  setLoading($('#contactRailDelete'), isDeleting, 'Deleting…');
  $('#contactRailDelete').disabled = isDeleting || !seen?.contact?.id;
}

/** Called once. */
export function bindRail(): void {
  new ResizeObserver(showForCard).observe($('#contactEditorForm'));
  $('#contactRailSignature').addEventListener(
    'click',
    forMailbox(() => void provisioning?.editSignature()),
  );
  $('#contactRailBlock').addEventListener(
    'click',
    forMailbox(() => provisioning?.toggleBlock()),
  );
  followCard((card) => {
    showForCard();
    // A press says why.
    $('#contactRailDelete').ariaDisabled = String(!!card?.contact && isMailboxContact(card.contact));
    services.mail?.renderContactSendCard();
    if (services.messenger && card?.contact?.emails?.length && state.messageDirectory.length === 0) void offerChatToo();
  });
}
