import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import markup from '../../../pages/bank/index.html?raw';
import { startBank } from '../bank.ts';
import { applyPos, emptyPos, type PosMessage, PosRefusal, posView } from '../rules/pos-engine.ts';
import { posRegister } from './register.ts';
import { drawAgain, terminal } from './terminal.ts';

const ledger = emptyPos();
const sent: PosMessage[] = [];
/** The answer to this type of message is lost once: the server has done it all the same. */
let lost = '';
/** This type of message gets lost once itself. */
let swallowed = '';

const json = (body: unknown, status = 200): Response => Response.json(body, { status });
const $ = <Type extends HTMLElement = HTMLButtonElement>(selector: string): Type => document.querySelector<Type>(selector)!;
const key = (name: string): HTMLButtonElement =>
  [...document.querySelectorAll<HTMLButtonElement>('.pos button')].find((one) => one.textContent === name)!;
const display = (): string => $('.pos-display').textContent!;
function type(field: string, text: string): void {
  $<HTMLInputElement>(`[data-pos-field=${field}]`).value = text;
  $(`[data-pos-field=${field}]`).dispatchEvent(new Event('input', { bubbles: true }));
}

async function answer(address: string, body = ''): Promise<Response> {
  if (!address.includes('/pos')) return json({ accounts: [] });
  if (address.includes('/gateway')) return json({ open: false, externalRoutes: 'denied' });
  if (!body) return json(posView(ledger));
  const message = JSON.parse(body) as PosMessage;
  sent.push(message);
  if (swallowed === message.mti) {
    swallowed = '';
    throw new TypeError('Failed to fetch');
  }
  try {
    const made = applyPos(ledger, message);
    if (lost !== message.mti) return json(made);
    lost = '';
  } catch (failure) {
    if (failure instanceof PosRefusal) return json({ error: failure.message }, failure.status);
  }
  throw new TypeError('Failed to fetch');
}

beforeEach(async () => {
  const page = new DOMParser().parseFromString(
    markup.replace(/\{\{(?:types|currencies|fees)\}\}/g, '[]').replace('{{mode}}', 'member'),
    'text/html',
  );
  document.body.replaceChildren(page.querySelector('main')!);
  vi.stubGlobal('fetch', (address: string, { body }: { body?: string } = {}) => answer(String(address), body));
  startBank(document.querySelector('main')!);
  await vi.waitFor(() => expect($('.bk-view').textContent).not.toBe(''));
  $('[data-tile=pos]').click();
  await vi.waitFor(() => expect(document.querySelector('.pos-display')).not.toBeNull());
  sent.length = 0;
});
afterEach(() => vi.unstubAllGlobals());

test('a settlement whose answer was lost is repeated under its own id, and books once', async () => {
  lost = '0220';
  type('amount', '12.5');
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('RESULT UNKNOWN — RETRY'));
  expect([key('Pay now').disabled, key('Clear amount').disabled]).toEqual([true, false]);
  key('Retry pending request').click();
  await vi.waitFor(() => expect(display()).toContain('PAYMENT SUCCESSFUL'));
  expect(sent.map(({ mti, amount }) => [mti, amount])).toEqual([
    ['0100', '12.50'],
    ['0220', '12.50'],
    ['0220', '12.50'],
  ]);
  expect([sent[1]!.requestId === sent[2]!.requestId, ledger.journals.length, ledger.customerMinor]).toEqual([true, 1, 98_750]);
  expect(display()).toContain('Duplicate request; no second booking');
  // The next customer pays another amount.
  expect($<HTMLInputElement>('[data-pos-field=amount]').value).toBe('');
});

test.each([
  ['a payment whose page ended before its answer', '0100', '', 1],
  ['a payment whose settlement never arrived', '', '0220', 2],
])('%s is shown in place of the next one, which goes at the second press', async (_, answerOf, message, before) => {
  [lost, swallowed] = [answerOf, message];
  type('amount', '90');
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('RESULT UNKNOWN — RETRY'));
  // As the next page begins.
  Object.assign(terminal, { pending: undefined, slip: undefined });
  drawAgain();
  type('amount', '91');
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toMatch(/^AUTHORIZED — NOT SETTLED\n90\.00 EUR\n(.+\n)+.+What stands here now was not sent/));
  expect([sent.length, $<HTMLInputElement>('[data-pos-field=amount]').value]).toEqual([before, '91.00']);
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toMatch(/^PAYMENT SUCCESSFUL\n91\.00 EUR/));
});

