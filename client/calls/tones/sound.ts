// The page's one way to make a sound. Browsers let a page sound only after its first press or key, so every one of them opens it.
import { renderReceiverTone, TONE_RATE } from '../rules/tones.ts';

declare global {
  interface Window {
    /** The name in older browsers. */
    webkitAudioContext?: typeof AudioContext;
  }
}

let context: AudioContext | undefined;

export function audioContext(): AudioContext | undefined {
  if (context && context.state !== 'closed') return context;
  const Context = window.AudioContext ?? window.webkitAudioContext;
  try {
    context = Context && new Context();
  } catch {
    context = undefined;
  }
  return context;
}

/** Asks for leave to sound. The context, which may run a moment later, or not at all before the next press. */
export function openSound(): AudioContext | undefined {
  const sound = audioContext();
  if (sound && sound.state !== 'running') sound.resume().catch(() => {});
  return sound;
}

for (const gesture of ['pointerup', 'touchend', 'keydown', 'click']) addEventListener(gesture, openSound, { capture: true, passive: true });

let rendered: { id: string; buffer: AudioBuffer } | undefined;

/** One loop of a tone; the last one is kept. */
export function toneBuffer(sound: AudioContext, id: string): AudioBuffer {
  if (rendered?.id !== id) {
    const samples = renderReceiverTone(id);
    const buffer = sound.createBuffer(1, samples.length, TONE_RATE);
    buffer.copyToChannel(samples, 0);
    rendered = { id, buffer };
  }
  return rendered.buffer;
}

/** A short sine note. */
export function playNote(
  sound: AudioContext,
  output: AudioNode,
  {
    frequency,
    start,
    duration,
    peak,
    attack = 0.015,
  }: { frequency: number; start: number; duration: number; peak: number; attack?: number },
): OscillatorNode {
  const gain = sound.createGain();
  gain.gain.setValueAtTime(0.0001, start);
  gain.gain.exponentialRampToValueAtTime(peak, start + attack);
  gain.gain.exponentialRampToValueAtTime(0.0001, start + duration);
  gain.connect(output);
  const note = sound.createOscillator();
  note.frequency.value = frequency;
  note.connect(gain);
  note.start(start);
  note.stop(start + duration + 0.05);
  note.onended = () => gain.disconnect();
  return note;
}
