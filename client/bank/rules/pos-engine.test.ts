import { beforeEach, expect, test } from 'vitest';
import { applyPos, emptyPos, invoiceDemoPos, type PosAnswer, type PosLedger, posView } from './pos-engine.ts';

let ledger: PosLedger;
let sent = 0;
beforeEach(() => {
  ledger = emptyPos();
});
const message = (mti: string, amount: string, more: object = {}) => ({
  requestId: `request${++sent}`,
  mti,
  amount,
  currency: 'EUR',
  channel: 'web',
  ...more,
});
const send = (mti: string, amount: string, more?: object): PosAnswer => applyPos(ledger, message(mti, amount, more));
const status = (work: () => unknown): number | undefined => {
  try {
    work();
  } catch (refusal) {
    return (refusal as { status: number }).status;
  }
  return undefined;
};
const balances = (): number[] => {
  const { customer, merchant } = posView(ledger);
  return [customer.balanceMinor, customer.availableMinor, merchant.balanceMinor];
};

test('what is authorized is held, and more than there is is declined', () => {
  expect(send('0100', '1000.01')).toMatchObject({ responseCode: '51', transaction: null, mti: '0110' });
  expect(send('0100', '600.00')).toMatchObject({
    responseCode: '00',
    transaction: { rrn: expect.stringMatching(/^\d{12}$/), authorizationCode: expect.stringMatching(/^\d{6}$/) },
  });
  expect(send('0100', '600.00').responseCode).toBe('51');
  expect(send('0100', '400.00').responseCode).toBe('00');
  expect(balances()).toEqual([100_000, 0, 0]);
  expect(posView(ledger).receipts).toHaveLength(4);
});

test('a message that comes again gets its first answer, another under its id none', () => {
  const first = message('0100', '10.00');
  const answer = applyPos(ledger, first);
  send('0220', '10.00', { originalId: first.requestId });
  expect(applyPos(ledger, first)).toMatchObject({ duplicate: true, transaction: { ...answer.transaction, status: 'authorized' } });
  expect(ledger.transactions).toHaveLength(1);
  expect(status(() => applyPos(ledger, { ...first, amount: '11.00' }))).toBe(409);
  expect(status(() => applyPos(ledger, { ...first, mode: 'online' }))).toBe(409);
});

test('a payment is settled once and refunded in parts up to its amount', () => {
  const { requestId: originalId } = send('0100', '100.00');
  expect(status(() => send('0220', '99.00', { originalId }))).toBe(400);
  expect(send('0220', '100.00', { originalId }).booking?.merchantLines[0]).toEqual({
    account: 'Cash at bank',
    debitMinor: 10_000,
    creditMinor: 0,
  });
  expect(balances()).toEqual([90_000, 90_000, 10_000]);
  expect(status(() => send('0220', '100.00', { originalId }))).toBe(409);
  expect(() => send('0400', '100.00', { originalId })).toThrow('Use refund after settlement.');
  expect(send('0200', '30.00', { originalId }).transaction?.status).toBe('settled');
  expect(() => send('0200', '70.01', { originalId })).toThrow('Refund exceeds');
  expect(send('0200', '70.00', { originalId }).transaction?.status).toBe('refunded');
  expect(() => send('0200', '1.00', { originalId })).toThrow('Refund requires a settled payment.');
  expect(balances()).toEqual([100_000, 100_000, 0]);
});

test('a reversal frees what was held', () => {
  const { requestId: originalId } = send('0100', '1000.00');
  expect(send('0400', '1000.00', { originalId }).transaction?.status).toBe('reversed');
  expect(balances()).toEqual([100_000, 100_000, 0]);
});

test.each([
  [{ pin: '1234' }, 'Do not send card numbers', 400],
  [{ requestId: 'short' }, 'Request identifier', 400],
  [{ currency: undefined }, 'Currency does not match', 400],
  [{ currency: 'JPY' }, 'Unsupported simulator currency.', 400],
  [{ amount: '0.00' }, 'greater than zero', 400],
  [{ amount: '1000000.00' }, 'with two places', 400],
  [{ brand: '' }, 'Enter a card brand', 400],
  [{ mode: 'offline' }, 'Offline simulation requires', 400],
  [{ invoiceSource: 'checkout' }, 'has not supplied', 400],
  [{ mti: '0220', originalId: 'nobody1' }, 'Original authorization was not found', 404],
])('refuses %j and stays as it was', (odd, words, code) => {
  const before = structuredClone(ledger);
  const asked = { ...message('0100', '5.00'), ...odd };
  expect(() => applyPos(ledger, asked)).toThrow(words);
  expect(status(() => applyPos(ledger, asked))).toBe(code);
  expect(ledger).toEqual(before);
});

test('an offline payment needs a reference, and an invoice funds its own ledger', () => {
  expect(send('0100', '5.00', { mode: 'offline', authorizationReference: '1234' }).responseText).toContain('offline reference format');
  ledger = invoiceDemoPos('EUR', '1000000.00');
  expect(send('0100', '1000000.00').responseCode).toBe('00');
  expect(invoiceDemoPos('EUR', '0.00')).toEqual(emptyPos());
});

test('a full ledger takes no new message, and still answers the old ones', () => {
  const first = message('0100', '1.00');
  applyPos(ledger, first);
  for (let count = 1; count < 2000; count++) ledger.requests[`filled${count}`] = ledger.requests[first.requestId]!;
  expect(status(() => send('0100', '1.00'))).toBe(409);
  expect(applyPos(ledger, first).duplicate).toBe(true);
});
