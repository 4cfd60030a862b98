// What the others see and hear of this person.
import { sendTrack } from '../link/send-track.ts';
import { state } from '../state.ts';

const { conference } = state;

/** The camera as the person chose to show it. */
export const cameraStream = (): MediaStream | undefined => (conference.tracking ? conference.stream : conference.rawStream);

/** Who comes while a screen is shared sees it too. */
export function sentStream(): MediaStream {
  const { display } = conference;
  const camera = cameraStream() ?? new MediaStream();
  return display ? new MediaStream([...camera.getAudioTracks(), ...display.getVideoTracks()]) : camera;
}

/** Sends another picture to everybody, or none. */
export const sendPicture = (track: MediaStreamTrack | null): Promise<void> => sendTrack(conference.mesh, 'video', track);
