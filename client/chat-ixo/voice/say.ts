// Says words aloud: by the phone app's voice, the device's own, or the server's. While he speaks, and a moment after, he hears nothing.

import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { nativeApp } from '#windows/apps/native-app.ts';
import { languageNamed } from '../rules/languages.ts';
import { voiceFor } from '../rules/spoken.ts';
import { ANSWER_MS, serverStatus } from '../server.ts';
import { note } from '../status.ts';

const ECHO_MS = 700;
const LONGEST_MS = 60_000;
const MOST_SPOKEN = 1000;

/** Before this moment whatever is heard is his own voice. */
export let quietUntil = 0;

/** Who listens meanwhile. */
export const ear: { hold(quiet: boolean): void } = { hold() {} };

export async function say(words: string, name: string): Promise<void> {
  const code = languageNamed(name)?.code ?? '';
  quietUntil = Number.POSITIVE_INFINITY;
  ear.hold(true);
  try {
    await speak(words, code);
  } catch (failure) {
    note((failure as Error).message, { kind: 'failed' });
  } finally {
    quietUntil = performance.now() + ECHO_MS;
    ear.hold(false);
  }
}

async function speak(text: string, code: string): Promise<void> {
  const app = nativeApp()?.TextToSpeech;
  if (app) return app.speak({ text, ...(code && { lang: code }), rate: 1, pitch: 1, volume: 1, category: 'playback' });
  const synthesis = 'speechSynthesis' in window ? speechSynthesis : undefined;
  const voice = synthesis && voiceFor(code, synthesis.getVoices());
  const server = await serverStatus();
  if (synthesis && (voice || !server.speak)) return byDevice(synthesis, text, code, voice);
  if (server.speak) return byServer(text, code);
  note('This device has no voice for IXO - written in the box instead.');
}

function byDevice(synthesis: SpeechSynthesis, text: string, code: string, voice?: SpeechSynthesisVoice): Promise<void> {
  const line = new SpeechSynthesisUtterance(text);
  if (code) line.lang = code;
  if (voice) line.voice = voice;
  return new Promise((resolve) => {
    // Some devices never tell that they have ended.
    const longest = setTimeout(resolve, LONGEST_MS);
    line.onend = line.onerror = () => {
      clearTimeout(longest);
      resolve();
    };
    synthesis.speak(line);
  });
}

async function byServer(text: string, language: string): Promise<void> {
  const answer = await fetchAsOwner('/api/chat-ixo/speak', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ text: text.slice(0, MOST_SPOKEN), language }),
    signal: AbortSignal.timeout(ANSWER_MS),
  }).catch(() => undefined);
  if (!answer?.ok) throw new Error("IXO's voice is not available here");
  const address = URL.createObjectURL(await answer.blob());
  const sound = new Audio(address);
  await new Promise<void>((resolve) => {
    sound.onended = sound.onerror = () => resolve();
    sound.play().catch(() => resolve());
  });
  URL.revokeObjectURL(address);
}
