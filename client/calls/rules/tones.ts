// The tones that calls ring with: short melodies of one kind, computed on the device.

interface Score {
  label: string;
  /** A MIDI note; the intervals stand above it in semitones, in playing order. */
  root: number;
  intervals: readonly [number, number, number, number];
  /** Seconds. */
  beat: number;
}

const SCORES = {
  zunt: { label: 'ZUNT · Daylight', root: 62, intervals: [0, 4, 7, 9], beat: 0.42 },
  pulse: { label: 'Velvet Pulse', root: 57, intervals: [0, 7, 4, 9], beat: 0.39 },
  chime: { label: 'Porcelain', root: 65, intervals: [7, 4, 2, 0], beat: 0.46 },
  classic: { label: 'Warm Bell', root: 60, intervals: [7, 0, 4, 7], beat: 0.44 },
  'orbital-glass': { label: 'Orbital Glass', root: 62, intervals: [2, 7, 9, 4], beat: 0.39 },
  'tidal-relay': { label: 'Tidal Relay', root: 55, intervals: [0, 4, 9, 7], beat: 0.48 },
  'photon-steps': { label: 'Photon Steps', root: 60, intervals: [0, 2, 4, 7], beat: 0.38 },
  'lunar-ceramic': { label: 'Lunar Ceramic', root: 63, intervals: [7, 9, 4, 2], beat: 0.49 },
  'canopy-wire': { label: 'Canopy', root: 57, intervals: [4, 7, 2, 0], beat: 0.43 },
  'atlas-beacon': { label: 'Atlas', root: 58, intervals: [0, 7, 9, 4], beat: 0.47 },
  'ion-bloom': { label: 'Bloom', root: 64, intervals: [4, 2, 0, 7], beat: 0.42 },
  'vector-echo': { label: 'Soft Echo', root: 59, intervals: [9, 7, 4, 2], beat: 0.45 },
  'solar-foil': { label: 'Solstice', root: 61, intervals: [0, 4, 2, 9], beat: 0.43 },
  'night-tram': { label: 'Nocturne', root: 54, intervals: [7, 4, 0, 2], beat: 0.5 },
} satisfies Record<string, Score>;

type ToneId = keyof typeof SCORES;
export const DEFAULT_TONE: ToneId = 'zunt';
export const CALL_TONES: readonly { readonly id: ToneId; readonly label: string }[] = Object.freeze(
  Object.entries(SCORES).map(([id, { label }]) => Object.freeze({ id: id as ToneId, label })),
);
export const RECEIVER_TONES: readonly ToneId[] = Object.freeze(CALL_TONES.slice(4).map(({ id }) => id));

export const isTone = (id: string): id is ToneId => Object.hasOwn(SCORES, id);

/** What can take a tone's place: a sound of one's own, the device's, a light on the screen, vibration. */
const ALERT_MODES = ['personal', 'device', 'light', 'vibrate'] as const;
export type AlertMode = (typeof ALERT_MODES)[number];
export const isAlertMode = (id: string): id is AlertMode => ALERT_MODES.some((mode) => mode === id);
export type CallSound = ToneId | AlertMode;
export const isCallSound = (id: string): id is CallSound => isTone(id) || isAlertMode(id);

export const TONE_RATE = 32_000;
const RELEASE = 0.18;

/** The samples of one loop. */
export function renderReceiverTone(id: string, rate: number = TONE_RATE): Float32Array<ArrayBuffer> {
  const { root, intervals, beat }: Score = SCORES[isTone(id) ? id : DEFAULT_TONE];
  const samples = new Float32Array(Math.ceil((6 * beat + 2.15) * rate));
  const voice = (note: number, start: number, duration: number, level: number, brightness: number): void =>
    addVoice(samples, rate, { note, start, duration, level, brightness });
  voice(root - 12, 0, 1.65, 0.115, 0.12);
  voice(root - 5, 0.055, 1.45, 0.085, 0.09);
  const starts = [0.07, beat + 0.07, 2.5 * beat, 4 * beat];
  for (const [index, start] of starts.entries()) {
    const note = root + intervals[index]!;
    voice(note, start, index === 3 ? 1.25 : 0.9, index === 0 ? 0.43 : 0.36, 0.22);
    voice(note, start + 0.16, 0.72, 0.042, 0.09);
  }
  return samples;
}

interface Voice {
  note: number;
  start: number;
  duration: number;
  level: number;
  brightness: number;
}

/** Each sample follows from the one before: asking for a sine and a power each time would hold the page up when a call comes. */
function addVoice(samples: Float32Array, rate: number, { note, start, duration, level, brightness }: Voice): void {
  const begin = Math.round(start * rate);
  const frames = Math.min(Math.ceil(duration * rate), samples.length - begin);
  const step = (2 * Math.PI * 440 * 2 ** ((note - 69) / 12)) / rate;
  const [turnSine, turnCosine] = [Math.sin(step), Math.cos(step)];
  const fade = (perSecond: number): number => Math.exp(-perSecond / rate);
  const [attackFade, bodyFade, secondFade, thirdFade] = [fade(1 / 0.031), fade(2.8 / duration), fade(3.2), fade(4)];
  let [sine, cosine, attack, body, second, third] = [0, 1, 1, level, brightness, 0.045];
  for (let frame = 0; frame < frames; frame += 1) {
    const release = Math.min(1, Math.max(0, (frames - 1 - frame) / (RELEASE * rate)));
    const sineOfDouble = 2 * sine * cosine;
    const sineOfTriple = sine * (3 - 4 * sine * sine);
    samples[begin + frame]! += body * (1 - attack) * release * (sine + second * sineOfDouble + third * sineOfTriple);
    [sine, cosine] = [sine * turnCosine + cosine * turnSine, cosine * turnCosine - sine * turnSine];
    attack *= attackFade;
    body *= bodyFade;
    second *= secondFade;
    third *= thirdFade;
  }
}
