// For the bank's staff: members' order tickets, the definition of securities, and what the house keeps in custody.
import type { CustodyCompany, HouseBook, HouseInstrument, LedgerAsset } from '#exchange/rules/house-records.ts';
import { formAsSent } from '#page/sent-form.ts';
import { typedWords } from '#page/typed-words.ts';
import { h } from '#ui/h.ts';
import { bank, render } from '../page.ts';
import { field, folded, form, formNamed, select } from '../parts.ts';
import { HOUSE_NOTE } from '../rules/portfolio-demo.ts';
import { CLASSES, classOf } from '../rules/securities.ts';
import type { Screen } from '../screens.ts';
import { row, table } from '../table.ts';
import { emptiedAt, emptyForm, house, houseAct, keepFresh, loadPortfolio, whyNot } from './exchange.ts';
import { notLoaded } from './not-loaded.ts';
import { brokerDesk } from './tickets.ts';
import './securities.css';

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

function definition(): HTMLElement {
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
  const commit = async (form: HTMLFormElement): Promise<void> => {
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
  };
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

const codes = ({ isin, cusip, wkn, commonCode }: Pick<HouseInstrument, 'isin' | 'cusip'> & Partial<HouseInstrument>): string =>
  [isin, cusip, wkn, commonCode].filter(Boolean).join(' · ') || '—';
const classLabel = (key: string): string => CLASSES.find((one) => one.key === key)?.label ?? '';

/** A booking that needs a reference of the house's own. */
function referenced(
  name: string,
  { placeholder, label, button }: Record<string, string>,
  book: (reference: string) => unknown,
): HTMLElement {
  const send = ({ reference = '' }: Record<string, string>): void => {
    if (reference.trim()) return void book(reference.trim());
    const form = formNamed(name)!;
    form.reset();
    form.reportValidity();
  };
  const input = { name: 'reference', required: true, maxlength: 160, placeholder, 'aria-label': label, autocomplete: 'off' };
  return h(
    'div',
    { class: 'sec-booking' },
    form(name, send, h('input', { class: 'input', ...input }), h('button', { class: 'button' }, button)),
  );
}

function companyToBook({ id, name, shares, currency, nominal, shareholders, shareholderCount, snapshot }: CustodyCompany): HTMLElement {
  const others = shareholderCount - shareholders.length;
  const holders = shareholders.map((holder) => `${holder.name} (${holder.shares})`).join(', ');
  return folded(
    `capital ${id}`,
    [`${name} · ${shares} shares · ${currency} ${nominal} nominal`],
    h('p', { class: 'sec-account' }, `Registered shareholders: ${holders}${others > 0 ? ` and ${others} others` : ''}`),
    h('p', { class: 'quiet' }, 'Book 100% of this registered issue into DEZEZir custody. User allocations are booked separately.'),
    referenced(
      `capital ${id}`,
      { placeholder: 'Booking reference', label: `Capital booking reference for ${name}`, button: 'Book registered capital' },
      (reference) =>
        houseAct(`custody/company/${encodeURIComponent(id)}/book`, { snapshot, reference }, () => 'Registered capital booked in custody.'),
    ),
  );
}

function reconciliation({ symbol, correction }: LedgerAsset): HTMLElement | string {
  if (!correction) return '';
  const { name, qty, source, snapshot } = correction;
  return folded(
    `correction ${symbol}`,
    ['Review registration holding'],
    h('p', {}, `${name} → DEZEZir PLC custody · ${qty} ${symbol}`),
    referenced(
      `correction ${symbol}`,
      { placeholder: 'Correction reference', label: `Correction reference for ${symbol}`, button: 'Book correction' },
      (reference) => houseAct('custody/reconcile', { symbol, source, snapshot, reference }, () => 'Custody correction recorded.'),
    ),
  );
}

const ALLOCATION = 'allocation';
emptiedAt.set('/custody/allocate', ({ back, ...sent }) => emptyForm(ALLOCATION, { ...sent, booking: back ? 'back' : 'to' }));

function custody({ custody: kept, custodyLedger, custodyCompanies, instruments }: HouseBook): HTMLElement[] {
  const traded = instruments.filter(({ status }) => status !== 'pending');
  const allocations = kept.allocations.filter(({ symbol }) => traded.some((one) => one.symbol === symbol));
  const allocation = form(
    ALLOCATION,
    async ({ symbol, email, qty, booking }) => {
      const back = booking === 'back';
      const empty = formAsSent(formNamed(ALLOCATION)!);
      const words = back ? 'Booked back to the custodial account.' : 'Booked to the holder’s securities account.';
      if (await houseAct('custody/allocate', { symbol, email, qty, back }, () => words)) empty();
    },
    field(
      'Security',
      select(
        'symbol',
        traded.map(({ symbol, name, shortName }) => [symbol, `${shortName || name} · ${symbol}`] as const),
      ),
    ),
    field('Holder’s email', h('input', { name: 'email', type: 'email', maxlength: 254, required: true, autocomplete: 'off' })),
    field('Quantity', h('input', { name: 'qty', inputmode: 'decimal', required: true, autocomplete: 'off' })),
    field(
      'Booking',
      select('booking', [
        ['to', 'To the holder'],
        ['back', 'Back to the custodial account'],
      ]),
    ),
    h('button', { class: 'button', name: 'book' }, 'Book'),
  );
  return [
    h('h2', {}, 'DEZEZir PLC · HOLVANT asset ledger'),
    ...(custodyCompanies.length ? [h('div', { class: 'panel sec-capital' }, custodyCompanies.map(companyToBook))] : []),
    h(
      'p',
      { class: 'quiet' },
      'Registered issues are booked in custody. Allocations to user accounts debit custody and credit the recipient. Issuer records, custody holdings and user balances remain separately identified.',
    ),
    table(
      ['Asset', 'Issuer', 'Issued units', 'In custody', 'In user accounts', 'Difference', 'Reconciliation'],
      custodyLedger.assets.map((asset) =>
        row([asset.symbol, asset.issuer, asset.issued, asset.custody, asset.allocated, asset.difference, reconciliation(asset)]),
      ),
    ),
    h('h2', {}, 'Asset journal'),
    table(
      ['Date / time', 'Reference', 'Asset', 'From', 'To', 'Quantity'],
      custodyLedger.entries.map(({ at, reference, symbol, sourceName, destinationName, quantity }) =>
        row([at.slice(0, 16).replace('T', ' '), reference, symbol, sourceName, destinationName, quantity]),
      ),
      'Nothing was booked yet.',
    ),
    h('h2', {}, `COMMON CUSTODIAL ACCOUNT · ${kept.account}`),
    table(
      ['Account', 'Short name', 'ISIN / CUSIP', 'Qty.', 'Free'],
      kept.positions.map((one) => row([one.account, one.shortName, codes(one), one.qty, one.available])),
      'The custodial account holds nothing yet.',
    ),
    ...(traded.length ? [allocation] : []),
    ...(allocations.length
      ? [
          table(
            ['Booked', 'Security', 'Holder', 'Qty.', 'Booking'],
            allocations.map(({ at, shortName, holder, qty, back }) =>
              row([at.slice(0, 10), shortName, holder, qty, back ? 'Back to the custodial account' : 'To the holder']),
            ),
          ),
        ]
      : []),
  ];
}

export const screen: Screen = () => {
  const heading = h('h2', {}, 'ASSET DEFINITION');
  if (!house) {
    if (whyNot) return [heading, notLoaded()];
    void loadPortfolio();
    return [heading, h('p', { class: 'state', role: 'status' }, 'Loading…')];
  }
  keepFresh();
  return [
    heading,
    ...brokerDesk(house.tickets),
    definition(),
    h('h2', {}, 'BOOKED SECURITIES'),
    table(
      ['Symbol', 'Name', 'Class', 'Codes', 'Status', 'Price', 'Units', 'Holders'],
      house.instruments.map((one) =>
        row([
          one.symbol,
          one.shortName || one.name,
          classLabel(one.assetClass),
          codes(one),
          one.status,
          one.last || one.refPrice,
          one.units,
          String(one.holders),
        ]),
      ),
      'No security booked yet.',
    ),
    ...custody(house),
  ];
};
