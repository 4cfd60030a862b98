import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { chooseCallTone, chosenCallTone } from './choice.ts';
import { createCallToneFooter } from './footer.ts';
import { ring } from './ring.ts';

const light = () => document.querySelector('[aria-hidden=true][style*="2147483647"]');
const sounds = () => vi.spyOn(AudioBufferSourceNode.prototype, 'start');

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

test('a mailbox rings with its own choice, else with the tone of the device', () => {
  chooseCallTone('chime');
  expect([chosenCallTone('anna'), chooseCallTone('pulse', 'anna'), chosenCallTone()]).toEqual(['chime', 'pulse', 'chime']);
  chooseCallTone('light');
  expect([chosenCallTone('jonas'), chosenCallTone(), chooseCallTone('no such tone')]).toEqual(['zunt', 'light', 'light']);
  localStorage.setItem('zunt-call-tone', 'from an older release');
  expect(chosenCallTone()).toBe('zunt');
});

test('a ring sounds once the page may, ends in time, and is silent after its call', async () => {
  const started = sounds();
  for (const until of [Date.now() - 1, '2026-12-24T10:00:00Z' as unknown as number]) ring('zunt', { until })();
  expect(started).not.toHaveBeenCalled();
  const stop = ring('zunt');
  await userEvent.click(document.body);
  await expect.poll(() => started.mock.calls.length).toBe(1);
  const stopped = vi.spyOn(AudioBufferSourceNode.prototype, 'stop');
  stop();
  stop();
  expect(stopped).toHaveBeenCalledTimes(1);
});

test('what the device can no longer do becomes a light on the screen', () => {
  vi.spyOn(Notification, 'permission', 'get').mockReturnValue('denied');
  for (const mode of ['light', 'device']) {
    const stop = ring(mode);
    expect(light()).not.toBeNull();
    stop();
    expect(light()).toBeNull();
  }
});

test('a sound of one’s own counts once it is a sound, and is kept for whoever chose it', async () => {
  let owner = 'marta';
  const footer = createCallToneFooter(() => owner);
  document.body.append(footer);
  const inside = footer.shadowRoot!;
  const select = inside.querySelector('select')!;
  const file = inside.querySelector<HTMLInputElement>('input[type=file]')!;
  const give = (...parts: BlobPart[]) => {
    const files = new DataTransfer();
    files.items.add(new File(parts, 'ring.wav', { type: 'audio/wav' }));
    file.files = files.files;
    file.dispatchEvent(new Event('change'));
  };
  const says = () => inside.querySelector('[role=status]')!.textContent;

  give(new Uint8Array(5 * 1024 * 1024 + 1));
  await expect.poll(says).toBe('Choose an audio file up to 5 MB.');
  give('no sound at all');
  await expect.poll(says).toBe('This audio file could not be saved or played.');
  expect([select.value, chosenCallTone('marta')]).toEqual(['zunt', 'zunt']);

  give(wave(0.2));
  await expect.poll(() => chosenCallTone('marta')).toBe('personal');
  expect([select.value, says()]).toEqual(['personal', '']);
  owner = 'jonas';
  footer.refreshChoice();
  expect(select.value).toBe('zunt');
});

/** A sound file of so many silent seconds. */
function wave(seconds: number): ArrayBuffer {
  const length = Math.round(seconds * 8000);
  const file = new DataView(new ArrayBuffer(44 + length));
  const text = (at: number, words: string) => [...words].forEach((sign, index) => void file.setUint8(at + index, sign.charCodeAt(0)));
  text(0, 'RIFF');
  file.setUint32(4, 36 + length, true);
  text(8, 'WAVEfmt ');
  for (const [at, value] of [
    [16, 16],
    [24, 8000],
    [28, 8000],
    [40, length],
  ] as const)
    file.setUint32(at, value, true);
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    file.setUint16(at, value, true);
  text(36, 'data');
  return file.buffer;
}
