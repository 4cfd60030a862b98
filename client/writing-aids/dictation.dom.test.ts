import { expect, test, vi } from 'vitest';
import '#ui/tokens.css';
import '#ui/parts.css';
import { h } from '#ui/h.ts';
import { startVoiceInstruction } from './dictation.ts';

/** The browser's ear, played by hand. */
class Ear {
  static open?: Ear;
  onresult?: ((event: object) => void) | null;
  onend?: () => void;
  start() {
    Ear.open = this;
  }
  abort() {
    Ear.open = undefined;
    this.onend!();
  }
  hears(transcript: string) {
    this.onresult?.({ results: [[{ transcript }]] });
  }
}

test('whoever closes the window around dictates no longer', async () => {
  vi.stubGlobal('SpeechRecognition', Ear);
  const [field, button] = [h('textarea', { id: 'order' }), h('button', { dataset: { voiceTarget: 'order' } }, 'Dictate')];
  const around = h('dialog', { open: true }, field, button);
  document.body.append(around);
  startVoiceInstruction(button);
  const ear = Ear.open!;
  ear.hears('make it');
  expect([field.value, button.textContent]).toEqual(['make it', 'Listening…']);
  around.close();
  await vi.waitFor(() => expect(Ear.open).toBeUndefined());
  ear.hears('make it known to nobody');
  expect([field.value, button.textContent]).toEqual(['make it', 'Dictate']);
});

test('a round button has room for the word that it shows meanwhile', () => {
  vi.stubGlobal('SpeechRecognition', Ear);
  const button = h('button', { class: 'icon-button', dataset: { voiceTarget: 'wish' } }, '○');
  document.body.append(h('textarea', { id: 'wish' }), button);
  startVoiceInstruction(button);
  expect(button.scrollWidth).toBe(button.clientWidth);
  Ear.open!.abort();
  expect(button.className).toBe('icon-button');
});
