// Few things to choose from, side by side; the rail is scrolled to the chosen one.
import { h } from '#ui/h.ts';

export type PosOption = readonly [value: string, title: string, picture?: string];

export function posChoices(
  name: string,
  label: string,
  options: readonly PosOption[],
  value?: string,
  change?: (value: string) => void,
  disabled = false,
): HTMLElement {
  const chosen = options.find(([key]) => key === value) ?? options[0];
  const rail = h(
    'div',
    // Firefox would stop at the rail, where the arrows choose nothing.
    { class: 'pos-rail', tabindex: -1 },
    options.map((option) => {
      const [key, title, picture] = option;
      const radio = h('input', { type: 'radio', name, value: key, checked: option === chosen, disabled, onchange: () => change?.(key) });
      return h('label', {}, radio, picture && h('img', { src: picture, width: 36, height: 24, alt: '' }), h('span', {}, title));
    }),
    options.length === 0 && h('input', { type: 'hidden', name, value: '' }),
  );
  requestAnimationFrame(() => {
    const now = rail.isConnected && rail.querySelector<HTMLElement>('label:has(:checked)');
    if (now) rail.scrollLeft = now.offsetLeft - rail.offsetLeft - 3;
  });
  return h('fieldset', { class: 'pos-choices' }, h('legend', {}, label), rail);
}

export const posField = (
  name: string,
  label: string,
  value = '',
  extra: {
    required?: boolean;
    maxlength?: number;
    pattern?: string;
    inputmode?: string;
    disabled?: boolean;
    dataset?: Record<string, string>;
    oninput?(event: Event): void;
  } = {},
): HTMLLabelElement => h('label', { class: 'field' }, label, h('input', { name, value, maxlength: 140, autocomplete: 'off', ...extra }));

export const posFormData = (form: HTMLFormElement): Record<string, string> =>
  Object.fromEntries([...new FormData(form)].map(([key, value]) => [key, String(value)]));
