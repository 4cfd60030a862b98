import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { state } from '#page/state.fixture.ts';
import { take } from '../given.ts';
import type { ChatIxoServices } from '../services.ts';
import type { Ears } from './ears.ts';
import { serverEars } from './server-ears.ts';

/** A recorder that gives a word for each piece. */
class Recorder {
  static isTypeSupported = (): boolean => true;
  static pieces = 0;
  state = 'inactive';
  mimeType = 'audio/webm;codecs=opus';
  ondataavailable?: (event: { data: Blob }) => void;
  onstop?: () => void;
  start() {
    this.state = 'recording';
  }
  stop() {
    this.state = 'inactive';
    this.ondataavailable!({ data: new Blob([`piece ${++Recorder.pieces}`]) });
    this.onstop!();
  }
}

let level = 0;
let ears: Ears;
let stream: MediaStream;
/** The requests that wait for their answer, by what was recorded. */
const waiting = new Map<string, (text: string) => void>();
const heard = vi.fn();
const failed = vi.fn();

function speak(): void {
  level = 0.5;
  vi.advanceTimersByTime(500);
  level = 0;
  vi.advanceTimersByTime(1200);
}

beforeEach(async () => {
  Recorder.pieces = 0;
  waiting.clear();
  vi.clearAllMocks();
  stream = new MediaStreamAudioDestinationNode(new AudioContext()).stream;
  vi.stubGlobal('MediaRecorder', Recorder);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  vi.spyOn(AnalyserNode.prototype, 'getFloatTimeDomainData').mockImplementation((samples) => void samples.fill(level));
  vi.stubGlobal('fetch', async (_: string, { body }: { body: Blob }) => {
    const words = await body.text();
    return new Promise((answer) => waiting.set(words, (text) => answer(Response.json({ text }))));
  });
  Object.assign(state, { profile: 'anna', chatEntry: { key: 'direct:jonas' } });
  take({ state } as unknown as ChatIxoServices);
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  ears = await serverEars({ mode: 'dictate', code: 'de-DE', hears() {}, heard, failed, lostService() {} });
});
afterEach(() => {
  ears.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('sentences are told in the order in which they were spoken, however fast each is written down', async () => {
  speak();
  speak();
  await vi.waitFor(() => expect([...waiting.keys()]).toEqual(['piece 1', 'piece 2']));
  waiting.get('piece 2')!('second');
  await new Promise((resolve) => setTimeout(resolve));
  expect(heard).not.toHaveBeenCalled();
  waiting.get('piece 1')!('first');
  await vi.waitFor(() => expect(heard.mock.calls).toEqual([['first'], ['second']]));
});

test('what was said in one chat is not told in another, and nothing is sent once he stopped', async () => {
  speak();
  await vi.waitFor(() => expect(waiting.size).toBe(1));
  Object.assign(state, { chatEntry: { key: 'direct:marta' } });
  waiting.get('piece 1')!('for Jonas');
  speak();
  speak();
  ears.stop();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([heard.mock.calls, [...waiting.keys()]]).toEqual([[], ['piece 1']]);
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
});

test('a microphone that goes away ends the listening', () => {
  stream.getTracks()[0]!.dispatchEvent(new Event('ended'));
  expect(failed).toHaveBeenCalledWith('IXO stopped listening.');
});
