// Signal takes no text from another app: the first press makes the invitation, the second copies its words and opens the person's chat.
import { messengerLink } from '#contacts/rules/reach.ts';
import { toast } from '#page/drawing/toast.ts';
import { copyText } from '#page/forms/copy-field.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';
import { createInvitation, keepInvitation, mayBeRead, takeBackInvitation } from './invitations.ts';

interface Wanted {
  at: string;
  title: string;
}
let prepared: ({ key: string; text: string; profile: string; id: string } & Wanted) | undefined;

const button = (): HTMLButtonElement => document.querySelector<HTMLButtonElement>('.chat-invite-signal')!;

/** Another chat is open. */
export function forgetSignalInvitation(): void {
  prepared = undefined;
  button().textContent = 'Signal';
}

export async function inviteBySignal(entry: ChatEntry, { at, title }: Wanted): Promise<void> {
  const { profile } = state;
  const before = prepared?.key === entry.key ? prepared : undefined;
  if (before?.at === at && before.title === title) {
    forgetSignalInvitation();
    // Some browsers copy only while the page has the focus, which the new window takes.
    const copying = copyText(before.text);
    window.open(messengerLink('signal', entry.phone ?? ''), '_blank', 'noopener');
    toast((await copying) ? 'The invitation is copied - paste it in Signal' : 'Copy the invitation from the chat and paste it in Signal');
    return;
  }
  if (entry.kind !== 'contact' && !mayBeRead()) return;
  button().disabled = true;
  try {
    // It says another time or title than is meant now.
    if (before) {
      await takeBackInvitation(before.profile, before.id);
      forgetSignalInvitation();
    }
    const { invitation, text, done } = await createInvitation(profile, entry, { at, title, channel: 'signal' });
    done();
    if (state.profile === profile) keepInvitation({ ...invitation, sent: true });
    if (state.chatEntry?.key !== entry.key) return;
    prepared = { key: entry.key, text, profile, id: invitation.id, at, title };
    button().textContent = 'Copy and open Signal';
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    button().disabled = false;
  }
}
