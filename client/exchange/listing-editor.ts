// One record of the data bank: its keeper writes and submits it, counsel reads and decides.
import type { RegisterFieldDef } from '#company/rules/records.ts';
import { countriesByName } from '#contacts/rules/country-choice.ts';
import { closedMeanwhile, closing } from '#page/forms/closed-meanwhile.ts';
import { isAwaitedIn } from '#page/forms/say-at-field.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { changeListings } from './data-bank.ts';
import { alertIn, answer, does, fill, h, messageLine, say, sayFailure, statusChip, whileBusy } from './parts.ts';
import { loadMarkets } from './reading.ts';
import { isEditable, type ListingRecord, TYPED_IN_LISTINGS, type TypedInListings } from './rules/listing-records.ts';
import { capitalised, day } from './rules/values.ts';
import { config, state } from './state.ts';

export type Mode = 'keeper' | 'counsel';
type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const OWN_GATEWAY = 'zunt';
const SHOWN_EVENTS = 6;
const NUMBERS = ['int', 'amount', 'decimal'];

let countries: [code: string, name: string][] | undefined;
/** Sheets from when the code was typed may name none of them. */
function countryOptions(value: string): [code: string, name: string][] {
  countries ??= countriesByName(navigator.language || 'en');
  return !value || countries.some(([code]) => code === value) ? countries : [[value, value], ...countries];
}

function fieldInput(field: RegisterFieldDef, value: string, editable: boolean, auto: Record<string, string>): HTMLElement {
  const { key, label, type, max, required, placeholder } = field;
  const options = type === 'country' ? countryOptions(value) : field.options;
  const shared = { id: `xl-${key}`, name: key, disabled: !editable || type === 'readonly' };
  const control = options
    ? h(
        'select',
        shared,
        (!required || type === 'country') && h('option', { value: '' }, '—'),
        ...options.map((option) => {
          const [one, words] = typeof option === 'string' ? [option, option] : option;
          return h('option', { value: one, selected: one === value }, words);
        }),
      )
    : type === 'textarea'
      ? h('textarea', { ...shared, maxlength: max ?? 2000, rows: 3 }, value)
      : h('input', {
          ...shared,
          type: type === 'date' ? 'date' : 'text',
          value: type === 'readonly' ? value || auto[key] : value,
          readonly: type === 'readonly',
          autocomplete: 'off',
          maxlength: max ?? 140,
          inputmode: NUMBERS.includes(type) ? 'decimal' : undefined,
          placeholder: key === 'fisn' ? auto.fisn || 'auto' : placeholder,
        });
  const caption = h('span', { class: required ? 'xl-req' : undefined }, label);
  return h('label', { class: `field${type === 'textarea' ? ' xc-wide' : ''}`, dataset: { key } }, caption, control);
}

/** What a field says as long as nobody has written in it. */
const heldAtFirst = (control: Control): string =>
  control instanceof HTMLSelectElement
    ? ([...control.options].find(({ defaultSelected }) => defaultSelected) ?? control.options[0])?.value || ''
    : control.defaultValue;

const controlsIn = (place: Element): Control[] => [...place.querySelectorAll<Control>('form [name]')];

function history({ history: events }: ListingRecord): HTMLElement {
  return h(
    'ul',
    { class: 'xc-events' },
    ...events
      .slice(-SHOWN_EVENTS)
      .reverse()
      .map(({ action, at, by, note }) => h('li', {}, h('strong', {}, capitalised(action)), ` · ${day(at)} · ${by}`, note && ` · ${note}`)),
  );
}

function composedNote({ composed }: ListingRecord): HTMLElement | false {
  if (!composed) return false;
  const { at, filled, check } = composed;
  return h(
    'div',
    { class: 'xc-composed' },
    h('p', {}, `Composed by Z.U.N.T from the papers · ${day(at)} · ${filled} fields.${check.length ? ' To check:' : ''}`),
    check.length > 0 && h('ul', {}, ...check.map((line) => h('li', {}, line))),
  );
}

const gateways = (): HTMLElement =>
  h(
    'fieldset',
    { class: 'choices xc-gateways', dataset: { key: 'gateways' } },
    h('legend', {}, 'Gateways'),
    ...config.listing.gateways.map(({ key, name, connected }) =>
      h(
        'label',
        { class: 'tick' },
        h('input', { type: 'checkbox', value: key, checked: key === OWN_GATEWAY, disabled: key === OWN_GATEWAY || !connected }),
        `${name}${connected ? '' : ' · not connected'}`,
      ),
    ),
  );

