// Small parts that the bank's screens are made of.
import { h } from '#ui/h.ts';
import { bank } from './page.ts';
import { feeText } from './rules/money.ts';
import { typedIn } from './typed.ts';

type Choice = readonly [key: string, label: string];

export function select(name: string, choices: readonly Choice[], value?: string): HTMLSelectElement {
  return h(
    'select',
    { name },
    choices.map(([key, label]) => h('option', { value: key, selected: key === value }, label)),
  );
}

export const field = (label: string, control: HTMLElement): HTMLLabelElement => h('label', { class: 'field' }, label, control);

export const amountField = (form: string, label = 'Amount'): HTMLLabelElement =>
  field(
    label,
    h('input', {
      name: 'amount',
      value: typedIn(form, 'amount'),
      inputmode: 'decimal',
      placeholder: '0.00',
      autocomplete: 'off',
      required: true,
    }),
  );

/** Money out is marked. */
export const money = (text: string, currency?: string): HTMLSpanElement =>
  h('span', { class: text.startsWith('-') ? 'number negative' : 'number' }, currency && `${currency} `, text);

export function feeNote(kind: string, label: string): HTMLParagraphElement | undefined {
  const fee = feeText(bank.data?.fees, kind);
  return fee ? h('p', { class: 'quiet', dataset: { feeNote: kind } }, `${label}: ${fee}`) : undefined;
}

/** A form whose fields outlive the next drawing. */
export function form(name: string, send: (fields: Record<string, string>) => unknown, ...children: (Node | undefined)[]): HTMLFormElement {
  const element = h('form', { class: 'bk-form', 'data-form': name }, ...children);
  element.addEventListener('submit', (event) => {
    event.preventDefault();
    void send(fieldsOf(element));
  });
  return element;
}

export const fieldsOf = (element: HTMLFormElement): Record<string, string> =>
  Object.fromEntries([...new FormData(element)].map(([key, value]) => [key, String(value)]));
