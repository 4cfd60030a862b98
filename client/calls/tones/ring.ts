// Every sound of calls and messages.
import { type CallSound, DEFAULT_TONE, isAlertMode, isTone } from '../rules/tones.ts';
import { specialAlert } from './alert.ts';
import { chosenCallTone } from './choice.ts';
import { openSound, playNote, toneBuffer } from './sound.ts';

interface RingOptions {
  /** Whose choice applies: a mailbox id, or the device's own where it is empty. */
  owner?: string;
  callId?: string;
  /** This device is the one calling. */
  ringback?: boolean;
  vibrate?: boolean;
  preview?: boolean;
  /** Milliseconds since 1970; a minute from now at most. */
  until?: number | null;
}

const LONGEST = 60_000;
const RINGBACK_EVERY = 4000;
const VIBRATION = [350, 150, 350];
const silence = (): void => {};

let endPreview = silence;

/** Rings with a tone or alert mode, or with the owner's choice. The function it gives ends it. */
export function ring(id?: string | null, options: RingOptions = {}): () => void {
  const { owner = '', callId = '', ringback = false, vibrate = !ringback, preview = false, until } = options;
  const sound: string = id ?? chosenCallTone(owner);
  const deadline = Math.min((until || Number.POSITIVE_INFINITY) as number, Date.now() + LONGEST);
  if (!Number.isFinite(deadline) || deadline <= Date.now()) return silence;
  if (!preview) endPreview();
  if (!ringback && isAlertMode(sound)) return specialAlert(sound, { preview, deadline, owner, callId });
  return ringTone(ringback ? '' : isTone(sound) ? sound : DEFAULT_TONE, { vibrate, preview, deadline });
}

/** Rings as soon as the page may sound. An empty id is what the one calling hears. */
function ringTone(id: string, { vibrate, preview, deadline }: { vibrate: boolean; preview: boolean; deadline: number }): () => void {
  const context = openSound();
  if (!context) return silence;
  const output = context.createGain();
  output.connect(context.destination);
  let playing: AudioScheduledSourceNode[] = [];
  let isOver = false;
  let again: ReturnType<typeof setTimeout> | undefined;

  function play(): void {
    if (isOver) return;
    if (Date.now() >= deadline || context!.state !== 'running' || playing.length > 0) return;
    // The sound's own clock ends it in time, also where the page's timers run late.
    output.gain.cancelScheduledValues(0);
    output.gain.setValueAtTime(0, context!.currentTime + (deadline - Date.now()) / 1000);
    if (id) {
      const tone = context!.createBufferSource();
      tone.buffer = toneBuffer(context!, id);
      tone.loop = !preview;
      tone.connect(output);
      if (preview) tone.onended = stop;
      tone.start();
      playing = [tone];
    } else {
      const start = context!.currentTime + 0.02;
      playing = [440, 480].map((frequency) => playNote(context!, output, { frequency, start, duration: 1, peak: 0.045, attack: 0.05 }));
      again = setTimeout(() => {
        playing = [];
        if (preview) stop();
        else play();
      }, RINGBACK_EVERY);
    }
    // Before the first press of all a browser would only complain.
    if (vibrate && navigator.userActivation?.hasBeenActive !== false) navigator.vibrate?.(VIBRATION);
  }

  function stop(): void {
    if (isOver) return;
    isOver = true;
    clearTimeout(again);
    clearTimeout(ending);
    context!.removeEventListener('statechange', play);
    removeEventListener('pagehide', stop);
    for (const node of playing) {
      node.onended = null;
      node.stop();
      node.disconnect();
    }
    output.disconnect();
    if (vibrate && navigator.userActivation?.hasBeenActive !== false) navigator.vibrate?.(0);
  }

  const ending = setTimeout(stop, deadline - Date.now());
  context.addEventListener('statechange', play);
  addEventListener('pagehide', stop);
  play();
  return stop;
}

/** The short sound of a new message. Where the page may not sound yet, nothing plays, now or later. */
export function messageTone(): void {
  const context = openSound();
  if (context?.state !== 'running') return;
  const start = context.currentTime + 0.02;
  playNote(context, context.destination, { frequency: 1046.5, start, duration: 0.12, peak: 0.1 });
  playNote(context, context.destination, { frequency: 1567.98, start: start + 0.11, duration: 0.18, peak: 0.1 });
}

/** Plays a sound once, in place of the preview before. */
export function previewCallTone(id: CallSound, owner = ''): () => void {
  endPreview();
  endPreview = ring(id, { preview: true, vibrate: false, owner });
  return endPreview;
}
