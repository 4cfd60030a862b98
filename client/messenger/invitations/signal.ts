// Signal takes no text from another app: the first press makes the invitation, the second copies its words and opens the person's chat.
import { messengerLink } from '#contacts/rules/reach.ts';
import { copyText } from '#page/copy-field.ts';
import { toast } from '#page/toast.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';
import { createInvitation, keepInvitation } from './invitations.ts';

let prepared: { key: string; text: string } | undefined;

const button = (): HTMLButtonElement => document.querySelector<HTMLButtonElement>('.chat-invite-signal')!;

/** Another chat is open. */
export function forgetSignalInvitation(): void {
  prepared = undefined;
  button().textContent = 'Signal';
}

export async function inviteBySignal(entry: ChatEntry, { at, title }: { at: string; title: string }): Promise<void> {
  const { profile } = state;
  if (prepared?.key === entry.key) {
    const { text } = prepared;
    forgetSignalInvitation();
    // Some browsers copy only while the page has the focus, which the new window takes.
    const copying = copyText(text);
    window.open(messengerLink('signal', entry.phone ?? ''), '_blank', 'noopener');
    toast((await copying) ? 'The invitation is copied - paste it in Signal' : 'Copy the invitation from the chat and paste it in Signal');
    return;
  }
  button().disabled = true;
  try {
    const { invitation, text } = await createInvitation(profile, entry, { at, title, channel: 'signal' });
    if (state.profile === profile) keepInvitation({ ...invitation, sent: true });
    if (state.chatEntry?.key !== entry.key) return;
    prepared = { key: entry.key, text };
    button().textContent = 'Copy and open Signal';
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    button().disabled = false;
  }
}
