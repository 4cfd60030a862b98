// Contacts of other address books come in without a review: only who is new is added, and nothing that is stored changes.
import { toast } from '#page/drawing/toast.ts';
import { loadContacts } from '../address-book.ts';
import { syncOutcome } from '../rules/address-books.ts';
import { analyzeContactImport } from '../rules/import-analysis.ts';
import type { ImportInput } from '../rules/import-input.ts';
import { state } from '../state.ts';
import { keepingAwake } from './awake.ts';
import { saveContactsInParts } from './save-in-parts.ts';

/** `profile` is the mailbox that was open when the person asked for it. */
export async function syncContacts(raw: readonly ImportInput[], profile: string): Promise<void> {
  const isThere = (): boolean => {
    if (state.profile !== profile) toast('Not synchronised - another mailbox was opened.', 'error');
    return state.profile === profile;
  };
  if (!isThere()) return;
  try {
    await loadContacts({ propagate: true });
  } catch {
    // It was told already.
    return;
  }
  const analysis = await keepingAwake(analyzeContactImport(raw, state.contacts));
  if (!isThere()) return;
  const { added, words } = syncOutcome(analysis);
  if (added.length > 0) {
    try {
      await saveContactsInParts(added, profile);
    } finally {
      await loadContacts();
    }
  }
  toast(words);
}
