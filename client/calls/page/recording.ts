// Records what the others see and hear of oneself, into a file on this device.
import { saveToDevice } from '#page/file-data.ts';
import { call } from './call.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';

const SLICE = 1000;
const LONGEST_WAIT = 3000;

let recorder: MediaRecorder | undefined;
let saved: Promise<void> = Promise.resolve();

function show(isOn: boolean): void {
  const button = $('#record');
  button.querySelector('span')!.textContent = isOn ? 'Stop recording' : 'Start recording';
  button.classList.toggle('recording', isOn);
  button.setAttribute('aria-pressed', String(isOn));
}

export function toggleRecording(): void {
  if (recorder) {
    recorder.stop();
    return;
  }
  const parts: Blob[] = [];
  try {
    recorder = new MediaRecorder(call.stream);
    recorder.start(SLICE);
  } catch {
    recorder = undefined;
    notice('Recording is not supported by this browser');
    return;
  }
  const { room } = call;
  const running = recorder;
  running.addEventListener('dataavailable', ({ data }) => data.size > 0 && parts.push(data));
  saved = new Promise((resolve) => {
    running.addEventListener('stop', () => {
      recorder = undefined;
      show(false);
      const name = `ZUNT-${room}-${new Date().toISOString().replaceAll(':', '-')}.webm`;
      saveToDevice(new Blob(parts, { type: running.mimeType || 'video/webm' }), name);
      resolve();
    });
  });
  show(true);
}

/** Ends a recording that runs, and waits until its file was handed over: the page is about to go. */
export async function saveRecording(): Promise<void> {
  if (!recorder) return;
  recorder.stop();
  await Promise.race([saved, new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT))]);
}
