import { expect, test } from 'vitest';
import { clock, fullScreen, popupBox, videoType } from './camera.ts';

test.each([
  [['Mozilla (X11; Linux)', 'Linux x86_64', 0, 699], true],
  [['Mozilla (X11; Linux)', 'Linux x86_64', 0, 700], false],
  [['Mozilla (Macintosh)', 'MacIntel', 5, 1366], true],
  [['Mozilla (Macintosh)', 'MacIntel', 0, 1366], false],
  [['Mozilla (linux; android 15)', 'Linux armv81', 5, 900], true],
] as [Parameters<typeof fullScreen>, boolean][])('a device %j gives the camera the whole screen: %j', (device, whole) =>
  expect(fullScreen(...device)).toBe(whole),
);

test('the window has the shape of the picture, in the middle of the screen', () => {
  expect(popupBox(16 / 9, 1440, 900)).toEqual({ width: 760, height: 428, left: 340, top: 236 });
  expect(popupBox(9 / 16, 1440, 900)).toEqual({ width: 415, height: 738, left: 513, top: 81 });
});

test('a recording shows whole seconds, and takes the first kind of film that the device can write', () => {
  expect([0, 7, 75.9, 600].map(clock)).toEqual(['0:00', '0:07', '1:15', '10:00']);
  expect(videoType((type) => !type.includes('vp9') && type.startsWith('video/webm'))).toBe('video/webm;codecs=vp8,opus');
  expect(videoType((type) => type === 'video/mp4')).toBe('video/mp4');
  expect(videoType(() => false)).toBe('');
});
