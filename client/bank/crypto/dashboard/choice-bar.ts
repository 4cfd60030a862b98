import { h } from '#ui/h.ts';

/** One of a few, marked as pressed. */
export function choiceBar(label: string, options: readonly (readonly [string, string])[], first: string, choose: (key: string) => void) {
  const buttons = options.map(([key, name]) =>
    h('button', { type: 'button', 'aria-pressed': String(key === first), onclick: () => pick(key) }, name),
  );
  const pick = (key: string): void => {
    options.forEach(([one], place) => {
      buttons[place]!.ariaPressed = String(one === key);
    });
    choose(key);
  };
  return h('div', { class: 'segments', role: 'group', 'aria-label': label }, buttons);
}
