// What a chat message can hold beside words and files, with all that can be said of each kind without drawing it. Page and server read it
// here; how each is drawn stands in `conversation/message-kinds.ts`.

/** A person's card, passed on in a chat. */
export interface ForwardedContact {
  name: string;
  picture?: string;
  member?: boolean;
  jobTitle?: string;
  organization?: string;
  phones?: { value: string }[];
  emails?: { value: string }[];
  street?: string;
  postalCode?: string;
  city?: string;
  region?: string;
  country?: string;
}

/** Of several in one message the first counts. */
export interface MessageKinds {
  invitation: { id: string };
  sticker: { id: string; image: string; label?: string; credit?: string; view3d?: string; href?: string };
  card: { name: string };
  contact: ForwardedContact;
  call: { id: string; code: string; audio?: boolean };
  /** An encrypted message: the picture of its code, and what stands behind `/mail/encrypted/`. */
  sealed: { qr: string; token: string };
}
export type KindName = keyof MessageKinds;

interface Kind<Held> {
  /** What stands for it where there are no words: while it is answered, and for whoever hears the page. */
  called(held: Held): string;
  /** The same in the answer, the list of chats and alerts, where it can say more. */
  listed?(held: Held): string;
  /** The words beside it are its writer's own, who can change them. */
  hasOwnWords: boolean;
  passedOnBy: 'everybody' | 'sender' | 'nobody';
  /** An encrypted message can hold it, and shows it on its own page. */
  canBeSealed: boolean;
}

const MESSAGE_KINDS = {
  invitation: { called: () => 'Invitation', hasOwnWords: false, passedOnBy: 'nobody', canBeSealed: false },
  sticker: { called: () => 'Sticker', hasOwnWords: false, passedOnBy: 'everybody', canBeSealed: true },
  card: {
    called: () => 'Business card',
    listed: ({ name }) => name || 'Business card',
    hasOwnWords: false,
    passedOnBy: 'everybody',
    canBeSealed: true,
  },
  contact: { called: () => 'Contact', listed: ({ name }) => name, hasOwnWords: true, passedOnBy: 'everybody', canBeSealed: true },
  call: {
    called: ({ audio }) => (audio ? 'Voice call' : 'Video call'),
    hasOwnWords: false,
    passedOnBy: 'sender',
    canBeSealed: false,
  },
  sealed: { called: () => 'Encrypted message', hasOwnWords: false, passedOnBy: 'nobody', canBeSealed: false },
} satisfies { [Name in KindName]: Kind<MessageKinds[Name]> };

export type SealableKind = { [Name in KindName]: (typeof MESSAGE_KINDS)[Name]['canBeSealed'] extends true ? Name : never }[KindName];

export const KIND_NAMES = Object.keys(MESSAGE_KINDS) as KindName[];

type Holding = Partial<MessageKinds>;

/** What a message holds of all this, and nothing else of it. */
export const heldIn = (message: Holding): Holding =>
  Object.fromEntries(KIND_NAMES.flatMap((name) => (message[name] ? [[name, message[name]]] : [])));

const kindsIn = (message: Holding): Kind<never>[] => KIND_NAMES.flatMap((name) => (message[name] ? MESSAGE_KINDS[name] : []));

export const holdsNothing = (message: Holding): boolean => kindsIn(message).length === 0;

/** What the first of them is called; `isListed` where there is room to say more. Empty for words and files alone. */
export function kindWords(message: Holding, { isListed = false } = {}): string {
  const name = KIND_NAMES.find((one) => message[one]);
  if (!name) return '';
  const kind: Kind<never> = MESSAGE_KINDS[name];
  return ((isListed && kind.listed) || kind.called)(message[name] as never);
}

/** Whether the words of a message can be changed by their writer. */
export const hasOwnWords = (message: Holding & { body: string; deletedAt?: string }): boolean =>
  !message.deletedAt && !!message.body && kindsIn(message).every((kind) => kind.hasOwnWords);

/** Whether a mailbox can pass a message on. */
export const canBePassedOn = (message: Holding & { deletedAt?: string; senderProfileId: string }, mailbox: string): boolean =>
  !message.deletedAt &&
  kindsIn(message).every(
    ({ passedOnBy }) => passedOnBy === 'everybody' || (passedOnBy === 'sender' && message.senderProfileId === mailbox),
  );

export const canBeSealed = (message: Holding): boolean => kindsIn(message).every((kind) => kind.canBeSealed);
