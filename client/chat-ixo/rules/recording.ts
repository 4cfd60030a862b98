// How a recording is cut into utterances, and written as a WAV file where the server takes no other.

/** In order of preference. */
export const RECORDINGS = ['audio/webm;codecs=opus', 'audio/mp4', 'audio/ogg;codecs=opus', 'audio/webm'];

const SPEECH = 0.03;
const SILENCE_MS = 900;
const LONGEST_MS = 25_000;
const SILENT_MS = 8000;

export interface Piece {
  at: number;
  spoke: boolean;
  /** When speech last fell silent; 0 while somebody speaks, or before. */
  quietAt: number;
}

/** Hears the level of a moment; true when the piece is over. */
export function isCutAt(piece: Piece, level: number, now: number): boolean {
  if (level > SPEECH) {
    piece.spoke = true;
    piece.quietAt = 0;
  } else if (piece.spoke && piece.quietAt === 0) piece.quietAt = now;
  if (piece.quietAt > 0 && now - piece.quietAt > SILENCE_MS) return true;
  const age = now - piece.at;
  return age > LONGEST_MS || (!piece.spoke && age > SILENT_MS);
}

const LONGEST_SECONDS = 30;

interface Sound {
  sampleRate: number;
  channels: readonly Float32Array[];
}

/** So many samples are written within two milliseconds. */
const AT_ONCE = 32_768;

/** A WAV file of one channel and 16 bits, in parts: whoever joins them may let others work in between. */
export function* wavFile({ sampleRate, channels }: Sound): Generator<DataView<ArrayBuffer>> {
  const frames = channels[0]?.length ?? 0;
  const isGood =
    frames >= 1 &&
    channels.length <= 2 &&
    Number.isInteger(sampleRate) &&
    sampleRate >= 8000 &&
    sampleRate <= 96_000 &&
    frames <= sampleRate * LONGEST_SECONDS;
  if (!isGood) throw new Error('The recording is too long or has an unsupported format');
  const head = new DataView(new ArrayBuffer(44));
  const words = (at: number, text: string): void => [...text].forEach((sign, place) => void head.setUint8(at + place, sign.charCodeAt(0)));
  words(0, 'RIFF');
  head.setUint32(4, 36 + 2 * frames, true);
  words(8, 'WAVEfmt ');
  head.setUint32(16, 16, true);
  head.setUint16(20, 1, true);
  head.setUint16(22, 1, true);
  head.setUint32(24, sampleRate, true);
  head.setUint32(28, sampleRate * 2, true);
  head.setUint16(32, 2, true);
  head.setUint16(34, 16, true);
  words(36, 'data');
  head.setUint32(40, 2 * frames, true);
  yield head;
  const [left, right = left] = channels as [Float32Array, Float32Array?];
  for (let from = 0; from < frames; from += AT_ONCE) {
    const count = Math.min(AT_ONCE, frames - from);
    const part = new DataView(new ArrayBuffer(2 * count));
    for (let frame = 0; frame < count; frame += 1) {
      const sample = Math.max(-1, Math.min(1, (left[from + frame]! + right![from + frame]!) / 2));
      part.setInt16(2 * frame, Math.round(sample * (sample < 0 ? 32_768 : 32_767)), true);
    }
    yield part;
  }
}
