/** Phones speak later only if they were asked to once within a press. */
export function unlockVoice(): void {
  try {
    speechSynthesis.speak(new SpeechSynthesisUtterance(''));
  } catch {
    // It has none.
  }
}
