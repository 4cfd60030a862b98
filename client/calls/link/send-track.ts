// What the others are sent changes while a call runs: another camera, a screen, a microphone that was off at first.
import { h } from '#ui/h.ts';
import type { Mesh } from './mesh.ts';

export type Kind = 'audio' | 'video';

/** Without a new picture, browsers go on showing the last one. */
function darkness(): MediaStreamTrack {
  const canvas = h('canvas', { width: 160, height: 90 });
  const drawing = canvas.getContext('2d')!;
  // A picture goes out when it is drawn; one may be lost before the line follows.
  for (const after of [0, 200, 1000, 3000]) setTimeout(() => drawing.fillRect(0, 0, canvas.width, canvas.height), after);
  return canvas.captureStream().getVideoTracks()[0]!;
}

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
      if (!track && !line.sender.track) return;
      try {
        await peer.whileOpen(line.sender.replaceTrack(track ?? (kind === 'video' ? darkness() : null)));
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
