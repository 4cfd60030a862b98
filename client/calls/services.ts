import type { CameraChoice } from '#page/device/camera.ts';
import type { toast } from '#page/drawing/toast.ts';
import type { Mesh } from './link/mesh.ts';
import type { IceServer } from './rules/room.ts';
import type { chooseCallTone, chosenCallTone } from './tones/choice.ts';
import type { createCallToneFooter } from './tones/footer.ts';
import type { bindCallToneSelect } from './tones/picker.ts';
import type { messageTone, previewCallTone, ring } from './tones/ring.ts';

/** Every sound of calls and messages, and the choice of what a call rings with. */
export interface CallTones {
  ring: typeof ring;
  messageTone: typeof messageTone;
  previewCallTone: typeof previewCallTone;
  chosenCallTone: typeof chosenCallTone;
  chooseCallTone: typeof chooseCallTone;
  bindCallToneSelect: typeof bindCallToneSelect;
  createCallToneFooter: typeof createCallToneFooter;
}

/** What the camera window takes: `use` is given the picture or film that the person accepted. */
export interface CameraOptions extends CameraChoice {
  toast: typeof toast;
  use(file: File): void;
}

interface CallServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the camera for a picture or a film. */
  openCamera(options: CameraOptions): Promise<void>;
  /** Opens the members' conference in a window of its own, else in the page. */
  openConferenceDialog(): Promise<void>;
  /** Leaves the conference and ends camera and microphone; while the page closes, the server is still told. */
  leaveConference(): unknown;
  /** Fills the choice of people to invite to a conference. */
  fillConferenceInvitees(): Promise<void>;
}

/** The members' conference that this page takes part in; its room and participant are empty while there is none. */
interface MemberConferenceState {
  room: string;
  participantId: string;
  mesh?: Mesh;
  /** The person over their background, and the sound. */
  stream?: MediaStream;
  /** The camera's own picture, and the sound. */
  rawStream?: MediaStream;
  /** The shared screen. */
  display?: MediaStream;
  wakeRenderer?(): void;
  stopRenderer?(): void;
  /** The others see the person over a background, and nothing of their room. */
  tracking: boolean;
  /** The chosen background. */
  background?: HTMLImageElement;
  iceServers: IceServer[];
}

declare module '#page/state.ts' {
  interface RoomStates {
    calls: {
      conference: MemberConferenceState;
    };
  }
}

declare module '#page/services.ts' {
  interface Services {
    calls: CallServices;
    /** Loads the call tones. From then on every press opens the page's way to sound. */
    loadCallTones(): Promise<CallTones>;
  }
}
