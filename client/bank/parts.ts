// Small parts that the bank's screens are made of.

import { beginsAnew } from '#page/forms/sent-form.ts';
import { readCents } from '#page/rules/amounts.ts';
import { type Children, fill, lasting, type Part } from '#ui/fill.ts';
import { h, hear } from '#ui/h.ts';
import { bank } from './page.ts';
import { dayOf } from './rules/book.ts';
import { costOf, feeText, fmt } from './rules/money.ts';
import type { FeeKind } from './rules/records.ts';
import { unsayRefusal } from './status-line.ts';

type Choice = readonly [key: string, label: string];

export function select(name: string, choices: readonly Choice[], value?: string): HTMLSelectElement {
  return h(
    'select',
    { name },
    choices.map(([key, label]) => h('option', { value: key, selected: key === value, dataset: { key } }, label)),
  );
}

export const field = (label: string, control: HTMLElement): HTMLLabelElement => h('label', { class: 'field' }, label, control);

export const currencyField = (usual = 'EUR'): HTMLLabelElement =>
  field(
    'Currency',
    select(
      'currency',
      bank.currencies.map((currency) => [currency, currency]),
      usual,
    ),
  );

export const amountField = (label = 'Amount'): HTMLLabelElement =>
  field(label, h('input', { name: 'amount', inputmode: 'decimal', placeholder: '0.00', autocomplete: 'off', required: true }));

/** Money out is marked. */
export const money = (text: string, currency?: string): HTMLSpanElement =>
  h('span', { class: text.startsWith('-') ? 'number negative' : 'number' }, currency && `${currency} `, text);

export function feeNote(kind: FeeKind, label: string): HTMLParagraphElement | undefined {
  const fee = feeText(bank.data?.fees, kind);
  return fee ? h('p', { class: 'quiet', dataset: { feeNote: kind } }, `${label}: ${fee}`) : undefined;
}

/** What the page says that sending an amount costs: it travels with what is sent, so that nobody pays another fee unasked. */
export function shownFee(kind: FeeKind, currency: string | undefined, amount = ''): string | undefined {
  const fees = bank.data?.fees;
  const minor = readCents(amount);
  return fees && currency && minor ? `${currency} ${fmt(costOf(fees, kind, minor))}` : undefined;
}

const opened = new Set<string>();

type Drawn = Parameters<typeof h>[2];

/** What opens on request, and stays open however often the page is drawn. The key tells it from all others of the page. */
export const folded = (key: string, told: Drawn, ...parts: Drawn[]): HTMLDetailsElement =>
  // A pattern for `fill`, so that what lasts in it is built once and not with every drawing.
  h(
    'details',
    {
      class: 'bk-fold',
      open: opened.has(key),
      dataset: { key },
      ontoggle({ currentTarget }) {
        if ((currentTarget as HTMLDetailsElement).open) opened.add(key);
        else opened.delete(key);
      },
    },
    h('summary', {}, told),
    ...parts,
  );

export function unfold(key: string, isOpen = true): void {
  if (isOpen) opened.add(key);
  else opened.delete(key);
}

interface Sent {
  send(fields: Record<string, string>): unknown;
  children: Children;
}
type FormPart = Part<Sent> & { node: HTMLFormElement };

/** The forms of a page by their names, also those that are not shown just now. */
const formsOf = new WeakMap<HTMLElement, Map<string, FormPart>>();
/** By form, what stands in its "From". */
const payers = new Map<string, string>();
/** Likewise who was chosen in its "To". That list is another one for each currency, and may come back while somebody looks for the payer. */
const payees = new Map<string, string>();

function formPart(name: string, mark: string): FormPart {
  const forms = formsOf.get(bank.view) ?? new Map<string, FormPart>();
  formsOf.set(bank.view, forms);
  const node = h('form', { class: 'bk-form', dataset: { [mark]: '', form: name } });
  const part = forms.get(name) ?? {
    node,
    show({ send, children }) {
      hear(node, 'submit', (event) => {
        event.preventDefault();
        void send(fieldsOf(node));
      });
      fill(node, ...children);
    },
  };
  if (!forms.has(name)) {
    // Before the field that was used has the page drawn anew.
    const used = ({ target }: Event): void => {
      payers.set(name, fieldsOf(node).from ?? '');
      const { name: field, value } = target as HTMLInputElement;
      if (field === 'to') payees.set(name, value);
    };
    node.addEventListener('input', used, { capture: true });
    node.addEventListener('input', () => unsayRefusal(node));
    beginsAnew(node, () => ['amount', 'qty'].some((name) => node.elements.namedItem(name)));
  }
  forms.set(name, part);
  return part;
}

/** For forms in which something new is written. Money that was about to move goes with its window. */
export const KEPT = 'keptForm';

/**
 * A form that keeps what was typed in it until it was sent, whatever is shown meanwhile. Each record has one of its own, so the name says
 * which: `booking acc:…`. `mark` is how others find it, as in `data-exchange`; with `KEPT` it is there again after a reload.
 */
export function form(name: string | { name: string; mark: string }, send: Sent['send'], ...children: Children): HTMLElement {
  const of = typeof name === 'string' ? { name, mark: 'form' } : name;
  return lasting<Sent>(`form ${of.name}`, [], () => formPart(of.name, of.mark), { send, children });
}

export const formNamed = (name: string): HTMLFormElement | undefined => formsOf.get(bank.view)?.get(name)?.node;

/** What somebody has chosen in a form, if it is not its first choice. */
export function chosenIn(form: string, name: string): string | undefined {
  const control = formNamed(form)?.elements.namedItem(name);
  if (!(control instanceof HTMLSelectElement)) return undefined;
  const first = [...control.options].find(({ defaultSelected }) => defaultSelected) ?? control.options[0];
  return control.value === first?.value ? undefined : control.value;
}

/** The account that a form pays from since somebody has used it: whoever looks at another one meanwhile still pays from this. */
export const payerOf = <One extends { id: string }>(form: string, accounts: readonly One[]): One | undefined =>
  accounts.find(({ id }) => id === payers.get(form));

export const payeeOf = (form: string): string | undefined => payees.get(form);

export function payFrom(form: string, account: string, to: string): void {
  payers.set(form, account);
  payees.set(form, to);
}

/** A day that is today until somebody chooses another. */
export const dayInput = (name: string): HTMLInputElement => h('input', { name, type: 'date', value: dayOf(new Date()), required: true });

/** Whether a field still follows what the page puts in. Nothing but its own behaviour tells. */
function isFollowing(field: HTMLInputElement): boolean {
  const { defaultValue } = field;
  field.defaultValue = '';
  const isEmpty = !field.value;
  field.defaultValue = defaultValue;
  return isEmpty;
}

/**
 * Takes a `date` that nobody has chosen out of what was typed in a form. After midnight it is another, and what is sent again still the
 * same: so a request carries it, but isn't known by it.
 */
export function withoutPreset(form: string, { date, ...others }: Record<string, string>): { typed: Record<string, string>; date?: string } {
  const field = formNamed(form)?.elements.namedItem('date');
  if (date && field instanceof HTMLInputElement && isFollowing(field)) return { typed: others, date };
  return { typed: { ...others, ...(date !== undefined && { date }) } };
}

export const fieldsOf = (element: HTMLFormElement): Record<string, string> =>
  Object.fromEntries([...new FormData(element)].map(([key, value]) => [key, String(value)]));
