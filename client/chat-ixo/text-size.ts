// One size for every word of the chat, on this device.
import { recall, remember } from '#page/device/device-storage.ts';
import { h } from '#ui/h.ts';
import { grow } from './box.ts';
import { chat } from './given.ts';
import { TEXT_SIZE_KEY } from './keys.ts';
import { TEXT_MAX, TEXT_MIN, TEXT_STEP, textPercent } from './rules/sizes.ts';

const slider = h('input', {
  type: 'range',
  'aria-label': 'Text size',
  'data-text-size': '',
  min: TEXT_MIN,
  max: TEXT_MAX,
  step: TEXT_STEP,
  oninput: () => textSize(slider.value),
});
const output = h('output');

export const sizeRow = h(
  'div',
  { class: 'chat-ixo-size' },
  h('span', {}, 'Text size'),
  h('span', { 'aria-hidden': 'true' }, 'A'),
  slider,
  h('span', { class: 'is-large', 'aria-hidden': 'true' }, 'A'),
  output,
);

function show(size: number): void {
  document.body.style.setProperty('--cix-size', String(size / 100));
  slider.value = String(size);
  slider.setAttribute('aria-valuetext', `${size}%`);
  output.textContent = `${size}%`;
  grow();
}

export function textSize(percent: number | string): void {
  const size = textPercent(percent);
  remember(TEXT_SIZE_KEY, String(size));
  chat.whileReading(() => show(size));
}

export const showKeptSize = (): void => show(textPercent(recall(TEXT_SIZE_KEY)));
