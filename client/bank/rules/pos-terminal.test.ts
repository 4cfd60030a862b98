import { expect, test } from 'vitest';
import { applyPos, emptyPos, type PosLedger, posView } from './pos-engine.ts';
import {
  amountText,
  checkoutInvoice,
  codeReceipt,
  findAuthorization,
  messageOf,
  newDraft,
  posMakeSlip,
  posSlipText,
  refusals,
  settlementOf,
} from './pos-terminal.ts';

function pay(ledger: PosLedger, amount: string, reference = ''): string {
  const message = messageOf({ ...newDraft(), mode: reference ? 'offline' : 'online', authorizationReference: reference }, '0100', amount);
  const { responseCode } = applyPos(ledger, message);
  if (responseCode === '00') applyPos(ledger, settlementOf(message, message.requestId));
  return message.requestId;
}

test.each([
  ['12', '12.00'],
  ['12.5', '12.50'],
  ['7.', '7.00'],
  ['007', '7.00'],
  ['12.555', '12.555'],
  ['a', 'a'],
])('%j goes out as %j', (typed, sent) => expect(amountText(typed)).toBe(sent));

test('a code prints the latest slip of its one payment, and never shows itself', () => {
  const ledger = emptyPos();
  pay(ledger, '25.00', '4711');
  const view = posView(ledger);
  const slip = codeReceipt(view, '4711', newDraft(), false)!;
  expect([slip.status, slip.amount]).toEqual(['PAYMENT SUCCESSFUL', '25.00 EUR']);
  const code = view.transactions[0]!.authorizationCode;
  const text = posSlipText(posMakeSlip(view.receipts[0]!.response, view.receipts[0]!.message));
  expect([text.includes('Authorization Code: ********'), text.includes(code), text.includes('4711')]).toEqual([true, false, false]);
  expect(findAuthorization(view, code, 'USD')).toBeUndefined();
  pay(ledger, '5.00', '4711');
  expect(codeReceipt(posView(ledger), '4711', newDraft(), true)).toBeUndefined();
});

test('in a demonstration an unknown code prints a copy that no ledger knows', () => {
  const view = posView(emptyPos());
  const draft = { ...newDraft(), amount: '25' };
  expect(codeReceipt(view, '123456', draft, false)).toBeUndefined();
  const copy = codeReceipt(view, '123456', draft, true)!;
  expect([copy.codeOnly, copy.status, copy.amount, view.receipts.length]).toEqual([true, 'PAYMENT SUCCESSFUL', '25.00 EUR', 0]);
  expect(codeReceipt(view, '123456', { ...draft, amount: '2000' }, true)).toMatchObject({
    status: 'PAYMENT FAILED',
    detail: 'Insufficient simulated funds',
  });
});

test('the watchdog names the last five refusals, the newest first', () => {
  const ledger = emptyPos();
  const ids = Array.from({ length: 6 }, (_, index) => pay(ledger, `${2000 + index}.00`));
  expect(refusals(posView(ledger), undefined).map(({ id }) => id)).toEqual(ids.slice(1).reverse());
});

test('only a whole invoice of the checkout page is taken', () => {
  const good = { source: 'zunt-checkout', type: 'pos-invoice', invoice: '2026-118', currency: 'EUR', amount: '7' };
  expect(checkoutInvoice(good)).toEqual({ invoice: '2026-118', currency: 'EUR', amount: '7.00' });
  for (const other of [
    { source: 'x' },
    { invoice: 'i'.repeat(65) },
    { invoice: '' },
    { currency: 'XXX' },
    { amount: '7.123' },
    { amount: 7 },
  ])
    expect(checkoutInvoice({ ...good, ...other })).toBeUndefined();
});
