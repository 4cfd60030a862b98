// The company mailbox of the contact in the editor. The open card itself tells late answers whether they are still wanted.
import { api } from '#page/api.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/request-ids.ts';
import { toast } from '#page/toast.ts';
import { $ } from '../dom.ts';
import { contactAsTyped } from '../editor.ts';
import { type OpenCard, openCard } from '../open-card.ts';
import { isEmail } from '../rules/contact.ts';
import {
  type AdminConfig,
  isAnothersName,
  isOwnSignIn,
  type MailboxActivation,
  type PasswordAccountRow,
  type ProvisionedProfile,
} from '../rules/provisioning.ts';
import { state } from '../state.ts';

interface OpenMailbox {
  /** Its id; empty while there is none. */
  id: string;
  /** What the form was filled with; absent for a new one. */
  shown?: ProvisionedProfile;
  /** Who managed it then. */
  managers: readonly string[];
  /** Absent until it was read, and when it could not be. */
  signIn?: { row?: PasswordAccountRow };
}

export let mailbox: OpenMailbox = { id: '', managers: [] };
export let config: AdminConfig | undefined;

export function setMailbox(next: OpenMailbox): void {
  mailbox = next;
}

/** The private address of the open card, where it was written anew and is not saved yet. */
export function correctedAddress(id = mailbox.id): string | undefined {
  const typed = $('#contactEditorRecoveryEmail').value.trim();
  return mailbox.shown && id === mailbox.id && typed !== mailbox.shown.recoveryEmail ? typed : undefined;
}

export const profileOpen = (): ProvisionedProfile | undefined => config?.profiles[mailbox.id];

/** Gives what tells whether the editor still shows the same card. */
export function thisCard(): () => boolean {
  const card: OpenCard | undefined = openCard();
  return () => openCard() === card;
}

type Say = (words: string, isError?: boolean) => void;
/** Called at a press. What becomes of it is said at its card, or with the person's name where another one is open by then. */
export function sayAtCard(say: Say): Say {
  const isOpen = thisCard();
  const name = openCard()?.contact?.name || 'New contact';
  return (words, isError = false) => (isOpen() ? say(words, isError) : toast(`${name}: ${words}`, isError ? 'error' : ''));
}

/** What administrators may know is read anew before every write: it carries the revision that the write must name. */
export async function readConfig(id = mailbox.id): Promise<AdminConfig> {
  config = await api<AdminConfig>(`/admin/api/config?${new URLSearchParams({ profile: id })}`);
  return config;
}

export async function writeProfile(id: string, body: { profile: object; revision: number; password?: string }): Promise<AdminConfig> {
  const path = `/admin/api/profiles/${encodeURIComponent(id)}`;
  // A signature can hold a large picture.
  const text = JSON.stringify(body);
  config = await sendUntilHeard(() => api<AdminConfig>(path, { method: 'PUT', body: text, signal: soonHeard(text.length) }));
  return config;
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
  if (mailbox.id === id && mailbox.shown) setMailbox({ ...mailbox, shown: { ...mailbox.shown, recoveryEmail } });
}

/** Whoever gets the way into a mailbox that was used gets what the bank holds for its owner, too: asked where another name is written on its card. */
export function requireSamePerson(): void {
  const { id, shown } = mailbox;
  const account = config?.portalAccounts[id];
  const { name } = contactAsTyped();
  if (!shown || !account?.wasUsed || name === openCard()?.contact?.name || !isAnothersName(name, shown.displayName)) return;
  // An administrator begins as "Administrator".
  if (isOwnSignIn(state.identity, account)) return;
  const effect = `Whoever signs in to this mailbox finds all that is ${shown.displayName}'s, also their money at the bank.`;
  if (!confirm(`Is ${name} the same person as ${shown.displayName}?\n\n${effect}`))
    throw new Error(`Nothing was changed. Give ${name} a mailbox of their own.`);
}

export const invitationPath = (id: string): string => `/admin/api/profiles/${encodeURIComponent(id)}/invitation`;

const ways = requestIds();

/** Makes the way into a mailbox, or sends the one that is out already. */
export async function makeActivation(
  id: string,
  body: { reset?: boolean; existing?: boolean; deliverTo?: string },
): Promise<MailboxActivation> {
  const path = invitationPath(id);
  const answer = await sendOnce(ways, [path, body], (requestId) =>
    api<AdminConfig & { activation: MailboxActivation }>(path, { method: 'POST', body: JSON.stringify({ ...body, requestId }) }),
  );
  config = answer;
  return answer.activation;
}

export function say(words: string, isError = false): void {
  const line = $('#contactEditorProvisionStatus');
  line.textContent = words;
  line.classList.toggle('error', isError);
}
