import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';

/** The choices of a list, as they are by now. What was chosen stays chosen as long as it is offered. */
export const offer = (list: HTMLSelectElement, choices: readonly (readonly [value: string, label: string])[]): void =>
  drawList(list, choices, {
    key: ([value]) => value,
    mark: ([, label]) => label,
    draw: ([value, label]) => h('option', { value }, label),
  });
