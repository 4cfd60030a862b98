import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { privateConferenceCamera, stopTracks } from './private-camera.ts';
import type { Mask, Segmenter } from './segmenter.ts';

/** Finds the red person in a green room, as late as a slow device does. */
let find: (picture: ImageBitmap) => Promise<Mask>;
vi.mock('./segmenter.ts', () => ({
  openSegmenter: async (): Promise<Segmenter> => ({ look: (picture) => find(picture), close() {} }),
}));

async function findRed(picture: ImageBitmap): Promise<Mask> {
  const { width, height } = picture;
  const drawing = new OffscreenCanvas(width, height).getContext('2d')!;
  drawing.drawImage(picture, 0, 0);
  const { data } = drawing.getImageData(0, 0, width, height);
  const confidences = new Uint8Array(width * height);
  for (let at = 0; at < confidences.length; at += 1) confidences[at] = data[at * 4]! > 200 && data[at * 4 + 1]! < 40 ? 255 : 0;
  await new Promise((resolve) => setTimeout(resolve, 120));
  return { width, height, confidences };
}

let room: MediaStream;
let drawing: ReturnType<typeof setInterval>;
beforeEach(() => {
  find = findRed;
  const canvas = document.createElement('canvas');
  canvas.width = 320;
  canvas.height = 180;
  const context = canvas.getContext('2d')!;
  let left = 0;
  const draw = (): void => {
    context.fillStyle = '#00ff00';
    context.fillRect(0, 0, 320, 180);
    context.fillStyle = '#ff0000';
    left = (left + 12) % 240;
    context.fillRect(left, 40, 80, 140);
  };
  draw();
  drawing = setInterval(draw, 33);
  room = canvas.captureStream(30);
  room.addTrack(new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0]!);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => room);
});
afterEach(() => {
  clearInterval(drawing);
  vi.restoreAllMocks();
});

test('of somebody who moves, the others see the person and nothing of the room', async () => {
  const failed = vi.fn();
  const camera = await privateConferenceCamera({ isTracking: () => true, background: () => undefined, failed, letGo() {} });
  const seen = document.createElement('video');
  seen.muted = true;
  seen.srcObject = camera.stream;
  await seen.play();
  const look = new OffscreenCanvas(320, 180).getContext('2d', { willReadFrequently: true })!;
  let mostRed = 0;
  let mostGreen = 0;
  await expect
    .poll(
      () => {
        look.drawImage(seen, 0, 0);
        const { data } = look.getImageData(0, 0, 320, 180);
        for (let at = 0; at < data.length; at += 4) {
          mostRed = Math.max(mostRed, data[at]!);
          mostGreen = Math.max(mostGreen, data[at + 1]!);
        }
        return mostRed > 200 && seen.currentTime > 2;
      },
      { timeout: 15_000, interval: 20 },
    )
    .toBe(true);
  // A trace is left by the camera's own blurring of colours.
  expect(mostGreen).toBeLessThan(70);
  camera.stopRenderer!();
  stopTracks(camera.stream, camera.rawStream);
  expect([...room.getTracks(), ...camera.stream.getTracks()].every(({ readyState }) => readyState === 'ended')).toBe(true);
  expect(failed).not.toHaveBeenCalled();
});

test('when the person cannot be found any more, it is told at once', async () => {
  find = () => Promise.reject(new Error('lost'));
  const failed = vi.fn();
  const camera = await privateConferenceCamera({ isTracking: () => true, background: () => undefined, failed, letGo() {} });
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce(), 5000);
  stopTracks(camera.stream, camera.rawStream);
});
