// The mailbox that he acts for: the page's, or the only one there is. Among several he chooses none.
import { activeProfile } from './conversation.ts';
import { ixoApi } from './ixo-api.ts';

interface Mailboxes {
  mailboxes?: readonly { id: string; displayName?: string }[];
  identity?: { name?: string };
}

let asked: Promise<Mailboxes> | undefined;

export const forgetMailboxes = (): void => {
  asked = undefined;
};

/** `othersName`: the words go out in a name that is not the person's own. */
export async function resolveMailbox(): Promise<{ profile: string; identityName: string; othersName: string }> {
  const known = (window as { zuntMailboxes?: Mailboxes | null }).zuntMailboxes;
  asked ??= known
    ? Promise.resolve(known)
    : ixoApi<Mailboxes>('/api/mailboxes').catch((failure) => {
        forgetMailboxes();
        throw failure;
      });
  const { mailboxes = [], identity } = await asked;
  const active = mailboxes.find(({ id }) => id === activeProfile()) ?? (mailboxes.length === 1 ? mailboxes[0] : undefined);
  if (!active) throw new Error('No mailbox available');
  const { id: profile, displayName = '' } = active;
  return { profile, identityName: identity?.name ?? '', othersName: displayName === identity?.name ? '' : displayName };
}
