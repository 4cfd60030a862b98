// The one record that the subsystems of the main page share. It is never replaced: each field is changed in place by the
// subsystem that owns it, and declared by that subsystem's `services.ts`; anybody may read it.
import { stunServers } from './page-settings.ts';

/** The signed-in person. */
export interface SessionIdentity {
  id: string;
  name: string;
  emails: string[];
  isAdmin?: boolean;
  isOrgAdmin?: boolean;
  bondTeam?: boolean;
  productSeller?: boolean;
  productSellerName?: string;
}

export interface State {
  /** The view shown. */
  view: string;
  identity?: SessionIdentity;
  /** The id of the active mailbox; every request about mail, chat, contacts, documents or letters carries it. */
  profile: string;
  /** The mailbox chosen at start, to which the combined list returns. */
  homeProfile: string;
  allMailboxes: boolean;
  aiDraftAvailable: boolean;
  aiLogoAvailable: boolean;
}

const initial: State & Record<string, unknown> = {
  mailboxes: [],
  profile: '',
  folder: 'inbox',
  messages: [],
  selected: undefined,
  selectedIds: new Set(),
  allMailboxes: false,
  homeProfile: '',
  view: 'home',
  identity: undefined,
  aiDraftAvailable: false,
  aiLogoAvailable: false,
  messageAttachments: [],
  documents: [],
  previewObjectUrl: '',
  conference: {
    room: '',
    participantId: '',
    peers: new Map(),
    tracking: false,
    backgroundSlots: new Map(),
    recordingParts: [],
    iceServers: [{ urls: stunServers }],
  },
  contacts: [],
  editingContact: undefined,
  messageDirectory: [],
  messageGroups: [],
  messageTarget: '',
  chatEntry: undefined,
  messageLatest: {},
  memberAvatars: [],
  ownFace: '',
  contactFaces: {},
  stickerPacks: undefined,
  businessCards: [],
  meetingInvitations: new Map(),
  conferenceInvite: undefined,
  threadRequest: 0,
};

export const state: State = initial;