test('an amount is paid by Enter; a press too many after it leaves its slip, and sends nothing', async () => {
  $('[data-pos-field=amount]').focus();
  await userEvent.keyboard('4{Enter}');
  await vi.waitFor(() => expect(display()).toContain('PAYMENT SUCCESSFUL'));
  await vi.waitFor(() => expect(key('Pay now').disabled).toBe(false));
  // The next amount is typed there, also after a press on “Pay now”.
  expect(document.activeElement).toBe($('[data-pos-field=amount]'));
  const amount = $('[data-pos-field=amount]');
  await userEvent.keyboard('9999999{Enter}');
  await vi.waitFor(() => expect(display()).toContain('PAYMENT FAILED'));
  // Drawn anew meanwhile, it would have lost the keyboard to a heading.
  expect($('[data-pos-field=amount]')).toBe(amount);
  // In place of one that was refused.
  await userEvent.keyboard('9999998');
  await userEvent.click(key('Pay now'));
  await vi.waitFor(() => expect(display()).toContain('FAILED\n9999998.00'));
  await userEvent.keyboard('5{Enter}');
  await vi.waitFor(() => expect(display()).toContain('SUCCESSFUL\n5.00'));
  await vi.waitFor(() => expect(document.activeElement).toBe($('[data-pos-field=amount]')));
  key('Pay now').click();
  await vi.waitFor(() => expect($('[data-status]').textContent).toBe('Enter amount and select payment.'));
  expect([display().startsWith('PAYMENT SUCCESSFUL\n5.00 EUR'), sent.length]).toEqual([true, 6]);
  // In place of a reservation that was refused, it may be a smaller one or the next customer's payment.
  type('amount', '9999999');
  await userEvent.click(key('Pre-authorize'));
  await vi.waitFor(() => expect(display()).toContain('FAILED\n9999999.00'));
  await userEvent.keyboard('6{Enter}');
  expect($('[data-status]').textContent).toBe('Choose “Pay now” or “Pre-authorize”.');
  await userEvent.click(key('Pay now'));
  await vi.waitFor(() => expect(display()).toContain('SUCCESSFUL\n6.00'));
});

test('a payment without an answer stays open where nobody is signed in any more, and is booked once by whoever is back', async () => {
  const booked = ledger.journals.length;
  lost = '0220';
  type('amount', '6');
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('RESULT UNKNOWN — RETRY'));
  const reached = window.fetch;
  for (const status of [401, 412]) {
    vi.stubGlobal('fetch', async () => json({ error: `Refused with ${status}` }, status));
    key('Retry pending request').click();
    await vi.waitFor(() => expect(display()).toContain(`Refused with ${status}`));
    expect(display()).toContain('RESULT UNKNOWN — RETRY');
  }
  vi.stubGlobal('fetch', reached);
  await vi.waitFor(() => expect(key('Retry pending request').disabled).toBe(false));
  key('Retry pending request').click();
  await vi.waitFor(() => expect(display()).toContain('PAYMENT SUCCESSFUL\n6.00 EUR'));
  expect(ledger.journals.length).toBe(booked + 1);
});

test('an answer in which no ledger stands is none', async () => {
  type('amount', '200');
  const reached = window.fetch;
  vi.stubGlobal('fetch', async () => json({ ok: true }));
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('RESULT UNKNOWN — RETRY'));
  vi.stubGlobal('fetch', reached);
  key('Retry pending request').click();
  await vi.waitFor(() => expect(display()).toContain('PAYMENT SUCCESSFUL\n200.00 EUR'));
});

