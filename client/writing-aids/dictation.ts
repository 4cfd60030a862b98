// Words that are spoken into a field, by the browser's own speech recognition.
import { leaveMicrophone, takeMicrophone } from '#page/device/microphone.ts';
import { type SpeechRecognizer, speechRecognizer } from '#page/device/speech-recognition.ts';
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';

const NOT_HERE = 'This browser has no built-in speech recognition. Tap the microphone key on your on-screen keyboard to dictate here.';

let listening: SpeechRecognizer | undefined;

export function startVoiceInstruction(control: HTMLElement): void {
  const field = $$<HTMLTextAreaElement>(`#${control.dataset.voiceTarget}`)[0];
  if (!field) return;
  // A second press ends what the first began.
  if (listening) {
    listening.stop();
    return;
  }
  const Recognizer = speechRecognizer();
  if (!Recognizer) {
    field.focus();
    toast(NOT_HERE, 'error');
    return;
  }
  const recognition = new Recognizer();
  Object.assign(recognition, { lang: navigator.language || 'en-US', interimResults: true, continuous: false });
  const shown = [...control.childNodes];
  recognition.onresult = ({ results }) => {
    const words = Array.from(results, (ways) => ways[0]!.transcript.trim());
    field.value = words.join(' ').trim();
  };
  recognition.onerror = () => toast('Voice instruction could not be captured', 'error');
  const letGo = (): void => recognition.stop();
  // Nobody is heard, and nothing is written, where they no longer see the field.
  const leave = (): void => {
    recognition.onresult = recognition.onerror = null;
    recognition.abort();
  };
  const seeing = new ResizeObserver(() => control.checkVisibility() || leave());
  const hides = (): void => void (document.hidden && leave());
  recognition.onend = () => {
    seeing.disconnect();
    document.removeEventListener('visibilitychange', hides);
    leaveMicrophone(letGo);
    listening = undefined;
    control.replaceChildren(...shown);
    control.classList.replace('text-button', 'icon-button');
    // Whoever writes elsewhere by then goes on there.
    if (!fieldInUse()) field.focus();
  };
  control.replaceChildren('Listening…');
  // A round one has room for its picture alone.
  control.classList.replace('icon-button', 'text-button');
  listening = recognition;
  takeMicrophone(letGo);
  recognition.start();
  seeing.observe(control);
  document.addEventListener('visibilitychange', hides);
}
