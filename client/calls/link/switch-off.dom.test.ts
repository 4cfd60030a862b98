import { expect, test } from 'vitest';
import { h } from '#ui/h.ts';
import { switchOff } from './switch-off.ts';

const picture = (): MediaStream => {
  const canvas = h('canvas', {});
  canvas.getContext('2d');
  return canvas.captureStream();
};
const sound = (): MediaStream => new AudioContext().createMediaStreamDestination().stream;

test.each([
  { taker: 'taken', isOn: { audio: false, video: true }, words: 'Your microphone is off here - you speak elsewhere', sharesOn: true },
  {
    taker: 'taken by a call',
    isOn: { audio: false, video: false },
    words: 'Camera and microphone are off here - you are in another call',
    sharesOn: false,
  },
])('who speaks elsewhere is not heard, nor seen in another call: $taker', ({ taker, isOn, words, sharesOn }) => {
  const stream = new MediaStream([...picture().getTracks(), ...sound().getTracks()]);
  const display = picture();
  const ended: Event[] = [];
  display.getTracks()[0]!.addEventListener('ended', (event) => ended.push(event));
  const before = { streams: [stream, undefined], taker, where: 'here' };
  expect(switchOff({ ...before, display })).toBe(words);
  expect(Object.fromEntries(stream.getTracks().map(({ kind, enabled }) => [kind, enabled]))).toEqual(isOn);
  expect([display.active, ended.length]).toEqual([sharesOn, sharesOn ? 0 : 1]);
  expect(switchOff(before)).toBe('');
});
