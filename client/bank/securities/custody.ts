// What the house keeps in custody: companies' registered capital, whom it was allocated to, and the journal of both.
import type { CustodyCompany, HouseBook, LedgerAsset } from '#exchange/rules/house-records.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { h } from '#ui/h.ts';
import { field, folded, form, formNamed, select } from '../parts.ts';
import { codes } from '../rules/securities.ts';
import { row, table } from '../table.ts';
import { emptiedAt, emptyForm, houseAct } from './exchange.ts';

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

export function custody({ custody: kept, custodyLedger, custodyCompanies, instruments }: HouseBook): HTMLElement[] {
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
