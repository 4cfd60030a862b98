// What the devices in a call ask of the server, and what it answers.
import type { ReceivedSignal } from './signals.ts';

export const MOST_PARTICIPANTS = 12;

export interface ConferenceParticipant {
  id: string;
  name: string;
}

export interface IceServer {
  urls: string[];
  username?: string;
  credential?: string;
}

export interface ConferenceJoinAnswer {
  /** For this stay in the room. */
  participantId: string;
  /** The room's name. */
  room: string;
  /** The others who are there already. */
  participants: ConferenceParticipant[];
}

export interface ConferenceConfig {
  /** Servers that help two devices to find each other. */
  iceServers?: IceServer[];
  /** It was made as a voice call: cameras start switched off. */
  audio?: boolean;
}

/** What one device tells another. The server carries each request id out once. */
export interface CallSignal {
  participantId: string;
  to: string;
  type: 'offer' | 'answer' | 'candidate';
  payload: unknown;
  requestId: string;
}

export interface SignalsAnswer {
  /** Everybody in the room, with whoever asks. */
  participants: ConferenceParticipant[];
  /** Those whose connection to the server is gone, and who have not left. Their connections to the others may go on. */
  silent?: ConferenceParticipant[];
  /** Those that were not acknowledged, oldest first. */
  signals: ReceivedSignal[];
  /** Nobody else is there now, and others may still come: of the group that this person called, or to a meeting. */
  ringsOn?: boolean;
}

/** A link that lets somebody outside come into a member's conference, with the words for a mail. */
export interface ConferenceInvitation {
  joinUrl: string;
  message: string;
}
