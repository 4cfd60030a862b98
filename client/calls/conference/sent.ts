// What the others see and hear of this person, and how it changes during a conference.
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
export async function sendPicture(track: MediaStreamTrack | null): Promise<void> {
  const { mesh } = conference;
  if (!mesh) return;
  await Promise.allSettled(
    [...mesh.peers].map(async ([id, peer]) => {
      const line = peer.getTransceivers().find(({ receiver, direction }) => receiver.track.kind === 'video' && direction !== 'stopped');
      if (!line) return;
      const isNew = !!track && !line.direction.includes('send');
      try {
        await line.sender.replaceTrack(track);
      } catch {
        // Rather no picture than the one before.
        peer.removeTrack(line.sender);
        return;
      }
      if (!isNew) return;
      line.direction = 'sendrecv';
      await mesh.offer(id, peer);
    }),
  );
}
