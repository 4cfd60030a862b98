import { h } from '#ui/h.ts';

/** A bar of a few views, of which one is shown. All companies of the panel share the choice. */
export function viewBar<Key extends string>(
  label: string,
  views: readonly (readonly [key: Key, label: string])[],
  choose: (key: Key) => void,
): { node: HTMLElement; show(chosen: Key): void } {
  const buttons = views.map(([key, name]) => h('button', { type: 'button', onclick: () => choose(key) }, name));
  return {
    node: h('div', { class: 'segments', role: 'group', 'aria-label': label }, buttons),
    show(chosen) {
      views.forEach(([key], place) => {
        buttons[place]!.ariaPressed = String(key === chosen);
      });
    },
  };
}
