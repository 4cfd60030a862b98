// Further addresses, numbers and handles: a row each, with its own label.
import { openWay } from '#page/own-windows/outside.ts';
import { fill, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { addressCountry, deviceCountry, dialledPhone, dialSelect, phoneIn, phoneWithPrefix, setPhoneFields } from './phone-fields.ts';
import { showPhoneWays, waysButton } from './reach-menu.ts';
import { type ContactEmail, type ContactMessenger, type ContactPhone, EMAIL_LABELS, PHONE_LABELS } from './rules/contact.ts';
import { CONTACT_MESSENGER_SERVICES, messengerLink, phoneWays } from './rules/reach.ts';

interface Entries {
  email: ContactEmail;
  phone: ContactPhone;
  messenger: ContactMessenger;
}
export type RowKind = keyof Entries;
type Labels = readonly (readonly [value: string, text: string])[];

export const CONTACT_EMAIL_LABELS: Labels = EMAIL_LABELS.map((label) => [label, label]);
export const CONTACT_PHONE_LABELS: Labels = PHONE_LABELS.map((label) => [label, label]);

const LONGEST = 320;
const LONGEST_HANDLE = 120;

/** What each row holds now. */
const entryOf = new WeakMap<Element, () => Entries[RowKind]>();

export const contactMultiOptionsMarkup = (labels: Labels, chosen = ''): HTMLOptionElement[] =>
  labels.map(([value, text]) => h('option', { value, selected: value === chosen }, text));

function labelSelect(name: string, labels: Labels, chosen?: string): HTMLSelectElement {
  return h('select', { class: 'input contact-multi-label', 'aria-label': name }, contactMultiOptionsMarkup(labels, chosen));
}

const valueField = (name: string, type: string, maxlength = LONGEST): HTMLInputElement =>
  h('input', { class: 'input contact-multi-value', type, maxlength, 'aria-label': name, autocomplete: 'off' });

/** Each button of a row says which entry it is about. */
export function nameButtons(element: Element): void {
  const value = element.querySelector<HTMLInputElement>('.contact-multi-value')!;
  const entry = value.value.trim() || value.ariaLabel!.toLowerCase();
  for (const button of element.querySelectorAll<HTMLButtonElement>('.icon-button')) button.ariaLabel = `${button.title} ${entry}`;
}

function row(entry: () => Entries[RowKind], ...parts: HTMLElement[]): HTMLElement {
  const remove = (): void => element.remove();
  const button = h('button', { class: 'icon-button', type: 'button', title: 'Remove', onclick: remove }, icon('i-minus'));
  const element = h('div', { class: 'contact-multi-row' }, ...parts, button);
  const nameAll = (): void => nameButtons(element);
  element.addEventListener('input', nameAll);
  nameAll();
  entryOf.set(element, entry);
  return element;
}

/** The button follows whatever its link is made of. */
function followed({ button, refresh }: ReturnType<typeof waysButton>, ...parts: HTMLElement[]): HTMLElement {
  for (const part of parts) for (const change of ['input', 'change']) part.addEventListener(change, refresh);
  refresh();
  return button;
}

const ROWS: { [Kind in RowKind]: (entry?: Entries[Kind]) => HTMLElement } = {
  email(entry) {
    const label = labelSelect('Kind of email', CONTACT_EMAIL_LABELS, entry?.label);
    const value = valueField('Email', 'email');
    value.value = entry?.value ?? '';
    return row(() => ({ label: label.value as ContactEmail['label'], value: value.value.trim() }), label, value);
  },
  phone(entry) {
    const label = labelSelect('Kind of phone', CONTACT_PHONE_LABELS, entry?.label);
    // A stored number without a calling code is one of the contact's country, as in the card's head.
    const code = dialSelect(entry?.value ? addressCountry() || deviceCountry : '');
    const value = valueField('Phone', 'tel');
    setPhoneFields(code, value, entry?.value ?? '');
    const number = (): string => {
      const whole = dialledPhone(phoneWithPrefix(code, value.value));
      return phoneWays(whole) ? whole : '';
    };
    const ways = followed(
      waysButton(number, (to, button) => showPhoneWays(button, to)),
      value,
      code,
    );
    return row(() => ({ label: label.value as ContactPhone['label'], value: phoneIn(code, value) }), label, code, value, ways);
  },
  messenger(entry) {
    const services: [value: string, text: string][] = Object.entries(CONTACT_MESSENGER_SERVICES);
    // One that is not among them stays what it is.
    if (entry && !(entry.service in CONTACT_MESSENGER_SERVICES)) services.push([entry.service, entry.service]);
    const service = labelSelect('Messenger', services, entry?.service);
    const handle = valueField('Handle', 'text', LONGEST_HANDLE);
    handle.value = entry?.handle ?? '';
    handle.placeholder = 'Handle, number or username';
    const ways = followed(
      waysButton(() => messengerLink(service.value, handle.value, dialledPhone), openWay),
      handle,
      service,
    );
    return row(() => ({ service: service.value, handle: handle.value.trim() }), service, handle, ways);
  },
};

/** A row for one more entry; empty without one. */
export const buildContactMultiRow = <Kind extends RowKind>(kind: Kind, entry?: Entries[Kind]): HTMLElement => ROWS[kind](entry);

/** Shows the entries; a row stays as it is while the same `opening` shows the same entry there. */
export function renderContactMultiExtra<Kind extends RowKind>(
  container: HTMLElement,
  kind: Kind,
  entries: readonly Entries[Kind][],
  opening: object,
): void {
  const rowOf = (entry: Entries[Kind], place: number): HTMLElement =>
    lasting(`${place} ${JSON.stringify(entry)}`, [opening], () => ({ node: buildContactMultiRow(kind, entry) }));
  fill(container, entries.map(rowOf));
}

/** What the filled rows of a container hold. */
export function collectContactMultiRows<Kind extends RowKind>(container: HTMLElement, _kind: Kind): Entries[Kind][] {
  const entries = [...container.children].map((element) => entryOf.get(element)!() as Entries[Kind]);
  return entries.filter((entry) => ('handle' in entry ? entry.handle : entry.value));
}
