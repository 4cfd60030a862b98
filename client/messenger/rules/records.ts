// What the messenger's two halves and the server say to each other: chats, messages, and the answers of `/api/messages` and its
// neighbours. Times are ISO texts unless a field says otherwise.

import type { MessageKinds } from './message-kinds.ts';

export type { ForwardedContact } from './message-kinds.ts';

/** Whom one can write to. Built from the directory, the groups and the address book whenever it is asked for; never kept. */
export interface ChatEntry {
  /** `direct:`, `group:` or `contact:` and the id of the mailbox, the group or the contact; see `conversations.ts`. */
  key: string;
  /**
   * A `contact` is outside the platform: written to by link or e-mail, never through `/api/messages`. A `former` member is gone; what was
   * said can be read.
   */
  kind: 'member' | 'group' | 'contact' | 'former';
  profileId?: string;
  name: string;
  /** What this mailbox's address book calls them; empty when it does not. */
  nickname: string;
  /** A member's address, a group's size, or a contact's e-mail or phone. */
  detail: string;
  /** Digits with an optional plus in front. */
  phone?: string;
  email?: string;
  /** The member's own picture. */
  own?: string;
  /** Names the picture that this mailbox chose for them. */
  faceKey?: string;
  /** The picture to show: the member's own, else the chosen one, else empty. */
  face?: string;
}

export interface DirectoryUser {
  /** The mailbox id. */
  id: string;
  name: string;
  /** Empty for a shop's seller who is not in the directory. */
  address: string;
  /** The address of the member's own picture; empty when there is none. */
  face?: string;
  blocked?: boolean;
}

export interface MessageGroup {
  id: string;
  name: string;
  memberProfileIds: string[];
}

/** A drawn face that people can choose. */
export interface MemberAvatar {
  key: string;
  label: string;
  image: string;
}

/** The answer of `/api/message-directory`. It lists the asking mailbox too. */
export interface MessageDirectory {
  users: DirectoryUser[];
  /** Whom the mailbox has talked with who is gone since. */
  former: DirectoryUser[];
  groups: MessageGroup[];
  avatars: MemberAvatar[];
  ownFace: string;
}

export interface ChatAttachment {
  name: string;
  contentType: string;
  /** The id under which the server keeps the bytes. */
  media?: string;
  /** The file itself, inside the message. Another member's client wrote it: `dataFile` tells whether it may be used. */
  dataUrl?: string;
  voice?: boolean;
  /** Seconds, of a voice message. */
  duration?: number;
  /** A business card's front and back, where they are kept apart. */
  faces?: string[];
}

export interface QuotedMessage {
  id: string;
  senderProfileId: string;
  sender: string;
  text: string;
}

export interface ChatMessage extends Partial<MessageKinds> {
  id: string;
  /** The person who wrote it; a person can have several mailboxes. */
  senderId: string;
  /** The mailbox it was sent from. */
  senderProfileId: string;
  sender: string;
  /** Staff wrote it in the bank's name, which it shows. Only the server says so. */
  fromBank?: true;
  /** Empty for files alone. */
  body: string;
  sentAt: string;
  editedAt?: string;
  deletedAt?: string;
  /** Whom it was for had blocked the sender. */
  neverCame?: boolean;
  forwarded?: boolean;
  replyTo?: QuotedMessage;
  attachments?: ChatAttachment[];
  /** One emoji for each mailbox that reacted. */
  reactions?: Record<string, string>;
}

/** A file that a new message names: kept on the server already, or carried along as a data address. */
export type PostedAttachment =
  | { media: string; name: string; voice?: boolean; duration?: number; faces?: string[] }
  | { name: string; contentType: string; dataUrl: string };

/** The body of a POST to `/api/messages`. */
export interface ChatPost {
  profile: string;
  target: string;
  body?: string;
  attachments?: PostedAttachment[];
  /** Encrypted. */
  sealed?: boolean;
  purpose?: 'pos-demo-invitation';
  /** The id of the message answered. */
  replyTo?: string;
  /** The same on every try, so that the server takes a message once. */
  clientMessageId?: string;
  /** The person who wrote it, when it may have waited on the device. */
  clientOwner?: string;
  businessCard?: string;
  sticker?: string;
  /** A mailbox id: passes a member on. */
  member?: string;
  contact?: object;
  /** The assistant sends it for the person. */
  viaIxo?: boolean;
}

/** Up to when the others received and read. */
export interface ChatReceipts {
  delivered?: string;
  read?: string;
}

export interface ChatPresence {
  online?: boolean;
  lastSeen?: string;
}

/** The answer of a read of one conversation. */
export interface ChatPage {
  /** Oldest first, at most 100: the latest, or those before the message that the request named. Absent when nothing changed. */
  messages?: ChatMessage[];
  /** There are older ones. */
  more?: boolean;
  /** Names this state of the conversation; a later request hands it back as `known`. */
  stamp?: string;
  unchanged?: boolean;
  receipts?: ChatReceipts;
  /** Names of those who are typing now. */
  typing?: string[];
  /** The codes of the calls in it that ring, or in which somebody is. */
  openCalls?: string[];
  presence?: ChatPresence;
  /** Who belongs to a group; absent when nothing changed. */
  memberProfileIds?: string[];
}

export interface LatestMessage {
  sentAt: string;
  kind: 'call' | 'deleted' | 'message';
  own: boolean;
  sender: string;
  senderProfileId: string;
  text: string;
  /** How many of the others' messages wait to be read. */
  unread: number;
  /** The other member is here now. */
  online: boolean;
  /** How many of the mailbox's last hundred messages belong to this conversation. */
  often: number;
}

/** Each conversation's latest message, by its key. */
export type ChatLatest = Record<string, LatestMessage>;

export interface CallLogEntry {
  id: string;
  /** The conversation it rang in. */
  key: string;
  at: string;
  missed: boolean;
  audio: boolean;
}

/** The reply or edit in progress: `replyTo` or `editing` names the message. */
export interface ChatDraft {
  replyTo?: string;
  editing?: string;
  who: string;
  what: string;
  picture: string;
}

/** A meeting that somebody was invited to. */
export interface MeetingInvitation {
  id: string;
  code: string;
  title: string;
  /** When it begins, in words. */
  when: string;
  startsAt: string;
  timeZone?: string;
  status: string;
  statusText: string;
  proposedAt?: string;
  picture?: boolean;
  inviterName?: string;
  invitee: { profileId?: string; name?: string; email?: string; phone?: string };
  /** The active mailbox sent it. */
  sent: boolean;
  sentAt?: string;
}

/** What the other routes answer. */
export interface SentAnswer {
  message: ChatMessage;
}
export interface LatestAnswer {
  latest: ChatLatest;
  /** Another one once pins, archive or blocks have changed. */
  arranged: string;
}
export interface CallsAnswer {
  /** Newest first. */
  calls: CallLogEntry[];
}
export interface ListsAnswer {
  /** Conversation keys, the one archived last first. */
  archived: string[];
  /** Mailbox ids. */
  blocked: string[];
}
export interface PinsAnswer {
  /** Conversation keys, the one pinned last first. */
  pins: string[];
}
export interface MediaAnswer {
  media: string;
}
/** A copy of a filed document, for a message to name. */
export interface CloudMediaAnswer extends MediaAnswer {
  name: string;
}
/** A business card as one file, and its sides. */
export interface CardMediaAnswer extends CloudMediaAnswer {
  faces?: string[];
}
export interface GroupAnswer {
  group: MessageGroup;
}
