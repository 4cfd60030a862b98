// The button that stands for a select of countries. The select stays the form's own field.
import { h } from '#ui/h.ts';
import { choiceOf, codeOf, isDial, showFlag } from './choices.ts';

/** And whatever holds one. */
const FIELDS = 'select, button, input, :has(select)';
const buttons = new WeakMap<HTMLSelectElement, HTMLButtonElement>();

export const buttonOf = (select: HTMLSelectElement): HTMLButtonElement | undefined => buttons.get(select);

/** Puts the button after a select that has none, and keeps both the same. */
export function addButton(
  select: HTMLSelectElement,
  { toggle, key }: { toggle(select: HTMLSelectElement): void; key(event: KeyboardEvent, select: HTMLSelectElement): void },
): void {
  const flag = h('span', { class: 'zunt-cp-flag' });
  const text = h('span', { class: 'zunt-cp-text', 'aria-hidden': 'true' });
  // What is read out says more than what is seen.
  const name = h('span', { class: 'visually-hidden' });
  const button = h(
    'button',
    {
      class: 'zunt-cp-button',
      type: 'button',
      'aria-haspopup': 'listbox',
      'aria-expanded': 'false',
      onclick: () => toggle(select),
      onkeydown: (event: KeyboardEvent) => key(event, select),
    },
    flag,
    text,
    h('span', { class: 'zunt-cp-caret', 'aria-hidden': 'true' }, '▾'),
    name,
  );
  buttons.set(select, button);
  const show = (): void => {
    const option = select.selectedOptions[0];
    const chosen = option?.value ? choiceOf(option, isDial(select)) : undefined;
    showFlag(flag, codeOf(option));
    if (isDial(select)) text.textContent = chosen && !chosen.code ? chosen.name : `+${chosen?.dial ?? ''}`;
    else text.textContent = chosen?.name ?? 'Choose';
    name.textContent = `${labelOf(select)}: ${chosen?.name ?? 'none chosen'}`;
    button.disabled = select.disabled;
  };
  followValue(select, show);
  select.classList.add('zunt-cp-native');
  select.tabIndex = -1;
  select.ariaHidden = 'true';
  // A label that is pressed, and a form that finds it invalid, send the focus to the select.
  select.addEventListener('focus', () => button.focus());
  select.addEventListener('invalid', () => button.classList.add('is-invalid'));
  select.addEventListener('change', () => button.classList.remove('is-invalid'));
  select.after(button);
  show();
}

/** Tells of every change of what is chosen, whoever makes it: a page's own script fires no event. */
function followValue(select: HTMLSelectElement, changed: () => void): void {
  for (const name of ['value', 'selectedIndex'] as const) {
    const { get, set } = Object.getOwnPropertyDescriptor(HTMLSelectElement.prototype, name)!;
    Object.defineProperty(select, name, {
      configurable: true,
      get,
      set(value: unknown) {
        set!.call(select, value);
        changed();
      },
    });
  }
  select.addEventListener('change', changed);
  select.form?.addEventListener('reset', () => setTimeout(changed));
  new MutationObserver(changed).observe(select, { childList: true, subtree: true, characterData: true, attributeFilter: ['disabled'] });
}

function labelOf(select: HTMLSelectElement): string {
  if (select.ariaLabel) return select.ariaLabel;
  // The label can stand around the field; only its own words count.
  const words = [...(select.labels[0]?.childNodes ?? [])].filter((part) => !(part instanceof Element) || !part.matches(FIELDS));
  return (
    words
      .map(({ textContent }) => textContent)
      .join('')
      .trim() || 'Country'
  );
}
