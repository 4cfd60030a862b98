import type { api } from '#page/asking/api.ts';
import type { toast } from '#page/drawing/toast.ts';
import type { State } from '#page/state.ts';
import type { $ } from './dom.ts';
import type { NewInvitation } from './invitations/invitations.ts';
import type { ChatPlace } from './place.ts';
import type {
  ChatDraft,
  ChatEntry,
  ChatLatest,
  ChatMessage,
  ChatPage,
  DirectoryUser,
  MeetingInvitation,
  MemberAvatar,
  MessageGroup,
  PostedAttachment,
} from './rules/records.ts';
import type { MemberSticker, StickerPack, StickerSearchResult } from './rules/stickers.ts';

export type * from './rules/records.ts';

/** What other subsystems may ask of the messenger. */
export interface Messenger {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Loads the open conversation; shows its own failure. */
  loadTeamMessages(): Promise<void>;
  /** Loads each conversation's latest message; fails in silence. */
  loadMessageLatest(): Promise<void>;
  /** Loads who can be written to from the active mailbox; rejects when it cannot. */
  loadMessageDirectory(): Promise<void>;
  /** Brings the chat window to life. Called again, it does nothing. */
  startChatWindow(): Promise<void>;
  /** Rings when somebody calls. Called again, it does nothing. */
  watchIncomingCalls?(): void;
  /** Forgets the open chat and shows the chat list. */
  closeChat(): void;
  /** Everybody and every group that can be written to. */
  chatEntries(): readonly ChatEntry[];
  /** Draws the chat list again: contacts or faces have changed. */
  renderChatContacts(): void;
  /** Shows a member's new picture wherever this page shows that member. */
  displayMemberFace(profile: string, face: string): void;
  /** Saves the picture of one of the person's own mailboxes, or removes it, and tells the other windows. */
  persistMemberFace(profile: string, choice?: { photo: string } | { avatar: string }): Promise<void>;
  /** Invites somebody to a meeting. The invitation, or nothing after a failure that the person was told of. */
  sendMeetingInvitation(entry: ChatEntry, wanted: NewInvitation): Promise<MeetingInvitation | undefined>;
  /** The message being written. */
  writtenText(): string;
  /** Puts words in its place, to be looked at; nothing is sent. */
  writeText(text: string): void;
  /** Sends what stands in the composer to the open conversation; shows its own failure. */
  sendComposeToTeam(): Promise<void>;
}

/** What the messenger’s drawing half is given when it is installed. */
export interface MessengerServices {
  $: typeof $;
  api: typeof api;
  state: State;
  toast: typeof toast;
  /** Loads the open conversation again and draws it; shows its own failure. */
  loadTeamMessages(): Promise<void>;
  /** Calls whoever the open chat is with; `true` for a voice call. */
  startChatCall(voiceOnly?: boolean): unknown;
  /** Chooses a message; the chosen one again, or none, lets it go. */
  chooseMessage(message?: ChatMessage): void;
  invitationCard(invitation: MeetingInvitation): HTMLElement;
  /** Turns a 3D sticker in the button's place. */
  showSticker3d(button: HTMLElement, address: string): void;
  /** A round button; its press does not reach the message under it. */
  messageIconButton(icon: 'delete' | 'forward' | 'join', label: string, action: () => unknown): HTMLButtonElement;
  /** Opens a call's or meeting's link where it fits best. */
  openChatMeeting(link: string): unknown;
  messageForwardable(message: ChatMessage): boolean;
  /** Holds a message; the next chat picked receives it. */
  startForward(message: ChatMessage): void;
  /** Shows a message that was changed here as the server keeps it now. */
  showChanged(place: ChatPlace, id: string, message: ChatMessage | undefined): Promise<void>;
  /** Begins a reply, or an edit of `text`; either ends what was in progress. */
  beginDraft(draft: ChatDraft, text?: string): void;
  /** A message's words as their writer last left them: an edit may still be on its way. */
  newestWords(message: ChatMessage): string;
  /** Ends a reply, whose words stay, or an edit, which gives way to the words before it. */
  endDraft(): void;
  /** Marks the chosen message in the conversation. */
  showChosenMessage(): void;
  renderChatAvatar(node: HTMLElement | null, person: { name: string; face?: string; group?: boolean }): void;
  chatEntries(): readonly ChatEntry[];
  /** `needle` is in lower case. */
  chatEntryMatches(entry: ChatEntry, needle: string): boolean;
  /** Opens a chat, or forwards the held message to it. */
  selectChat(entry: ChatEntry): Promise<void>;
  /** Shows how the person of the open chat can be written to, called and invited. */
  showWays(entry: ChatEntry): void;
  closeChat(): void;
  loadMessageLatest(): Promise<void>;
  /** What the chat list is searched for. */
  chatSearch(): string;
  newContact(): void;
}

/** A file on its way into a message. */
export interface UploadItem {
  name: string;
  file?: Blob;
  contentBase64?: string;
  type?: string;
  contentType?: string;
  /** Seconds, of a voice message. */
  duration?: number;
}

