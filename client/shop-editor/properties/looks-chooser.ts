// Letters, art and animation are chosen by sight: each choice is written in the look that it stands for.
import { h } from '#ui/h.ts';
import { wheelSideways } from '#ui/wheel-sideways.ts';
import { config } from '../config.ts';
import { textLook } from '../rules/content.ts';
import { changed } from '../saving/saving.ts';
import { state } from '../working-record.ts';
import { type BlockOf, bound, type PanelChoices } from './panel-fields.ts';

type Look = 'font' | 'art' | 'motion';

function sampleClass(look: Look, value: string, of: BlockOf): string {
  if (look === 'art') return value && `sp-art-${value}`;
  if (look === 'font') return `sp-font-${value || 'inter'}`;
  return textLook(of());
}

/** Plays an animation on its sample, from its beginning. */
function play(sample: HTMLElement, motion: string): void {
  stop(sample, motion);
  if (!motion) return;
  void sample.offsetWidth;
  sample.classList.add(`sp-motion-${motion}`, 'is-shown');
}
function stop(sample: HTMLElement, motion: string): void {
  if (motion) sample.classList.remove(`sp-motion-${motion}`, 'is-shown');
}

export function looks(of: BlockOf, look: Look, label: string, choices: PanelChoices): HTMLElement {
  const buttons = choices.map(([value, name]) => {
    const sample = h('span', { class: 'pe-sample', 'aria-hidden': 'true' }, 'Aa');
    const button = h('button', { class: 'pe-look', type: 'button', title: name }, sample, h('small', {}, name));
    button.addEventListener('click', () => {
      of()[look] = value;
      if (look === 'motion') state.playing = config.entrances.includes(value) ? of().id : '';
      changed();
      state.playing = '';
    });
    if (look === 'motion') {
      for (const begin of ['pointerenter', 'focus']) button.addEventListener(begin, () => play(sample, value));
      for (const end of ['pointerleave', 'blur']) button.addEventListener(end, () => stop(sample, value));
    }
    return bound(button, () => {
      const isChosen = (of()[look] ?? '') === value;
      button.classList.toggle('is-on', isChosen);
      button.setAttribute('aria-pressed', String(isChosen));
      const isPlaying = sample.classList.contains('is-shown');
      if (!isPlaying) sample.className = `pe-sample ${sampleClass(look, value, of)}`;
    });
  });
  const strip = h('div', { class: 'pe-looks' }, buttons);
  if (look === 'font') requestAnimationFrame(() => centre(strip));
  wheelSideways(strip);
  return h('div', { class: 'field pe-group', role: 'group', 'aria-label': label }, h('span', {}, label), strip);
}

/** Scrolls a sideways strip to what is chosen in it. */
export function centre(strip: HTMLElement): void {
  const chosen = strip.querySelector<HTMLElement>('.is-on');
  if (chosen) strip.scrollLeft = chosen.offsetLeft - strip.offsetLeft - (strip.clientWidth - chosen.offsetWidth) / 2;
}
