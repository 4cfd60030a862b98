import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { wire } from '#page/wiring.ts';
import { keepFocus } from '#windows/keyboard/keep-focus.ts';
import { conferenceControls } from '../controls.ts';

/** What tells a person from their room is on its way. */
let openSegmenter = (): Promise<never> => new Promise(() => {});
vi.mock('./segmenter.ts', () => ({ openSegmenter: () => openSegmenter() }));

test('whoever closes the conference while it asks for their camera is in no room, and the camera goes off', async () => {
  document.body.innerHTML = mainPage();
  for (const row of conferenceControls) wire(row);
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}));
  let grant = (_: MediaStream): void => {};
  const devices = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(() => new Promise((resolve) => (grant = resolve)));
  $('#conferenceRoom').value = 'Harbour';
  $('#conferenceJoin').click();
  await expect.poll(() => devices.mock.calls.length, { timeout: 15_000 }).toBe(1);
  // Whoever doesn't want their room to be seen says so before anybody sees it.
  expect($('#conferenceTracking').closest('[hidden]')).toBeNull();
  $('#conferenceDialog').close();
  const canvas = document.createElement('canvas');
  const drawing = setInterval(() => canvas.getContext('2d')!.fillRect(0, 0, 10, 10), 50);
  const camera = canvas.captureStream(5);
  await expect.poll(() => $('#conferenceTitle').textContent).toBe('Video conference');
  grant(camera);
  await expect.poll(() => camera.active, { timeout: 15_000 }).toBe(false);

  // The same while their picture is being prepared.
  const tracks: MediaStreamTrack[] = [];
  const { clone } = MediaStreamTrack.prototype;
  vi.spyOn(MediaStreamTrack.prototype, 'clone').mockImplementation(function (this: MediaStreamTrack) {
    const copy = clone.call(this);
    tracks.push(this, copy);
    return copy;
  });
  $('#conferenceJoin').click();
  await expect.poll(() => devices.mock.calls.length).toBe(2);
  grant(canvas.captureStream(5));
  await expect.poll(() => tracks.map(({ readyState }) => readyState)).toEqual(['live', 'live']);
  $('#conferenceDialog').close();
  await expect.poll(() => tracks.map(({ readyState }) => readyState)).toEqual(['ended', 'ended']);
  const joins = () => asked.mock.calls.filter(([address]) => String(address).endsWith('/join')).length;
  expect(joins()).toBe(0);

  // And while the room doesn't answer.
  openSegmenter = () => Promise.reject(new Error());
  asked.mockImplementation(() => new Promise(() => {}));
  $('#conferenceJoin').click();
  await expect.poll(() => devices.mock.calls.length).toBe(3);
  const [sound] = new AudioContext().createMediaStreamDestination().stream.getTracks();
  grant(new MediaStream([sound!, ...canvas.captureStream(5).getTracks()]));
  await expect.poll(joins).toBe(1);
  $('#conferenceDialog').close();
  await expect.poll(() => sound!.readyState).toBe('ended');
  clearInterval(drawing);
});

test('whoever starts the conference by the keyboard goes on at its buttons', async () => {
  keepFocus();
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ participantId: 'anna', participants: [], signals: [] }));
  const canvas = document.createElement('canvas');
  const drawing = setInterval(() => canvas.getContext('2d')!.fillRect(0, 0, 10, 10), 50);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => canvas.captureStream(5));
  (await import('./dialog.ts')).showConferenceDialog();
  // Firefox would stop there on the way to an invitation's title.
  expect(document.querySelector('.conference-side')!.getAttribute('tabindex')).toBe('-1');
  $('#conferenceRoom').focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement?.id, { timeout: 15_000 }).toBe('conferenceMicrophone');
  $('#conferenceLeave').click();
  clearInterval(drawing);
});
