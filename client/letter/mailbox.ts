// A letter belongs to the mailbox that it is written for: another mailbox begins with pages of its own.
import type { Mailbox } from '#mail/rules/records.ts';
import { toast } from '#page/drawing/toast.ts';
import { nameSpokenIn } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import { leaveInstruction } from './assistant/instruction.ts';
import { $ } from './dom.ts';
import { holdsOwnWork, keepWrittenLetter, takePlace } from './kept/kept-letters.ts';
import { letterOwner, letterProfile } from './owner.ts';
import { setLetterLineSpacing } from './pages/line-spacing.ts';
import { emptyLetterPages, letterPages, placedOnPage, pruneEmptyTrailingLetterPages, syncLetterPageBackgrounds } from './pages/pages.ts';
import { showLetterRecipient } from './recipient/recipient.ts';
import { invalidateLetterCertification } from './revision.ts';
import { state } from './state.ts';
import { setLetterActionStatus } from './status.ts';

export const currentLetterMailbox = (): Mailbox | undefined => page.mailboxes.find(({ id }) => id === letterProfile());

export function bindLetterProfile(profile = page.profile): Mailbox | undefined {
  const mailbox = page.mailboxes.find(({ id }) => id === profile);
  // The letter stays whose it was while nobody is signed in.
  if (mailbox && mailbox.id !== letterOwner()) beginLetterPages(mailbox);
  $('#letterCreatorDialog').dataset.profileId = mailbox?.id ?? '';
  const whose = mailbox && [nameSpokenIn(mailbox.id), mailbox.domain].filter(Boolean).join(' · ');
  $('#letterOfficeDomain').textContent = whose ?? 'Authorized mailbox required';
  if (!mailbox) setLetterActionStatus('Sign in and select an authorized mailbox to use Z.U.N.T. The letter editor remains available.');
  return mailbox;
}

/** The mailbox to do something for; without one the person is asked to sign in. */
export function requireLetterMailbox(action: string): Mailbox | undefined {
  const mailbox = currentLetterMailbox();
  if (mailbox) return mailbox;
  bindLetterProfile();
  const message = `Sign in and select an authorized mailbox to ${action}.`;
  setLetterActionStatus(message, true);
  // The status line stands in the letter's window.
  if (!$('#letterCreatorDialog').open) toast(message, 'error');
  $('#letterOfficeDomain').textContent = 'Sign-in required for secure actions';
  // Somebody who has no mailbox yet is signed in all the same.
  if (!page.identity) services.shell?.showLogin(message);
  return undefined;
}

/** Blank pages in a place of their own. What stood there before is kept in its own. */
export function beginLetterPages(mailbox: Mailbox | undefined = currentLetterMailbox()): void {
  if (!mailbox) return;
  // It was said of the letter before.
  setLetterActionStatus('');
  keepWrittenLetter();
  // What was written before anybody was known to write is the first one's.
  const isFirst = !letterOwner();
  if (!isFirst) {
    state.letterTemplatePageImages = [];
    state.letterReservedPages = 1;
    state.letterReceived = undefined;
    $('#letterTemplateStatus').textContent = '';
    emptyLetter();
    void syncLetterPageBackgrounds().catch(() => {});
  }
  state.activeLetterTemplateId = mailbox.defaultLetterTemplateId ?? '';
  takePlace(mailbox.id);
}

/** Blank pages, and nothing that belonged to what stood there. */
export function emptyLetter(): void {
  if (holdsOwnWork()) leaveInstruction();
  emptyLetterPages();
  for (const placed of letterPages().flatMap(placedOnPage)) placed.remove();
  pruneEmptyTrailingLetterPages();
  state.letterSignatureEvents = [];
  state.letterSelectedRecipientId = '';
  state.letterRecipientAddressNodes = [];
  state.letterFilingKey = '';
  showLetterRecipient();
  setLetterLineSpacing();
  invalidateLetterCertification();
}
