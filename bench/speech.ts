// The longest time for which the page stands still while speech is made into files and sent.
import { wavFile } from '#chat-ixo/rules/recording.ts';
import { prepareSpeechRecording } from '#chat-ixo/voice/server-ears.ts';
import type { Comparison } from './timing.ts';

const RATE = 48_000;
/** 31 seconds, as they are cut. */
const PIECES = [25, 6];
/** On a busy machine others cause most waits: the least of several runs is the page's own. */
const RUNS = 9;

function spoken(seconds: number): AudioBuffer {
  const sound = new AudioBuffer({ numberOfChannels: 2, length: RATE * seconds, sampleRate: RATE });
  const wave = Float32Array.from({ length: sound.length }, (_, at) => Math.sin(at / 20) / 2);
  for (const channel of [0, 1]) sound.copyToChannel(wave, channel);
  return sound;
}

/** Asks for its turn again and again; the longest wait for one is what a press would have waited. */
async function longestWait(work: () => Promise<unknown>): Promise<number> {
  const { port1, port2 } = new MessageChannel();
  let last = performance.now();
  let longest = 0;
  port1.onmessage = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    port2.postMessage(0);
  };
  port2.postMessage(0);
  await work();
  port1.close();
  return longest;
}

export async function speech(): Promise<Comparison> {
  const sounds = PIECES.map(spoken);
  const recording = new Blob(['recorded'], { type: 'audio/mp4' });
  const ours: number[] = [];
  const yardstick: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    ours.push(
      await longestWait(async () => {
        for (const sound of sounds) {
          const body = await prepareSpeechRecording(recording, { decodeAudioData: async () => sound });
          const answer = await fetch('/api/chat-ixo/transcribe', { method: 'POST', headers: { 'Content-Type': body.type }, body });
          if (!answer.ok) throw new Error(`The speech was refused: ${answer.status}`);
        }
      }),
    );
    const began = performance.now();
    new Blob([...wavFile({ sampleRate: RATE, channels: [0, 1].map((channel) => sounds[0]!.getChannelData(channel)) })]);
    yardstick.push(performance.now() - began);
  }
  return {
    name: 'longest wait while 31 s of speech are sent',
    ours: Math.min(...ours),
    yardstick: Math.min(...yardstick),
    against: 'a file in one go',
  };
}
