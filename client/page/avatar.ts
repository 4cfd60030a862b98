import { h } from '#ui/h.ts';
import { initials } from './format.ts';

const TONES = 6;

/** Which of the six tones somebody has: the same wherever the name stands. */
export function avatarTone(name: string): string {
  let value = 1;
  for (const character of name.toLowerCase()) value = (value * 131 + character.codePointAt(0)!) % 65_521;
  return String(value % TONES);
}

/** What stands for a person who has no picture. */
export function avatar(name: string | undefined): HTMLElement {
  return h('span', { class: 'avatar', 'aria-hidden': 'true', dataset: { tone: avatarTone(name || '') } }, initials(name));
}
