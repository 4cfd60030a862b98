// The browser's own speech recognition, as far as it is used. Tests put a scripted one in its place.
export interface SpeechRecognizer {
  lang: string;
  interimResults: boolean;
  continuous: boolean;
  maxAlternatives?: number;
  onresult: ((event: { resultIndex: number; results: ArrayLike<ArrayLike<{ transcript: string }> & { isFinal: boolean }> }) => void) | null;
  onerror: ((event: { error: string }) => void) | null;
  onend: (() => void) | null;
  start(): void;
  /** What was said until now is still heard. */
  stop(): void;
  abort(): void;
}

export function speechRecognizer(): (new () => SpeechRecognizer) | undefined {
  const browser = window as { SpeechRecognition?: new () => SpeechRecognizer; webkitSpeechRecognition?: new () => SpeechRecognizer };
  return browser.SpeechRecognition ?? browser.webkitSpeechRecognition;
}

/** On Android a session that goes on calls each guess a finished phrase, and ends after the first one anyway. */
export const canHearOn = (): boolean => !/Android/.test(navigator.userAgent);