test('a refund is of the payment whose receipt was chosen, and without one nothing is sent', async () => {
  const choose = async (): Promise<void> => {
    await vi.waitFor(() => expect(key('Pay now').disabled).toBe(false));
    key('Receipts').click();
    const receipts = await vi.waitFor(() => [...document.querySelectorAll<HTMLButtonElement>('.pos-panel .row')]);
    const receipt = receipts.find(({ textContent }) => textContent!.includes('25.00'))!;
    receipt.scrollIntoView({ block: 'start' });
    receipt.click();
    expect([document.activeElement!.textContent, $('.pos-paper').getBoundingClientRect().bottom > 0]).toEqual(['Print slip', true]);
    expect($('.pos-code-error').textContent).toBe('');
  };
  key('Charge Back / Refund').click();
  expect([sent.length, $('.pos-code-error').textContent]).toEqual([0, expect.stringMatching(/^Enter the original authorization code/)]);
  type('amount', '25');
  type('authorizationReference', '4711');
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('25.00'));
  // The code has done its work: another payment with it would make both unfindable.
  await vi.waitFor(() => expect($<HTMLInputElement>('[data-pos-field=authorizationReference]').value).toBe(''));
  key('Charge Back / Refund').click();
  await choose();
  type('amount', '10');
  // Enter takes no payment from whoever is to get money back.
  $('[data-pos-field=amount]').focus();
  await userEvent.keyboard('{Enter}');
  expect($('[data-status]').textContent).toMatch(/^Choose/);
  key('Charge Back / Refund').click();
  await vi.waitFor(() => expect(display()).toContain('REFUND SUCCESSFUL'));
  expect(sent.at(-1)).toMatchObject({ mti: '0200', amount: '10.00', originalId: sent[0]!.requestId });
  await choose();
  key('Charge Back / Refund').click();
  await vi.waitFor(() => expect(display()).toContain('Refund exceeds the remaining settled amount.'));
  // After a refusal it is still the same payment.
  type('amount', '15');
  document.body.style.paddingBottom = '100vh';
  scrollBy({ top: key('Charge Back / Refund').getBoundingClientRect().top, behavior: 'instant' });
  key('Charge Back / Refund').focus({ preventScroll: true });
  key('Charge Back / Refund').click();
  // As the second half of a double press does.
  $('.pos-till').focus({ preventScroll: true });
  await vi.waitFor(() => expect(display()).toContain('REFUND SUCCESSFUL\n15.00 EUR'));
  await vi.waitFor(() => expect($('.pos-display').getBoundingClientRect().top).toBeGreaterThanOrEqual(0));
  // Likewise where its code named it, which the terminal has taken by then.
  type('authorizationReference', '4711');
  type('amount', '50');
  // Also where it is refused only when it is sent again.
  swallowed = '0200';
  key('Charge Back / Refund').click();
  await vi.waitFor(() => expect(key('Retry pending request')?.disabled).toBe(false));
  key('Retry pending request').click();
  await vi.waitFor(() => expect(display()).toContain('FAILED\n50.00'));
  await userEvent.keyboard('5{Enter}');
  await vi.waitFor(() => expect($('[data-status]').textContent).toMatch(/^Choose/));
  // The next customer's payment is not found by that code.
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('PAYMENT SUCCESSFUL\n5.00'));
  expect(sent.at(-1)).toMatchObject({ invoice: '', authorizationReference: '' });
});

test('a refund goes although somebody opens another screen while its payment is looked for', async () => {
  terminal.ledger = undefined;
  type('authorizationReference', ledger.transactions[0]!.authorizationCode);
  const reached = window.fetch;
  vi.stubGlobal('fetch', async (...asked: Parameters<typeof fetch>) => {
    await vi.waitFor(() => expect($('[data-pos-field=amount]')).toBeNull());
    return reached(...asked);
  });
  key('Charge Back / Refund').click();
  $('[data-tile=accounts]').click();
  await vi.waitFor(() => expect(terminal.slip?.status).toBe('REFUND SUCCESSFUL'));
});

test('an open service is in sight with all that it shows later, and who writes in it goes on when the bank is drawn anew', async () => {
  key('SIM top-up').click();
  const begun = document.activeElement!;
  drawAgain();
  expect([begun.getAttribute('aria-label'), document.activeElement === begun]).toEqual(['SIM top-up', true]);
  $('.pos-panel-body').style.height = '200px';
  await vi.waitFor(() => expect($('.pos-panel').getBoundingClientRect().bottom).toBeLessThan(innerHeight + 1));
});

