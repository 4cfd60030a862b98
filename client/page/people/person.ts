// Who is signed in, and the mailbox that the page works as: every request about mail, chat, contacts, documents or letters carries it.
import type { Mailbox } from '#mail/rules/records.ts';
import type { MailboxesAnswer, SessionIdentity } from '../rules/person.ts';
import { roomState } from '../state.ts';

export type * from '../rules/person.ts';

interface PersonState {
  identity?: SessionIdentity;
  mailboxes: readonly Mailbox[];
  /** The id of the active mailbox. */
  profile: string;
  /** The mailbox that the person chose, to which the combined list returns. */
  homeProfile: string;
  /** The list shows all mailboxes together, where there are several. */
  allMailboxes: boolean;
  aiDraftAvailable: boolean;
  aiLogoAvailable: boolean;
  /** Where the person wrote last; the assistant's changes go there. */
  ixoLastActiveSurface?: 'compose' | 'team-message';
}

declare module '../state.ts' {
  interface RoomStates {
    page: PersonState;
  }
}

const own = roomState<'page'>({
  mailboxes: [],
  profile: '',
  homeProfile: '',
  allMailboxes: false,
  aiDraftAvailable: false,
  aiLogoAvailable: false,
});

export function knowPerson({ identity, mailboxes = [], aiDraftAvailable, aiLogoAvailable }: MailboxesAnswer): void {
  own.identity = identity;
  own.mailboxes = mailboxes;
  own.aiDraftAvailable = !!aiDraftAvailable;
  own.aiLogoAvailable = !!aiLogoAvailable;
}

export function knowMailboxes(mailboxes: readonly Mailbox[]): void {
  own.mailboxes = mailboxes;
}

/** Something of a mailbox was saved, such as its signature. */
export function changeMailbox(profile: string, changes: Partial<Mailbox>): void {
  own.mailboxes = own.mailboxes.map((mailbox) => (mailbox.id === profile ? { ...mailbox, ...changes } : mailbox));
}

/** As whom somebody goes on beside the mail in hand: among the mails of all mailboxes that can be any of them. */
export const speakingAs = (): string => own.homeProfile || own.profile;

/** Whose name somebody's words go out in, where that is not their own: that of a colleague's mailbox, or a team's. */
export function nameSpokenIn(profile: string): string {
  const name = own.mailboxes.find(({ id }) => id === profile)?.displayName ?? '';
  return name === own.identity?.name ? '' : name;
}

/** The assistant goes along with the mail in hand, unless it is somebody else's. */
function helpingAs(): string {
  const isOthers = own.mailboxes.find(({ id }) => id === own.profile)?.isOthers;
  return (isOthers && own.homeProfile) || own.profile;
}

/** Works as a mailbox; as one that the person chose, it is also the one to return to. */
export function actAs(profile: string, { chosen = false } = {}): void {
  own.profile = profile;
  if (chosen) own.homeProfile = profile;
  const { dataset } = document.body;
  const speaking = helpingAs();
  if (dataset.ixoProfile === speaking) return;
  // The assistant acts for the same mailbox.
  dataset.ixoProfile = speaking;
  dispatchEvent(new Event('ixo:profile-changed'));
}

export function listAllMailboxes(all: boolean): void {
  own.allMailboxes = all;
}

export function writesIn(surface: PersonState['ixoLastActiveSurface']): void {
  own.ixoLastActiveSurface = surface;
}
