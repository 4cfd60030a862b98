// The company mailbox of the contact in the editor. The open card itself tells late answers whether they are still wanted.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { $ } from '../dom.ts';
import { type OpenCard, openCard } from '../open-card.ts';
import type { AdminConfig, MailboxActivation, PasswordAccountRow, ProvisionedProfile } from '../rules/provisioning.ts';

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

export const profileOpen = (): ProvisionedProfile | undefined => config?.profiles[mailbox.id];

/** Gives what tells whether the editor still shows the same card. */
export function thisCard(): () => boolean {
  const card: OpenCard | undefined = openCard();
  return () => openCard() === card;
}

/** Gives the line in which it stands. */
type Say = (words: string, isError?: boolean) => HTMLElement;
/** Called at a press. What becomes of it is said at its card, or with the person's name where another one is open by then. */
export function sayAtCard(say: Say): (words: string, isError?: boolean) => void {
  const isOpen = thisCard();
  const isThere = stillThere();
  const name = openCard()?.contact?.name || 'New contact';
  return (words, isError = false) => {
    if (!isOpen()) return toast(`${name}: ${words}`, isError ? 'error' : '');
    const line = say(words, isError);
    // In a low window it stands below the edge. What was done shows in the card, where a new password stays in sight, to be told.
    if (isError && isThere()) line.scrollIntoView({ block: 'nearest' });
  };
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

export function say(words: string, isError = false): HTMLElement {
  const line = $('#contactEditorProvisionStatus');
  line.textContent = words;
  line.classList.toggle('error', isError);
  return line;
}
