import { expect, test } from 'vitest';
import { isCutAt, type Piece, wavFile } from './recording.ts';
import { joined, orderIn, polishIn, voiceFor } from './spoken.ts';

test.each([
  ['I. X. O., search the news', 'search the news'],
  ['ikso, search the news', 'search the news'],
  ['Hey IXO: stop', 'stop'],
  ['IXO', ''],
  ['IXOs are many', undefined],
  ['IXO2', undefined],
  ['hey, IXO', undefined],
])('%j holds the order %j', (words, order) => expect(orderIn(words)).toBe(order));

test.each([
  ['hey IXO, translate!', 'translate'],
  ['Übersetzen.', 'translate'],
  ['Verbessern', 'improve'],
  ['improve the text', undefined],
])('%j presses %s', (words, task) => expect(polishIn(words)).toBe(task));

test('spoken words follow written ones, and a voice speaks its own language', () => {
  expect([joined('Dear Ann,  ', ' hello '), joined('  ', 'hello')]).toEqual(['Dear Ann, hello', 'hello']);
  const voices = [{ lang: 'en-US' }, { lang: 'de_AT' }, { lang: 'de-DE' }];
  expect(['en-GB', 'de-DE', 'th-TH', ''].map((code) => voiceFor(code, voices)?.lang)).toEqual(['en-US', 'de-DE', undefined, undefined]);
});

test('a piece ends after a silence, after long speech, and after none', () => {
  const hears = (level: (now: number) => number): number => {
    const piece: Piece = { at: 0, spoke: false, quietAt: 0 };
    for (let now = 100; ; now += 100) if (isCutAt(piece, level(now), now)) return now;
  };
  expect(hears((now) => (now < 2000 ? 0.1 : 0))).toBe(3000);
  expect(hears((now) => (now < 2000 || (now > 2500 && now < 3000) ? 0.1 : 0))).toBe(4000);
  expect([hears(() => 0.1), hears(() => 0)]).toEqual([25_100, 8100]);
});

test('two seconds of sound as a WAV file', async () => {
  const channel = new Float32Array(88_200);
  channel.set([-1, 1, 0.5]);
  channel.set([-1], 88_199);
  const file = new DataView(await new Blob([...wavFile({ sampleRate: 44_100, channels: [channel, channel] })]).arrayBuffer());
  expect([file.byteLength, file.getUint32(4, true), file.getUint32(28, true)]).toEqual([176_444, 176_436, 88_200]);
  expect([44, 46, 48, 176_442].map((at) => file.getInt16(at, true))).toEqual([-32_768, 32_767, 16_384, -32_768]);
  expect(() => [...wavFile({ sampleRate: 8000, channels: [new Float32Array(8000 * 31)] })]).toThrow('too long');
});
