// Words that are spoken into a field, by the browser's own speech recognition.
import { $$ } from '#page/dom.ts';
import { toast } from '#page/toast.ts';

interface Recognition extends EventTarget {
  lang: string;
  interimResults: boolean;
  continuous: boolean;
  start(): void;
  stop(): void;
}
type Heard = Event & { results: ArrayLike<ArrayLike<{ transcript: string }>> };

const NOT_HERE = 'This browser has no built-in speech recognition. Tap the microphone key on your on-screen keyboard to dictate here.';

let listening: Recognition | undefined;

export function startVoiceInstruction(control: HTMLElement): void {
  const field = $$<HTMLTextAreaElement>(`#${control.dataset.voiceTarget}`)[0];
  if (!field) return;
  // A second press ends what the first began.
  if (listening) {
    listening.stop();
    return;
  }
  const { SpeechRecognition, webkitSpeechRecognition } = window as unknown as Record<string, (new () => Recognition) | undefined>;
  const Available = SpeechRecognition ?? webkitSpeechRecognition;
  if (!Available) {
    field.focus();
    toast(NOT_HERE, 'error');
    return;
  }
  const recognition = new Available();
  Object.assign(recognition, { lang: navigator.language || 'en-US', interimResults: true, continuous: false });
  const shown = [...control.childNodes];
  recognition.addEventListener('result', (event) => {
    const words = Array.from((event as Heard).results, (ways) => ways[0]!.transcript.trim());
    field.value = words.join(' ').trim();
  });
  recognition.addEventListener('error', () => toast('Voice instruction could not be captured', 'error'));
  recognition.addEventListener('end', () => {
    listening = undefined;
    control.replaceChildren(...shown);
    field.focus();
  });
  control.replaceChildren('Listening…');
  listening = recognition;
  recognition.start();
}
