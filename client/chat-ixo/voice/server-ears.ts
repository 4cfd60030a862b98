// The microphone, cut into utterances by their loudness; the server writes each down.
import { readAnswer } from '#page/asking/ask-server.ts';
import { pause } from '#page/waiting/pause.ts';
import { chat } from '../given.ts';
import { isCutAt, type Piece, RECORDINGS, wavFile } from '../rules/recording.ts';
import type { HeardAnswer } from '../rules/records.ts';
import { ANSWER_MS } from '../server.ts';
import { note } from '../status.ts';
import type { Ears, Hearing } from './ears.ts';
import { quietUntil } from './say.ts';

const LOOK_MS = 100;
const SAMPLES = 1024;

interface Recorded extends Piece {
  recorder: MediaRecorder;
  chunks: Blob[];
  isDropped: boolean;
  /** The chat in which it began. */
  chat: string;
}

const openChat = (): string => JSON.stringify([chat.state.profile, chat.state.chatEntry?.key]);

export async function serverEars(hearing: Hearing): Promise<Ears> {
  if (!('MediaRecorder' in window) || !navigator.mediaDevices?.getUserMedia) throw new Error('This device cannot record.');
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { echoCancellation: true, noiseSuppression: true } });
  try {
    return earsOn(stream, hearing);
  } catch (failure) {
    for (const track of stream.getTracks()) track.stop();
    throw failure;
  }
}

function earsOn(stream: MediaStream, { mode, code, heard, failed }: Hearing): Ears {
  const context = new AudioContext();
  void context.resume().catch(() => {});
  const meter = new AnalyserNode(context, { fftSize: SAMPLES });
  context.createMediaStreamSource(stream).connect(meter);
  const mimeType = RECORDINGS.find((type) => MediaRecorder.isTypeSupported(type));
  const samples = new Float32Array(SAMPLES);

  let isStopped = false;
  let isHeld = false;
  let piece: Recorded | undefined;
  /** Pieces are written down side by side, and told in the order in which they were spoken. */
  let told: Promise<unknown> = Promise.resolve();

  const begin = (): void => {
    if (isStopped || isHeld || piece) return;
    const recorder = new MediaRecorder(stream, { mimeType });
    const own: Recorded = { recorder, chunks: [], spoke: false, quietAt: 0, at: performance.now(), isDropped: false, chat: openChat() };
    piece = own;
    recorder.ondataavailable = ({ data }) => data.size > 0 && own.chunks.push(data);
    recorder.onstop = () => {
      if (piece === own) piece = undefined;
      if (stream.active) begin();
      if (isWanted(own) && own.spoke && !own.isDropped && own.chunks.length > 0) tell(own);
    };
    recorder.start();
  };
  const isWanted = (of: Recorded): boolean => !isStopped && of.chat === openChat();

  function tell(own: Recorded): void {
    const written = writtenDown(own);
    told = told.then(async () => {
      try {
        const words = await written;
        if (isWanted(own)) heard(words);
      } catch (failure) {
        if (isWanted(own)) note((failure as Error).message, { kind: 'failed' });
      }
    });
    // Heard once its turn comes.
    written.catch(() => {});
  }

  async function writtenDown(own: Recorded): Promise<string> {
    const { recorder, chunks } = own;
    const type = (recorder.mimeType || mimeType || 'audio/webm').split(';')[0]!;
    const recording = await prepareSpeechRecording(new Blob(chunks, { type }), context);
    if (!isWanted(own)) return '';
    const language = mode === 'dictate' && code ? `?language=${code.slice(0, 2)}` : '';
    const { ok, data } = await readAnswer(`/api/chat-ixo/transcribe${language}`, {
      method: 'POST',
      headers: { 'Content-Type': recording.type },
      body: recording,
      signal: AbortSignal.timeout(ANSWER_MS),
    });
    const { text = '', error }: Partial<HeardAnswer> & { error?: string } = data;
    if (!ok) throw new Error(error || 'IXO could not hear that.');
    return text;
  }

  const looks = setInterval(() => {
    if (piece?.recorder.state !== 'recording') return;
    meter.getFloatTimeDomainData(samples);
    const level = Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / SAMPLES);
    const now = performance.now();
    if (now < quietUntil) piece.isDropped = true;
    if (isCutAt(piece, level, now)) piece.recorder.stop();
  }, LOOK_MS);
  const drop = (): void => {
    if (!piece) return;
    piece.isDropped = true;
    if (piece.recorder.state === 'recording') piece.recorder.stop();
  };
  begin();
  // Pulled out, or taken away in the browser's settings.
  for (const track of stream.getTracks()) track.addEventListener('ended', () => failed('IXO stopped listening.'));
  return {
    hold(quiet) {
      isHeld = quiet;
      if (quiet) drop();
      else begin();
    },
    stop() {
      isStopped = true;
      clearInterval(looks);
      drop();
      for (const track of stream.getTracks()) track.stop();
      void context.close().catch(() => {});
    },
  };
}

/** The server takes no AAC: such a recording becomes a WAV file. */
export async function prepareSpeechRecording(recording: Blob, context: Pick<AudioContext, 'decodeAudioData'>): Promise<Blob> {
  if (!['audio/mp4', 'audio/x-m4a'].includes(recording.type.split(';')[0]!)) return recording;
  const sound = await context.decodeAudioData(await recording.arrayBuffer()).catch(() => undefined);
  if (!sound) throw new Error('This device could not decode the recording; please try again');
  const channels = Array.from({ length: sound.numberOfChannels }, (_, channel) => sound.getChannelData(channel));
  const parts: DataView<ArrayBuffer>[] = [];
  for (const part of wavFile({ sampleRate: sound.sampleRate, channels })) {
    parts.push(part);
    await pause(0);
  }
  return new Blob(parts, { type: 'audio/wav' });
}
