// Whose picture stands for a contact. A member has one of their own; for anybody else a mailbox chooses.
import type { StoredContact } from './contact.ts';
import { profileOfContact } from './contact-list.ts';

export interface FaceContext {
  /** The active mailbox. */
  profile: string;
  /** The addresses of the person who is signed in. */
  ownAddresses: readonly string[];
  mailboxes: readonly { id: string; mailbox: string }[];
  directory: readonly { id: string; address: string }[];
}

const sameAddress = (one: string, other: string): boolean => !!one && one.trim().toLowerCase() === other.trim().toLowerCase();
const addressOf = ({ email, emails }: Partial<StoredContact>): string => email || emails?.[0]?.value || '';

/** `member:` and a profile, or `contact:` and an id; empty for a contact that is not saved. */
export function contactFaceKey(contact: Partial<StoredContact>, { profile, ownAddresses, mailboxes, directory }: FaceContext): string {
  if (!contact.id) return '';
  const address = addressOf(contact);
  const member =
    profileOfContact(contact) ||
    mailboxes.find(
      ({ id, mailbox }) => sameAddress(address, mailbox) && (id === profile || ownAddresses.some((own) => sameAddress(own, mailbox))),
    )?.id ||
    directory.find((one) => sameAddress(address, one.address))?.id;
  return member ? `member:${member}` : `contact:${contact.id}`;
}

/** The mailbox of the person's own that a face key means; empty for anybody else's. Only these take a photo. */
export function contactPhotoProfile(key: string, { profile, mailboxes }: Pick<FaceContext, 'profile' | 'mailboxes'>): string {
  const id = key.startsWith('member:') ? key.slice('member:'.length) : '';
  return id && (id === profile || mailboxes.some((mailbox) => mailbox.id === id)) ? id : '';
}

interface KnownFaces extends Pick<FaceContext, 'profile' | 'mailboxes'> {
  messageDirectory: readonly { id: string; address: string; face?: string }[];
  ownFace: string;
  contactFaces: Readonly<Record<string, string>>;
  facesByAddress: Readonly<Record<string, string>>;
}

/** Whose picture belongs to which address, as the chats and the address book show it. */
export function facesOfAddresses({
  profile,
  mailboxes,
  messageDirectory,
  ownFace,
  contactFaces,
  facesByAddress,
}: KnownFaces): Map<string, string> {
  const faces = new Map(Object.entries(facesByAddress));
  const add = (address: string, id: string, own = ''): void => {
    const face = own || contactFaces[`member:${id}`];
    if (address && face) faces.set(address.toLowerCase(), face);
  };
  for (const { id, address, face } of messageDirectory) add(address, id, face);
  for (const { id, mailbox } of mailboxes) add(mailbox, id, id === profile ? ownFace : '');
  return faces;
}
