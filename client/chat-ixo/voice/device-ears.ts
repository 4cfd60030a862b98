import { canHearOn, speechRecognizer } from '#page/device/speech-recognition.ts';
import type { Ears, Hearing } from './ears.ts';
import { quietUntil } from './say.ts';

/** The browser's own recognition. It ends by itself every so often, and begins again. */
export async function deviceEars({ mode, code, hears, heard, failed, lostService }: Hearing): Promise<Ears> {
  const Recognizer = speechRecognizer()!;
  const recognizer = new Recognizer();
  Object.assign(recognizer, {
    lang: code || navigator.language || 'en-GB',
    continuous: canHearOn(),
    interimResults: mode === 'dictate',
    maxAlternatives: 1,
  });
  let isStopped = false;
  let isHeld = false;
  let hasFailed = false;
  recognizer.onresult = ({ resultIndex, results }) => {
    if (isStopped || performance.now() < quietUntil) return;
    hasFailed = false;
    let still = '';
    for (const result of [...Array.from(results)].slice(resultIndex)) {
      if (result.isFinal) heard(result[0]!.transcript);
      else still += result[0]!.transcript;
    }
    if (still) hears(still);
  };
  recognizer.onerror = ({ error }) => {
    if (['not-allowed', 'service-not-allowed', 'audio-capture'].includes(error)) failed('');
    else if (error === 'network') lostService();
    else hasFailed = true;
  };
  const begin = (): void => {
    if (!isStopped && !isHeld) recognizer.start();
  };
  recognizer.onend = () => {
    // After a failure not at once, or it would fail without end.
    if (hasFailed) setTimeout(begin, 1000);
    else begin();
  };
  begin();
  return {
    hold(quiet) {
      isHeld = quiet;
      if (quiet) recognizer.abort();
      else
        try {
          begin();
        } catch {
          // It has not ended yet, and begins again then.
        }
    },
    stop() {
      isStopped = true;
      recognizer.abort();
    },
  };
}
