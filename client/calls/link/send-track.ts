// What the others are sent changes while a call runs: another camera, a screen, a microphone that was off at first.
import type { Mesh } from './mesh.ts';

export type Kind = 'audio' | 'video';

/** Sends everybody another picture or sound, or none. */
export async function sendTrack(mesh: Mesh | undefined, kind: Kind, track: MediaStreamTrack | null): Promise<void> {
  if (!mesh) return;
  await Promise.allSettled(
    [...mesh.peers].map(async ([id, peer]) => {
      const line = peer.getTransceivers().find(({ receiver, direction }) => receiver.track.kind === kind && direction !== 'stopped');
      if (!line) {
        // The answer to their offer, which is on its way, brings it.
        if (track) peer.addTrack(track);
        return;
      }
      const isNew = !!track && !line.direction.includes('send');
      try {
        await line.sender.replaceTrack(track);
      } catch {
        // Rather nothing than what was sent before.
        peer.removeTrack(line.sender);
        return;
      }
      if (!isNew) return;
      line.direction = 'sendrecv';
      await mesh.offer(id, peer);
    }),
  );
}
