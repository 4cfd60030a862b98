// The third step of the company road: the share capital, and who owns it.
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api, change } from './api.ts';
import { incubator } from './contacts.ts';
import { controlNamed, field, formOf, grid, keptValue, valuesOf } from './fields.ts';
import { contactRow } from './owner-picker.ts';
import { page } from './page.ts';
import { act, loading, note, say } from './parts.ts';
import { contactFor, type IncubatorCard } from './rules/cards.ts';
import { plainNumber } from './rules/numbers.ts';
import { CAPITAL_KEYS, fieldsOf, OWNER } from './rules/road.ts';
import { keptRows, numberOf, type OwnerRow, ROWS } from './rules/rows.ts';
import { sheet, sheets } from './sheets.ts';

/** What a row sends of its owner. */
type SentOwner =
  | { contactId: string; company: boolean; kept: string; shares: string }
  | { contact: Record<string, unknown> & { phones: object[] }; shares: string };

interface Row {
  kind: OwnerRow;
  owner(): SentOwner;
}
const drawnRows = new WeakMap<Element, Row>();

/** Counts the owners that were registered here since the page began. */
let ownerNo = 0;

const NEW_CAPITAL: Record<string, string> = { currency: 'CHF', nominal: '0', shareType: 'Ordinary shares' };

export function ownersPart(application: CompanyApplication, register: CorporateState, line: HTMLElement, path: string): HTMLElement {
  const cards = incubator();
  const part = h('section', { class: 'xr-step' }, h('h3', {}, 'Shares and beneficial owners'));
  if (!cards) {
    part.append(loading());
    return part;
  }
  const capitalFields = fieldsOf(register.sections, CAPITAL_KEYS);
  const capital: Record<string, string> = application.capital ?? NEW_CAPITAL;
  const kinds = h('input', { type: 'hidden', name: ROWS });
  const rows = h('div', { class: 'xr-owners', 'data-rows': '' });

  const listed = (): Row[] => [...rows.children].map((row) => drawnRows.get(row)!);
  const tellRows = (): void => {
    kinds.value = listed()
      .map(({ kind }) => kind)
      .join(' ');
  };
  const changed = (): void => {
    tellRows();
    kinds.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const remove = (row: Element): void => {
    const next = row.nextElementSibling ?? row.previousElementSibling;
    row.remove();
    changed();
    (next ?? part).querySelector<HTMLElement>('.icon-button, .xr-add > button')?.focus();
  };
  const add = (kind: OwnerRow, saved?: CompanyApplication['holders'][number]): HTMLElement => {
    const row = kind === 'card' ? cardRow(cards, saved, remove) : newOwnerRow(numberOf(kind), remove);
    rows.append(row);
    return row;
  };
  const addByHand = (kind: () => OwnerRow): void => {
    const most = register.formation.maxFounders;
    if (rows.childElementCount >= most) {
      say(line, `At most ${most} beneficial owners`, true);
      return;
    }
    const row = add(kind());
    changed();
    row.querySelector<HTMLElement>('input:not([type=hidden])')?.focus();
  };

  const unsaved = keptRows(page.drafts?.unsent('plc', application.id) ?? []);
  if (unsaved) {
    for (const kind of unsaved) add(kind);
    ownerNo = Math.max(ownerNo, ...unsaved.map(numberOf));
  } else for (const holder of application.holders) add('card', holder);
  tellRows();

  const form = formOf(
    'xr-form xr-capital',
    sheets(sheet('Share capital', grid(capitalFields.map((definition) => field(definition, capital[definition.key]))))),
  );
  const adding = (label: string, kind: () => OwnerRow): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => addByHand(kind) }, icon('i-plus'), label);
  const save = act(application.no ? 'Save again' : 'Save', application.no ? '' : 'primary', line, async () => {
    const holders = listed()
      .map((row) => row.owner())
      .filter(saysSomething);
    await change(
      () => api<CorporateState>(path, { capital: valuesOf(form, capitalFields), holders }, 'PUT'),
      () => {
        page.state.contacts = undefined;
      },
    );
  });
  part.append(
    h(
      'div',
      { class: 'xr-owning' },
      form,
      h(
        'div',
        {},
        note(
          'Each beneficial owner chosen from your Vadozud Evereravo - or registered here, and so into your Vadozud Evereravo. Together they hold all the shares.',
        ),
        kinds,
        rows,
        h(
          'div',
          { class: 'xr-add' },
          adding('From the Vadozud Evereravo', () => 'card'),
          adding('Register a new owner', () => {
            ownerNo += 1;
            return `new-${ownerNo}`;
          }),
        ),
      ),
    ),
    h('div', { class: 'xr-do' }, save),
  );
  return part;
}

/** A row that was added and left empty keeps nobody from being saved. */
function saysSomething(owner: SentOwner): boolean {
  if (owner.shares.trim()) return true;
  if (!('contact' in owner)) return !!(owner.contactId || owner.kept);
  const { phones, ...texts } = owner.contact;
  return phones.length > 0 || Object.values(texts).some((text) => String(text).trim());
}

function cardRow(
  cards: readonly IncubatorCard[],
  saved: CompanyApplication['holders'][number] | undefined,
  remove: (row: Element) => void,
): HTMLElement {
  const row = contactRow(cards, saved && { ...contactFor(cards, saved), shares: saved.shares }, remove);
  const valueIn = (name: string): string => controlNamed(row, name)!.value;
  drawnRows.set(row, {
    kind: 'card',
    owner: () => ({
      contactId: valueIn('holderContact'),
      company: valueIn('holderCompany') === '1',
      kept: valueIn('holderKept'),
      shares: plainNumber(valueIn('holderShares')),
    }),
  });
  return row;
}

/** Somebody who is in no address book yet. */
export function newOwnerRow(number: number, remove: (row: Element) => void): HTMLElement {
  const definitions = OWNER(number);
  const removeButton = h(
    'button',
    { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': 'Remove owner', onclick: () => remove(row) },
    icon('i-x'),
  );
  const row = h(
    'fieldset',
    { class: 'xr-new-owner', 'aria-label': 'New owner' },
    grid(definitions.map((definition) => field(definition))),
    removeButton,
  );
  const read = (what: string): string => {
    const definition = definitions.find(({ key }) => key === `${what}-${number}`)!;
    return keptValue(definition, controlNamed(row, definition.key)!);
  };
  drawnRows.set(row, {
    kind: `new-${number}`,
    owner() {
      const phone = read('holderPhone');
      return {
        contact: {
          name: read('holderName'),
          email: read('holderEmail'),
          street: read('holderStreet'),
          postalCode: read('holderPostalCode'),
          city: read('holderCity'),
          country: read('holderCountry'),
          phones: phone ? [{ label: 'mobile', value: phone }] : [],
        },
        shares: read('holderShares'),
      };
    },
  });
  return row;
}
