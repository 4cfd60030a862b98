import { nativeApp } from '#windows/apps/native-app.ts';
import type { Ears, Hearing } from './ears.ts';
import { quietUntil } from './say.ts';

const PAUSE_MS = 1400;
const NEXT_MS = 250;

/** The phone app's recognition, which hears one utterance at a time and never ends one by itself. */
export async function appEars({ code, hears, heard, failed }: Hearing): Promise<Ears> {
  const plugin = nativeApp()!.SpeechRecognition!;
  const { speechRecognition } = await plugin.requestPermissions();
  if (speechRecognition !== 'granted') throw new DOMException('', 'NotAllowedError');
  let isStopped = false;
  let isHeld = false;
  let runs = false;
  let words = '';
  let pause: ReturnType<typeof setTimeout> | undefined;

  const begin = async (): Promise<void> => {
    if (isStopped || isHeld || runs) return;
    runs = true;
    try {
      await plugin.start({ ...(code && { language: code }), partialResults: true, popup: false, maxResults: 1 });
    } catch (failure) {
      runs = false;
      failed((failure as Error).message || 'IXO could not listen.');
    }
  };
  const end = (): void => void plugin.stop().catch(() => {});
  const listeners = await Promise.all([
    plugin.addListener('partialResults', ({ matches = [] }) => {
      if (isStopped || performance.now() < quietUntil) return;
      words = matches[0] ?? '';
      hears(words);
      clearTimeout(pause);
      pause = setTimeout(end, PAUSE_MS);
    }),
    plugin.addListener('listeningState', ({ status }) => {
      if (status !== 'stopped') return;
      clearTimeout(pause);
      runs = false;
      const said = words.trim();
      words = '';
      if (said) heard(said);
      setTimeout(() => void begin(), NEXT_MS);
    }),
  ]);
  await begin();
  return {
    hold(quiet) {
      isHeld = quiet;
      clearTimeout(pause);
      words = '';
      if (quiet) end();
      else void begin();
    },
    stop() {
      isStopped = true;
      clearTimeout(pause);
      end();
      for (const listener of listeners) void listener.remove();
    },
  };
}
