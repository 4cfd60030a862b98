// How staff define a security: one form, whose fields are those of its class.
import type { HouseBook } from '#exchange/rules/house-records.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { h } from '#ui/h.ts';
import { bank, render } from '../page.ts';
import { field, select } from '../parts.ts';
import { HOUSE_NOTE } from '../rules/portfolio-demo.ts';
import { CLASSES, classOf } from '../rules/securities.ts';
import { emptiedAt, houseAct } from './exchange.ts';

type Draft = Record<string, string> & { kind: string };
const STANDARD = { currency: 'USD', couponsPerYear: '2', dayCount: '30/360', refPrice: '100.0000', redemption: '100.0000' };
/** A definition that was begun is there again after a reload, also in another window. */
const unsent = typedWords<{ draft: Draft; isOffered: boolean }>('definition', 'admin');
let { draft, isOffered } = unsent.get() ?? { draft: { kind: 'note', ...STANDARD } as Draft, isOffered: true };
const keepDraft = (): void => unsent.keep({ draft, isOffered });

const HOUSE_PRESET: Draft = {
  ...STANDARD,
  ...HOUSE_NOTE,
  kind: 'note',
  issuer: 'DEZEZir PLC',
  nominal: '1000.00',
  units: '50000',
  couponRate: '5.50',
  issueDate: '2026-12-31',
  maturity: `${new Date().getFullYear() + 5}-12-31`,
  depository: 'QUORLEN Collateral House',
  custodian: 'QUORLEN Collateral House',
  registrar: 'ZUNT XCHG Register',
};
const HELD_PRESET: Draft = {
  ...STANDARD,
  kind: 'share',
  symbol: 'DEZR',
  name: 'DEZEZir PLC Ordinary Shares',
  shortName: 'DEZEZIR',
  issuer: 'DEZEZir PLC',
  isin: 'ZZ0009031000',
  units: '1000000',
  refPrice: '25.0000',
  registrar: 'ZUNT XCHG Register',
};

type Kind = 'FIXED_INCOME' | 'EQUITY' | 'DIGITAL_ASSET';
interface Field {
  key: string;
  label: string | Partial<Record<Kind, string>>;
  /** In every class, unless it says which. */
  of?: Kind[];
  max?: number;
  type?: 'decimal' | 'date';
  required?: boolean;
  placeholder?: string;
  options?: readonly string[];
}
const CODED: Kind[] = ['FIXED_INCOME', 'EQUITY'];
const DEBT: Kind[] = ['FIXED_INCOME'];
const DIGITAL: Kind[] = ['DIGITAL_ASSET'];
const FIELDS: Field[] = [
  { key: 'shortName', label: 'Short name (ISIN register)', max: 100 },
  { key: 'name', label: 'Denomination', max: 120, required: true },
  {
    key: 'symbol',
    label: { EQUITY: 'Ticker', DIGITAL_ASSET: 'Token code', FIXED_INCOME: 'Symbol' },
    max: 12,
    placeholder: 'made from the name',
  },
  { key: 'issuer', label: 'Issuer', max: 120, required: true },
  { key: 'network', label: 'Network', max: 40, of: DIGITAL },
  { key: 'contract', label: 'Contract address / hash', max: 100, of: DIGITAL },
  { key: 'isin', label: 'ISIN', max: 12, of: CODED },
  { key: 'cusip', label: 'CUSIP', max: 9, of: CODED },
  { key: 'wkn', label: 'WKN', max: 6, of: CODED },
  { key: 'commonCode', label: 'Common Code', max: 9, of: CODED },
  { key: 'cfi', label: 'CFI', max: 6, of: CODED },
  { key: 'fisn', label: 'FISN', max: 35, of: CODED },
  { key: 'currency', label: 'Base currency', options: [] },
  { key: 'nominal', label: 'Nominal unit value', type: 'decimal', required: true, of: DEBT },
  {
    key: 'units',
    label: { DIGITAL_ASSET: 'Units issued (up to 8 decimals)', EQUITY: 'Units issued', FIXED_INCOME: 'Units issued' },
    type: 'decimal',
    required: true,
  },
  {
    key: 'refPrice',
    label: { FIXED_INCOME: 'Issue price (% of clean par)', EQUITY: 'Issue price per unit', DIGITAL_ASSET: 'Issue price per unit' },
    type: 'decimal',
    required: true,
  },
  { key: 'couponRate', label: 'Coupon (% p.a.)', type: 'decimal', of: DEBT },
  { key: 'couponsPerYear', label: 'Coupons per year', options: ['1', '2', '4', '12'], of: DEBT },
  { key: 'dayCount', label: 'Day count', options: ['30/360', 'ACT/360', 'ACT/365'], of: DEBT },
  { key: 'issueDate', label: 'Interest from', type: 'date', required: true, of: DEBT },
  { key: 'maturity', label: 'Maturity', type: 'date', required: true, of: DEBT },
  { key: 'redemption', label: 'Redemption (%)', type: 'decimal', of: DEBT },
  { key: 'custodian', label: 'Custodian', max: 120, of: DIGITAL },
  { key: 'depository', label: 'Place of deposit', max: 120, of: CODED },
  { key: 'custodian', label: 'Common safekeeper', max: 120, of: CODED },
  { key: 'registrar', label: 'Registrar', max: 120, of: CODED },
];