test('no device keeps what is written for a card of elsewhere: its token is a secret', () => {
  const isKept = (kind: 'bank' | 'card'): boolean => {
    posRegister(kind);
    return $('.pos-panel form').matches('[data-kept-form]');
  };
  expect([isKept('bank'), isKept('card')]).toEqual([true, false]);
  $<HTMLInputElement>('.pos-panel [name=token]').value = 'tok_1';
  $('.pos-panel form').dispatchEvent(new SubmitEvent('submit', { cancelable: true }));
  expect(JSON.stringify(localStorage)).not.toContain('tok_1');
});

test('only the page around hands over an invoice, and hears what became of it', async () => {
  const data = { source: 'zunt-checkout', type: 'pos-invoice', invoice: '2026-118', currency: 'EUR', amount: '7' };
  const hand = (source: Window, origin = location.origin): unknown =>
    window.dispatchEvent(new MessageEvent('message', { data, origin, source }));
  const invoice = (): string => $<HTMLInputElement>('[data-pos-field=invoice]').value;
  hand(document.body.appendChild(document.createElement('iframe')).contentWindow!);
  hand(window.parent, 'https://elsewhere.example');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(invoice()).toBe('');
  hand(window.parent);
  await vi.waitFor(() => expect([invoice(), $<HTMLInputElement>('[data-pos-field=amount]').value]).toEqual(['2026-118', '7.00']));
  const told = vi.spyOn(window.parent, 'postMessage').mockImplementation(() => {});
  key('Pay now').click();
  await vi.waitFor(() =>
    expect(told).toHaveBeenCalledWith(
      expect.objectContaining({ type: 'pos-result', invoice: '2026-118', requestId: sent[1]?.requestId, status: 'PAYMENT SUCCESSFUL' }),
      location.origin,
    ),
  );
  // The next customer has no invoice from there.
  type('amount', '3');
  key('Pay now').click();
  await vi.waitFor(() => expect(display()).toContain('PAYMENT SUCCESSFUL\n3.00 EUR'));
  expect(sent.at(-1)).toMatchObject({ invoice: '', invoiceSource: 'manual' });
});

test('who asks for the balances while another currency is read hears those of the chosen one', async () => {
  const reached = window.fetch;
  const held: (() => void)[] = [];
  vi.stubGlobal('fetch', (address: string, asked?: RequestInit) => {
    const currency = new URL(address, location.origin).searchParams.get('currency');
    if (!address.includes('/pos?') || !currency) return reached(address, asked);
    return new Promise((resolve) => held.push(() => resolve(json(posView(emptyPos(currency))))));
  });
  const choose = (currency: string): void => $(`[name=currency][value=${currency}]`).click();
  choose('USD');
  choose('CHF');
  // Firefox would stop there on the way to the currencies.
  expect($('[name=currency]').closest('.pos-rail')!.getAttribute('tabindex')).toBe('-1');
  key('Account balances').click();
  for (const _ of ['USD', 'CHF']) {
    await vi.waitFor(() => expect(held.length).toBe(1));
    held.pop()!();
  }
  await vi.waitFor(() => expect($('[data-status]').textContent).toMatch(/^Customer .*CHF/));
});

test('a code comes whole, whether it is pasted with spaces before it or typed too long', async () => {
  type('invoice', '   123456');
  $<HTMLInputElement>('[data-pos-field=invoice]').select();
  await userEvent.copy();
  $('[data-pos-field=authorizationReference]').focus();
  await userEvent.paste();
  expect(terminal.draft.authorizationReference).toBe('123456');
  await userEvent.keyboard('78');
  expect(terminal.draft.authorizationReference).toBe('12345678');
});

test('in a demonstration a code prints its copy at once, unless an offline payment is to be made with it', () => {
  const print = vi.fn();
  vi.stubGlobal('print', print);
  vi.stubGlobal('sharedPosDemo', true);
  const printed = ['offline', 'online'].map((mode) => {
    $(`[name=mode][value=${mode}]`).click();
    type('authorizationReference', '482913');
    return print.mock.calls.length;
  });
  expect(printed).toEqual([0, 1]);
});
