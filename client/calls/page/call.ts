// What this page knows of its call.
import type { Mesh } from '../link/mesh.ts';
import { callInputs } from '../rules/call-inputs.ts';
import type { IceServer } from '../rules/room.ts';
import { arrivalAt } from './arrival.ts';

const root = document.documentElement;

const token = root.dataset.chatInvite ?? location.pathname.split('/').at(-1)!;
const { isAnswered, isAnsweredAgain, stay } = arrivalAt(token);

export { isAnsweredAgain };
/** What goes on here after the page was loaded again. */
export const earlierStay = stay;

export const inputs = callInputs({
  address: new URL(location.href),
  token,
  isPrivateChat: root.classList.contains('guest-invitation'),
  isAnswered,
  goesOn: !!stay,
});

interface CallPageState {
  /** The present stay in the room; none while the page has not joined. */
  mesh?: Mesh;
  room: string;
  /** What the others are sent, what is recorded and what shows as one's own picture. */
  stream: MediaStream;
  /** The shared screen. */
  display?: MediaStream;
  iceServers: IceServer[];
  /** The page is letting go of its camera; a join under way gives up. */
  isLeaving: boolean;
  /** Somebody else has been here with this person. */
  hasMet: boolean;
  /** Others were there at joining and have not been seen yet. */
  awaitsOthers: boolean;
}

export const call: CallPageState = {
  room: '',
  stream: new MediaStream(),
  iceServers: [],
  isLeaving: false,
  hasMet: false,
  awaitsOthers: false,
};

/** Whether the dark screen of an accepted call stands in place of the set-up. */
export const onCallScreen = (): boolean => root.classList.contains('answered-call');