/** What the drawing half gives back. */
export interface MessagesView {
  /** Draws the open conversation from its latest page. */
  renderConversation(latest: readonly ChatMessage[], options?: { more?: boolean }): void;
  /** Shows receipts, typing and presence. */
  showStatus(page?: ChatPage): void;
  renderChatList(): void;
  listedChats(): readonly ChatEntry[];
  /** Shows the people of a name in New chat. */
  askWhichOne(name: string): void;
  /** Draws the sheet of the chosen message. */
  showActions(): void;
  /** Draws the bar of the reply or edit in progress. */
  showDraft(): void;
  /** Puts each file on the server once; rejects when one of them fails. */
  upload(items: readonly UploadItem[], where?: { profile: string; target: string }): Promise<PostedAttachment[]>;
  composerState(): void;
  /**
   * A message of the open conversation was changed here, and may stand further up than the latest page reaches: shows it as the server
   * keeps it now, or takes it out when it is gone for this mailbox.
   */
  replaceMessage(id: string, message: ChatMessage | undefined): void;
  /** The messages that one bubble shows, this one among them. */
  shownWith(message: ChatMessage): readonly ChatMessage[];
  /** What both sides of the open conversation wrote last, oldest first. */
  lastWords(most: number): { own: string[]; others: string[] };
}

export type InstallMessagesWindow = (services: MessengerServices) => MessagesView;

declare module '#page/state.ts' {
  interface RoomStates {
    messenger: {
      /** The members that can be written to, without the active mailbox. */
      messageDirectory: DirectoryUser[];
      /** Those who are gone, and with whom the active mailbox has talked. */
      formerMembers: DirectoryUser[];
      messageGroups: MessageGroup[];
      memberAvatars: MemberAvatar[];
      /** The active mailbox's own picture; empty when it has none. */
      ownFace: string;
      /** The conversation that is read and written; empty while there is none. */
      messageTarget: string;
      /** The chat open in the chat window. */
      chatEntry?: ChatEntry;
      messageLatest: ChatLatest;
      /** The chat that was open last. */
      lastChat?: string;
      /** A chat that was to open while its person was at something else. It stands in the list, also before its first message. */
      waitingChat?: string;
      /** The members who are ticked in New chat, by their mailboxes. */
      chatTicked: Set<string>;
      /** Whether the chat list could be read; nothing while that is not known. */
      chatsRead?: boolean;
      chosenMessage?: ChatMessage;
      /** Held until a chat is picked that receives it. */
      forwarding?: ChatMessage;
      /** The files of the chats' next messages, each with its chat. */
      messageAttachments: StagedFile[];
      messageDraft?: ChatDraft;
      /** What is written now is sent encrypted. */
      messageSealed?: boolean;
      /** A prepared invitation to the point-of-sale demonstration, and the conversation it is for. */
      posDemoInvitation?: boolean;
      posDemoInvitationTarget?: string;
      meetingInvitations: Map<string, MeetingInvitation>;
      /** The ready-made packs; nothing until they were read. */
      stickerPacks?: StickerPack[];
      /** The chosen tab of the sticker sheet: "mine", "cards" or a pack. */
      stickerPack?: string;
      ownStickers: MemberSticker[];
      make3d: boolean;
      makeAi: boolean;
      /** What the last search for stickers found. */
      stickerResults: StickerSearchResult[];
      /** How the next sticker is made of a chosen file. */
      stickerMake?: 'picture' | 'avatar' | '3d';
      stickerKind: 'gif' | 'sticker';
      stickerEditing: boolean;
      /** Own stickers to be removed. */
      stickerChosen: Set<string>;
      stickerFinding: boolean;
      gifQuery: string;
    };
  }
}

/** A file of a chat's next message. */
export interface StagedFile {
  id: string;
  /** The chat that it was chosen in, as `chatKey` names it. */
  chat: string;
  name: string;
  size: number;
  type: string;
  /** The file itself, or the bytes of a picture that was made smaller. */
  file?: File;
  contentBase64?: string;
  /** Seconds, of a voice message. */
  duration?: number;
  /** It is on its way. */
  isLeaving?: boolean;
  /** The device has it too, so that it outlives the page. */
  isKept?: boolean;
  /** It goes out encrypted; no device keeps it. */
  isSealed?: boolean;
}

declare module '#page/window-channel.ts' {
  interface WindowNews {
    /** A chat window watches the calls of this mailbox: the others let it ring. */
    'messages-rings': { profile: string };
    /** A page that is no chat window watches the calls of this mailbox. */
    'page-rings': { profile: string };
    /** Somebody took or declined a call in another window; `code` is that of one that was taken. */
    'call-answered': { id: string; code: string };
    'chats-opened': object;
    /** What the page of a call says to chats that were opened meanwhile. */
    'call-goes-on': { code: string };
  }
}

declare global {
  interface Window {
    /** Lets somebody place a picture of theirs, by its file or address, and saves it as their face. */
    zuntPictureTool?(source: Blob | string): unknown;
    /** The chat that is open in this page, for the Connect panel of another: its number, and what is being written. */
    zuntChat?(): { phone: string; text: string } | undefined;
  }
}

declare module '#page/services.ts' {
  interface Services {
    messenger: Messenger;
  }
}
