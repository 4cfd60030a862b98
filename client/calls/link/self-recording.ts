// Records what the others see and hear of oneself, into files on this device.
import { saveToDevice } from '#page/files/file-data.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { recordingName } from '../rules/conference.ts';

const SLICE = 1000;
const LONGEST_WAIT = 3000;

interface RecordedCall {
  stream(): MediaStream | undefined;
  room(): string;
  show(isOn: boolean): void;
  say(words: string): void;
}

interface SelfRecording {
  toggle(): void;
  /** Ends a recording that runs, and waits until its file was handed over. */
  save(): Promise<void>;
}

export function selfRecording({ stream, room, show, say }: RecordedCall): SelfRecording {
  let recorder: MediaRecorder | undefined;
  let saved: Promise<void> = Promise.resolve();

  function record(): boolean {
    const parts: Blob[] = [];
    const name = room();
    let running: MediaRecorder;
    try {
      running = new MediaRecorder(stream()!);
      running.start(SLICE);
    } catch {
      return false;
    }
    recorder = running;
    running.addEventListener('dataavailable', ({ data }) => data.size > 0 && parts.push(data));
    saved = new Promise((resolve) => {
      running.addEventListener('stop', () => {
        const isMeant = recorder !== running;
        if (parts.length > 0) saveToDevice(new Blob(parts, { type: running.mimeType || 'video/webm' }), recordingName(name, new Date()));
        resolve();
        if (isMeant) return;
        // A browser ends the file when another camera or microphone comes in. The next one goes on with what there is now.
        recorder = undefined;
        if (record()) say('The recording goes on in a new file');
        else {
          show(false);
          say('The recording has ended');
        }
      });
    });
    return true;
  }

  function end(): void {
    const running = recorder;
    recorder = undefined;
    if (!running) return;
    show(false);
    if (running.state !== 'inactive') running.stop();
  }

  async function save(): Promise<void> {
    end();
    await Promise.race([saved, new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT))]);
  }
  unfinished({ finish: save, isAtRisk: () => recorder !== undefined });

  return {
    toggle() {
      if (recorder) end();
      else if (record()) show(true);
      else say('Recording is not supported by this browser');
    },
    save,
  };
}