const unsent = typedWords<TypedInListings>(TYPED_IN_LISTINGS);
const noteIn = (editor: Element): HTMLTextAreaElement | null => editor.querySelector('.xc-note');

/** It stays with its sheet, whatever is opened or loaded meanwhile. */
export function keepTyped(editor: HTMLElement): void {
  const { [editor.dataset.record!]: before, ...others } = unsent.get() ?? {};
  const typed = { fields: changesIn(editor), note: noteIn(editor)?.value ?? '' };
  const isEmpty = !typed.note && Object.keys(typed.fields).length === 0;
  if (isEmpty && !before) return;
  const all = isEmpty ? others : { ...others, [editor.dataset.record!]: typed };
  unsent.keep(Object.keys(all).length > 0 ? all : undefined);
}

/** Sent with the decision: the sheet may come back, and then asks for another one. */
function forgetTyped(id: string): void {
  const { [id]: _, ...others } = unsent.get() ?? {};
  unsent.keep(Object.keys(others).length > 0 ? others : undefined);
}

function putBack(editor: HTMLElement): void {
  const typed = unsent.get()?.[editor.dataset.record!];
  if (!typed) return;
  for (const control of controlsIn(editor)) {
    const value = typed.fields[control.name];
    if (value !== undefined && !control.disabled) control.value = value;
  }
  const note = noteIn(editor);
  if (note) note.value = typed.note;
}

const SAVED = 'Saved.';
const SENT = 'Sent to legal review.';
const messageOf = (editor: Element): Element | null => editor.querySelector(':scope > .xc-message');

export function drawEditor(place: HTMLElement, record: ListingRecord, mode: Mode): void {
  const { id, no, kind, kindLabel, status, data, auto, documents, greenLight } = record;
  const editable = mode === 'keeper' && isEditable(status);
  const reviews = mode === 'counsel' && status === 'review';
  const bank = state.listings;
  const mayGoLive = status === 'approved' && kind !== 'future' && (mode === 'keeper' || (!!bank && 'role' in bank && bank.role.admin));
  const act = (work: string, label: string, look = 'button'): HTMLElement => does(work, label, { of: id, look });
  place.dataset.seen = record.updatedAt;
  place.dataset.record = id;
  const isFirst = !place.firstChild;
  const untouched = controlsIn(place).filter((control) => !editable || control.value === heldAtFirst(control));
  fill(
    place,
    h(
      'header',
      { class: 'xc-editor-head' },
      h('h3', {}, `No. ${no} · ${kindLabel}${data.symbol ? ` · ${data.symbol}` : ''}`),
      statusChip(status),
      greenLight && h('span', { class: 'xc-status', dataset: { status: 'approved' } }, `Counsel · ${greenLight.name}`),
      does('close', '×', { title: 'Close', look: 'icon-button' }),
    ),
    history(record),
    h(
      'p',
      { class: 'xc-documents' },
      documents.map(({ href, title }) => h('a', { href, target: '_blank', rel: 'noopener' }, title)),
    ),
    composedNote(record),
    closing(
      id,
      h(
        'form',
        { class: 'xc-listing', novalidate: true },
        ...(config.listing.templates[kind] ?? []).map(({ title, fields }) =>
          h('fieldset', {}, h('legend', {}, title), ...fields.map((field) => fieldInput(field, data[field.key] ?? '', editable, auto))),
        ),
      ),
    ),
    status === 'approved' && kind === 'future' && h('p', { class: 'quiet' }, 'ZUNT XCHG trades no futures.'),
    mayGoLive && gateways(),
    reviews &&
      closing(
        id,
        h('textarea', { class: 'input xc-note', 'aria-label': 'Note to the record keeper', placeholder: 'Note', maxlength: 2000, rows: 2 }),
      ),
    closing(
      id,
      h(
        'div',
        { class: 'actions' },
        mode === 'keeper' && status !== 'live' && status !== 'withdrawn' && act('withdraw', 'Withdraw', 'button danger'),
        editable && act('save', 'Save'),
        editable && act('submit', 'Submit for legal review', 'button primary'),
        mayGoLive && act('live', 'Go live', 'button primary'),
        reviews && act('return', 'Return with comments', 'button danger'),
        reviews && act('green-light', 'Green light', 'button primary'),
      ),
    ),
    messageLine(),
  );
  const message = messageOf(place)!;
  // Counsel has decided.
  if (status !== 'review' && message.textContent === SENT) say(message);
  // Setting the same again would empty a date of which only the day is typed.
  for (const control of untouched) {
    const first = heldAtFirst(control);
    if (control.isConnected && control.value !== first) control.value = first;
  }
  if (isFirst) putBack(place);
  else keepTyped(place);
}

