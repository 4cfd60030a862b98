import { expect, test, vi } from 'vitest';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { wire } from '#page/wiring.ts';
import { conferenceControls } from '../controls.ts';

vi.mock('./segmenter.ts', () => ({ openSegmenter: () => Promise.reject(new Error()) }));

test('whoever closes the conference while it asks for their camera is in no room, and the camera goes off', async () => {
  document.body.innerHTML = mainPage();
  for (const row of conferenceControls) wire(row);
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}));
  let grant = (_: MediaStream): void => {};
  const devices = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(() => new Promise((resolve) => (grant = resolve)));
  $('#conferenceRoom').value = 'Harbour';
  $('#conferenceJoin').click();
  await expect.poll(() => devices.mock.calls.length, { timeout: 15_000 }).toBe(1);
  $('#conferenceDialog').close();
  const canvas = document.createElement('canvas');
  canvas.getContext('2d')!.fillRect(0, 0, 10, 10);
  const camera = canvas.captureStream(5);
  await expect.poll(() => $('#conferenceTitle').textContent).toBe('Video conference');
  grant(camera);
  await expect.poll(() => camera.active, { timeout: 15_000 }).toBe(false);
  expect(asked.mock.calls.filter(([address]) => String(address).endsWith('/join'))).toEqual([]);
});
