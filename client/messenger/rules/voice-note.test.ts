import { expect, test } from 'vitest';
import { levelsFor, voiceFile, voiceLevel } from './voice-note.ts';

test.each([
  ['audio/mp4;codecs=opus', 'Voice message.m4a', 'audio/mp4'],
  ['audio/ogg; codecs=opus', 'Voice message.ogg', 'audio/ogg'],
  ['audio/x-odd', 'Voice message.webm', 'audio/x-odd'],
  ['', 'Voice message.webm', 'audio/webm'],
])('a recording of %j is sent as %s', (recorded, name, type) => expect(voiceFile(recorded)).toEqual({ name, type }));

test('the meter keeps its newest levels at the right end', () => {
  expect(levelsFor(0, [0.5])).toEqual([]);
  expect(levelsFor(8, [0.1, 0.2, 0.3])).toEqual([0.2, 0.3]);
  expect(levelsFor(18, [0.2, 0.3])).toEqual([0.06, 0.06, 0.2, 0.3]);
});

test('a level lies between silence and the full height', () => {
  const level = (loudness: number): number => voiceLevel(new Float32Array(4).fill(loudness));
  expect([level(0), level(-0.01), level(1)]).toEqual([0.06, expect.closeTo(0.16), 1]);
});