function control({ key, max, type, required, placeholder, options }: Field): HTMLElement {
  const follow = ({ currentTarget }: Event): void => {
    draft[key] = (currentTarget as HTMLInputElement).value;
    keepDraft();
  };
  if (options) {
    const choices = key === 'currency' ? bank.currencies : options;
    const choice = select(
      key,
      choices.map((one) => [one, one] as const),
      draft[key],
    );
    choice.addEventListener('change', follow);
    return choice;
  }
  return h('input', {
    name: key,
    maxlength: max,
    type: type === 'date' ? 'date' : 'text',
    inputmode: type === 'decimal' && 'decimal',
    required,
    placeholder,
    autocomplete: 'off',
    value: draft[key] ?? '',
    oninput: follow,
  });
}

/** The field at which somebody is in this form. */
const fieldInUse = (): string | null | undefined => document.activeElement?.closest('.sec-definition [name]')?.getAttribute('name');

/** Counts the definitions that were begun: each has fields of its own. */
let begun = 0;
function begin(next: Draft, offer = true, at = fieldInUse()): void {
  begun += 1;
  draft = { ...next };
  isOffered = offer;
  keepDraft();
  render();
  // Arrow keys go on from one class to the next, and whoever is in a field as an answer comes stays in it.
  const field = `.sec-definition [name="${at}"]:is(:checked, :not([type="radio"]))`;
  document.querySelector<HTMLElement>(field)?.focus({ preventScroll: true });
}

/** After a definition was taken the next one begins with its kind and currency. */
const after = ({ kind, currency = STANDARD.currency }: Draft) => ({ ...STANDARD, kind, currency });
emptiedAt.set('/house', ({ listing }) => {
  if (JSON.stringify(listing) === JSON.stringify(draft)) begin(after(draft));
});

async function commit(form: HTMLFormElement): Promise<void> {
  const sent = { ...draft };
  const which = begun;
  const offer = isOffered;
  const done = ({ listed }: HouseBook): string => {
    const name = listed || sent.symbol;
    return offer
      ? `${name} is booked in the custodial account and offered at its issue price.`
      : `${name} is booked in the custodial account, not offered.`;
  };
  const isBooked = await houseAct('house', { listing: sent, offer }, done);
  // Somebody may have begun the next one meanwhile.
  if (!isBooked || begun !== which) return;
  const next = after({ ...sent, kind: draft.kind });
  const isWritten = ({ key }: Field): boolean => draft[key] !== sent[key];
  if (!FIELDS.some(isWritten)) return begin(next);
  // What was written since stays, and whatever is chosen beside it.
  const kept = FIELDS.filter((one) => isWritten(one) || one.options || one.type === 'date');
  draft = { ...next, ...Object.fromEntries(kept.map(({ key }) => [key, draft[key]])) };
  keepDraft();
  for (const { key } of FIELDS) {
    const control = form.elements.namedItem(key) as HTMLInputElement | null;
    if (control && control.value !== (draft[key] ?? '')) control.value = draft[key] ?? '';
  }
}

export function definition(): HTMLElement {
  const chosen = classOf(draft.kind) as Kind;
  const kinds = CLASSES.find(({ key }) => key === chosen)!.kinds;
  const kind = select('kind', kinds, draft.kind);
  // Kinds of one class have the same fields: the form stays, and the keyboard in it.
  kind.addEventListener('change', () => {
    draft.kind = kind.value;
    keepDraft();
    render();
  });
  const classes = CLASSES.map(({ key, label, kinds: [first] }) =>
    h(
      'label',
      { class: 'tick' },
      h('input', {
        type: 'radio',
        name: 'class',
        checked: key === chosen,
        onchange: () => begin({ ...draft, kind: first![0], ...(key !== 'FIXED_INCOME' && { nominal: '' }) }, isOffered, 'class'),
      }),
      label,
    ),
  );
  const preset = (label: string, next: Draft, offer: boolean): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => begin(next, offer) }, label);
  return h(
    'form',
    {
      class: 'panel sec-definition',
      'data-key': `definition ${begun}`,
      onsubmit(event) {
        event.preventDefault();
        void commit(event.currentTarget as HTMLFormElement);
      },
    },
    h('fieldset', { class: 'sec-classes' }, h('legend', {}, 'Core class'), classes),
    field('Kind', kind),
    FIELDS.filter(({ of }) => !of || of.includes(chosen)).map((one) =>
      field(typeof one.label === 'string' ? one.label : (one.label[chosen] ?? ''), control(one)),
    ),
    h(
      'label',
      { class: 'tick sec-wide' },
      h('input', {
        type: 'checkbox',
        checked: isOffered,
        onchange({ currentTarget }) {
          isOffered = (currentTarget as HTMLInputElement).checked;
          keepDraft();
        },
      }),
      'Offer it from the custodial account at the issue price',
    ),
    h(
      'div',
      { class: 'sec-wide sec-sides' },
      preset('House note', HOUSE_PRESET, true),
      preset(HELD_PRESET.symbol!, HELD_PRESET, false),
      preset('Discard', { ...STANDARD, kind: draft.kind }, true),
      h('button', { class: 'button primary', type: 'submit' }, 'Commit & list'),
    ),
  );
}