/** What was changed here; another window may have changed the rest meanwhile. */
const changesIn = (editor: Element): Record<string, string> =>
  Object.fromEntries(
    controlsIn(editor)
      .filter((control) => !('readOnly' in control && control.readOnly) && control.value !== heldAtFirst(control))
      .map((control) => [control.name, control.value]),
  );

async function save(id: string, editor: Element): Promise<void> {
  const data = changesIn(editor);
  await changeListings(`/${encodeURIComponent(id)}`, { data }, 'PUT');
  // What was written meanwhile stays; the rest is as the data bank keeps it.
  for (const control of controlsIn(editor)) if (control.value === data[control.name]) control.value = heldAtFirst(control);
}

/** Long enough to copy what was written. */
const COPIED_MS = 300_000;

type Work = (path: string, editor: HTMLElement, id: string) => Promise<unknown>;

const WORKS: Record<string, Work> = {
  async save(_, editor, id) {
    await save(id, editor);
    // What was written meanwhile is not.
    if (Object.keys(changesIn(editor)).length > 0) return;
    const message = messageOf(editor)!;
    answer(message, editor, SAVED);
    // No longer true of what is written on.
    editor.addEventListener('input', () => message.textContent === SAVED && say(message), { once: true });
  },
  submit: (path, editor, id) =>
    closedMeanwhile(
      () => id,
      async () => {
        await save(id, editor);
        await changeListings(`${path}/submit`);
        answer(messageOf(editor)!, editor, SENT);
      },
    ),
  async withdraw(path, editor) {
    if (!confirm('Withdraw this listing? It cannot be taken up again, only prepared anew.')) return;
    await changeListings(`${path}/withdraw`);
    answer(messageOf(editor)!, editor, 'Withdrawn.');
  },
  async live(path, editor) {
    const chosen = [...editor.querySelectorAll<HTMLInputElement>('.xc-gateways input:checked')].map(({ value }) => value);
    await changeListings(`${path}/live`, { gateways: [...new Set([OWN_GATEWAY, ...chosen])] });
    answer(messageOf(editor)!, editor, 'Live on ZUNT XCHG.');
    await loadMarkets();
  },
  'green-light': (path, editor, id) => decide(path, editor, id, 'green-light'),
  return: (path, editor, id) => decide(path, editor, id, 'return'),
};
function decide(path: string, editor: HTMLElement, id: string, action: string): Promise<void> {
  const decision = { action, ...reviewIn(editor) };
  return closedMeanwhile(
    () => id,
    async () => {
      await changeListings(`${path}/review`, decision);
      forgetTyped(id);
    },
  );
}
/** With the state that counsel has read. */
const reviewIn = (editor: HTMLElement): { note: string; seen?: string } => ({
  note: editor.querySelector<HTMLTextAreaElement>('.xc-note')!.value,
  seen: editor.dataset.seen,
});

/** The editor's buttons, for the pane that holds it. */
export const editorWorks = Object.fromEntries(
  Object.entries(WORKS).map(([name, work]) => [
    name,
    async (id: string, button: HTMLButtonElement): Promise<void> => {
      const editor = button.closest<HTMLElement>('.xc-editor')!;
      const pane = editor.parentElement!;
      const message = messageOf(editor)!;
      say(message);
      try {
        await whileBusy(button, () => work(`/${encodeURIComponent(id)}`, editor, id));
        // Counsel's decision takes the record away, and their list stands above it.
        if (!editor.isConnected && isAwaitedIn(editor)) {
          const list = pane.querySelector<HTMLElement>('th, .xc-empty');
          list?.scrollIntoView({ block: 'nearest' });
          goOnAt(() => list);
        }
      } catch (failure) {
        // What another one decided meanwhile takes the record away, and with it the place for these words.
        if (editor.isConnected) sayFailure(message, editor, failure);
        else {
          const { message: words } = failure as Error;
          const note = noteIn(editor)?.value;
          if (note) alertIn(pane, `${words.replace(/\.$/, '')}. Your note was not sent: ${note}`, COPIED_MS);
          else alertIn(pane, words);
        }
      }
    },
  ]),
);
