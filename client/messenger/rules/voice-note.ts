// Voice messages: what is recorded, and how loud it looks.

/** The first that a device can record is used. */
export const VOICE_FORMATS = [
  'audio/mp4;codecs=opus',
  'audio/webm;codecs=opus',
  'audio/mp4;codecs=mp4a.40.2',
  'audio/mp4',
  'audio/ogg;codecs=opus',
  'audio/webm',
] as const;
/** Some systems' own encoders take no rate between 96, 128, 160 and 192 kbit/s. */
export const VOICE_BITS = 96_000;
export const LONGEST_VOICE = 900;
/** Whatever is shorter was a slip of the finger. */
export const SHORTEST_VOICE = 0.8;

const ENDINGS: Readonly<Record<string, string>> = { 'audio/mp4': 'm4a', 'audio/ogg': 'ogg' };

/** Name and type of the file, from what the recorder calls it. */
export function voiceFile(recorded: string): { name: string; type: string } {
  const type = recorded.split(';')[0]!.trim() || 'audio/webm';
  return { name: `Voice message.${ENDINGS[type] ?? 'webm'}`, type };
}

const BAR = 3;
const GAP = 2;
const QUIET = 0.06;

/** So many of the newest levels as there is room for; a wider meter begins quiet. */
export function levelsFor(width: number, levels: readonly number[]): number[] {
  const count = Math.max(0, Math.floor((width + GAP) / (BAR + GAP)));
  const newest = levels.slice(Math.max(0, levels.length - count));
  return [...Array<number>(count - newest.length).fill(QUIET), ...newest];
}

/** How high a bar stands for what is heard: even a low voice is seen to move it. */
export function voiceLevel(samples: Float32Array): number {
  let sum = 0;
  for (const sample of samples) sum += sample * sample;
  return Math.min(1, Math.max(QUIET, Math.sqrt(Math.sqrt(sum / samples.length)) * 1.6));
}
