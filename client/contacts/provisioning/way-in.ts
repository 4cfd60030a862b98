// Whoever gets the way into the mailbox of the open card, it is as what is written there, though the card is not saved yet.
import { $ } from '../dom.ts';
import { contactAsTyped } from '../editor.ts';
import { openCard } from '../open-card.ts';
import { isEmail } from '../rules/contact.ts';
import { isAnothersName, isOwnSignIn } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { config, mailbox, readConfig, setMailbox, writeProfile } from './open-mailbox.ts';
import { noteSaved } from './typed.ts';

/** The private address of the open card, where it was written anew and is not saved yet. */
export function correctedAddress(id = mailbox.id): string | undefined {
  const typed = $('#contactEditorRecoveryEmail').value.trim();
  return mailbox.shown && id === mailbox.id && typed !== mailbox.shown.recoveryEmail ? typed : undefined;
}

/**
 * The way into a mailbox is sent to its owner's private address. Whoever has just corrected that means the new one, so it is saved first, as
 * it was at the press.
 */
export async function saveCorrectedAddress(id: string, recoveryEmail: string | undefined): Promise<void> {
  if (recoveryEmail === undefined) return;
  if (recoveryEmail && !isEmail(recoveryEmail)) throw new Error('The private email is not a whole address (name@domain).');
  const { profiles, revisions } = await readConfig(id);
  await writeProfile(id, { profile: { ...profiles[id], recoveryEmail, signature: undefined }, revision: revisions.profiles });
  if (mailbox.id !== id || !mailbox.shown) return;
  setMailbox({ ...mailbox, shown: { ...mailbox.shown, recoveryEmail } });
  noteSaved($('#contactEditorRecoveryEmail'), recoveryEmail);
}

/** Whoever gets the way into a mailbox that was used gets what the bank holds for its owner, too. Asks where another name is written there. */
export function requireSamePerson(): void {
  const { id, shown } = mailbox;
  const account = config?.portalAccounts[id];
  const { name } = contactAsTyped();
  if (!shown?.displayName || !account?.wasUsed) return;
  // Its card may have been renamed in another window since.
  const known = [shown.displayName, openCard()?.contact?.name ?? ''];
  if (known.some((before) => name === before || !isAnothersName(name, before))) return;
  // An administrator begins as "Administrator".
  if (isOwnSignIn(state.identity, account)) return;
  const effect = `Whoever signs in to this mailbox finds all that is ${shown.displayName}'s, also their money at the bank.`;
  if (!confirm(`Is ${name} the same person as ${shown.displayName}?\n\n${effect}`))
    throw new Error(`Nothing was changed. Give ${name} a mailbox of their own.`);
}
