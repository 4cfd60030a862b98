import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { OrderTicket } from '#exchange/rules/broker-ticket.ts';
import { fill } from '#ui/fill.ts';
import markup from '../../pages/bank/index.html?raw';
import { act, book } from './act.ts';
import { startBank } from './bank.ts';
import { arrange } from './columns.ts';
import { askHost } from './host-answers.ts';
import { longTable, wholeList } from './long-table.ts';
import { bookingForm } from './manual-booking.ts';
import { openCards, openOwnPage } from './own-pages.ts';
import { bank, drawWith, render } from './page.ts';
import { folded, formNamed, unfold } from './parts.ts';
import { cxDrawPriceChart } from './price-chart.ts';
import { load, send } from './request.ts';
import type { BankAccount, BankAnswer, BankView } from './rules/records.ts';
import type { TreasuryBook } from './rules/treasury.ts';
import { brokerDesk } from './securities/tickets.ts';
import { treasury } from './treasury/book.ts';

const account = (id: string, balance: string) =>
  ({
    id,
    number: id,
    type: 'private',
    currency: 'EUR',
    status: 'active',
    balance,
    balanceText: `EUR ${balance}`,
    holderName: 'Anna',
  }) as BankAccount;
const view = (balance: string): BankView => ({ accounts: [account('one', balance), account('two', '0.00')], statements: {} });
const answer = (body: unknown): Response => new Response(JSON.stringify(body), { headers: { 'Content-Type': 'application/json' } });
const shown = (): string => document.querySelector('.bk-account .balance')!.textContent!;

beforeEach(async () => {
  const page = new DOMParser().parseFromString(markup.replace(/\{\{(?:types|currencies|fees)\}\}/g, '[]'), 'text/html');
  document.body.replaceChildren(page.querySelector('main')!);
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => answer(view('100.00'))),
  );
  startBank(document.querySelector('main')!);
  await vi.waitFor(shown);
});

test('a drag moves the services and opens none; a hand that is not quite still presses', () => {
  const strip = document.querySelector<HTMLElement>('.bk-tiles')!;
  Object.assign(strip.style, { display: 'flex', width: '60px', overflow: 'auto' });
  const money = strip.querySelector<HTMLElement>('[data-tile=money]')!;
  const press = (way: number): void => {
    const at = (clientX: number) => ({ clientX, bubbles: true, pointerType: 'mouse', button: 0 });
    money.dispatchEvent(new PointerEvent('pointerdown', at(50)));
    window.dispatchEvent(new PointerEvent('pointermove', at(50 - way)));
    window.dispatchEvent(new PointerEvent('pointerup', at(50 - way)));
    money.click();
  };
  press(7);
  expect([bank.tile, strip.scrollLeft]).toEqual(['accounts', 7]);
  press(6);
  expect([bank.tile, strip.className]).toEqual(['money', 'bk-tiles']);
});

test('a long list that folds shows every row that is left of it', async () => {
  const place = document.body.appendChild(document.createElement('div'));
  const draw = (from: number, count: number): void => {
    const rows = Array.from({ length: count }, (_, at) => from + at);
    const line = (row: number): HTMLTableRowElement => {
      const element = document.createElement('tr');
      element.textContent = String(row);
      return element;
    };
    unfold('rows');
    fill(place, folded('rows', ['All'], longTable(wholeList(rows), { name: 'Rows', columns: ['No.'], key: String, line })));
  };
  draw(0, 250);
  draw(1000, 180);
  place.scrollIntoView({ block: 'end' });
  await vi.waitFor(() => expect(place.querySelector('[data-row="1179"]')).not.toBeNull());
  expect(place.querySelector('[data-row="100"]')).toBeNull();
});

test('a read that began before a booking does not bring back what was there before it', async () => {
  let late!: (response: Response) => void;
  vi.mocked(fetch).mockImplementationOnce(() => new Promise((resolve) => (late = resolve)));
  const reading = load();
  await act({ work: async () => view('40.00') as BankAnswer, done: 'Sent.' });
  late(answer(view('100.00')));
  await reading;
  expect(shown()).toBe('EUR 40.00');
  expect(bank.status.textContent).toBe('Sent.');
});

test('a booking whose answer was lost shows as soon as the bank can be read', async () => {
  vi.mocked(fetch).mockImplementation(async () => answer(view('93.00')));
  await act({ work: () => Promise.reject(new TypeError('The line was lost')), done: 'Sent.' });
  await vi.waitFor(() => expect(shown()).toBe('EUR 93.00'));
  expect(bank.status.textContent).toBe('The line was lost');
});

test('what was refused and goes through later is told as sent, though its first answer was lost', async () => {
  const rent = { path: '/transfers', body: { amount: '800.00' }, done: 'Sent.', form: '' };
  vi.mocked(fetch).mockResolvedValueOnce(new Response('{"error":"Not covered by the balance"}', { status: 409 }));
  await book(rent);
  expect(bank.status.textContent).toBe('Not covered by the balance');
  vi.mocked(fetch).mockImplementation(async (address) => answer({ ...view('100.00'), repeated: String(address).includes('transfers') }));
  vi.mocked(fetch).mockRejectedValueOnce(new TypeError('The line was lost'));
  await book(rent);
  expect(bank.status.textContent).toBe('Sent.');
  // What the line has swallowed is asked for a second time beside the first.
  await book({ ...rent, body: { amount: '801.00' } });
  expect(bank.status.textContent).toBe('Sent.');
});

test('whoever presses again agrees to the fee that was named, whatever the page still shows', async () => {
  const fees: string[] = [];
  const now = (fee: string): Response => new Response(JSON.stringify({ error: `The fee is now ${fee}`, fee }), { status: 409 });
  const answers = [now('EUR 2.00'), now('EUR 3.00'), answer(view('100.00')), answer(view('100.00'))];
  vi.mocked(fetch).mockImplementation(async (_, { method, body } = {}) => {
    if (method !== 'POST') return answer(view('100.00'));
    fees.push(JSON.parse(String(body)).fee);
    return answers.shift()!;
  });
  for (const _ of [...answers]) await book({ path: '/transfers', body: { amount: '600.00' }, fee: 'EUR 1.00', done: 'Sent.', form: '' });
  expect(fees).toEqual(['EUR 1.00', 'EUR 2.00', 'EUR 3.00', 'EUR 1.00']);
});

test('a card payment that was rejected is no booking, also when it is asked for again', async () => {
  const answers = [new Response('{}', { status: 500 }), answer({ ...view('1.00'), repeated: true, rejected: 'Card blocked' })];
  vi.mocked(fetch).mockImplementation(async (address) => (String(address).includes('collect') ? answers.shift()! : answer(view('1.00'))));
  const done = ({ rejected }: BankAnswer): string => `No: ${rejected}`;
  for (const _ of [...answers]) await book({ path: '/offline/collect', body: { amount: '9.00' }, done, form: '' });
  expect(bank.status.textContent).toBe('No: Card blocked');
});

test('whoever goes on while an answer is on its way stays there, with what they write', async () => {
  document.querySelector<HTMLElement>('[data-tile=money]')!.click();
  const find = <Found extends HTMLElement>(name: string) => document.querySelector<Found>(`[data-form=sending] [name=${name}]`)!;
  await vi.waitFor(() => expect(find('from')).not.toBeNull());
  const type = (name: string, text: string): void => {
    find<HTMLInputElement>(name).value = text;
    find(name).dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
  type('to', 'two');
  type('amount', '5.00');
  let taken!: (response: Response) => void;
  vi.mocked(fetch).mockImplementationOnce(() => new Promise((resolve) => (taken = resolve)));
  const after = (): void => {
    bank.tile = 'accounts';
  };
  const booking = book({ path: '/transfers', body: { to: 'two', amount: '5.00' }, done: 'Sent.', form: 'sending', after });
  await vi.waitFor(() => expect(taken).toBeDefined());
  type('amount', '12');
  find('amount').focus();
  taken(answer(view('95.00')));
  await booking;
  const now = [bank.tile, find<HTMLInputElement>('to').value, find<HTMLInputElement>('amount').value, document.activeElement];
  expect(now).toEqual(['money', '', '12', find('amount')]);
  // Beside the next payment “Sent.” alone would be said of that one.
  expect(bank.status.textContent).toBe('Your booking of 5.00 to two: Sent.');
});

test('a form closes with its answer, unless somebody writes the next one in it by then', async () => {
  const taken: ((response: Response) => void)[] = [];
  vi.mocked(fetch).mockImplementation((address) =>
    String(address).includes('/cards') ? new Promise((resolve) => taken.push(resolve)) : Promise.resolve(answer(view('100.00'))),
  );
  const button = (name: string): HTMLButtonElement =>
    [...bank.view.querySelectorAll('button')].find(({ textContent }) => textContent === name)!;
  const name = () => bank.view.querySelector<HTMLInputElement>('[data-form="card one"] [name=name]');
  const type = (text: string): void => {
    name()!.value = text;
    name()!.dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
  const order = async (whose: string, next = '', looksAt = ''): Promise<void> => {
    type(whose);
    button('Order card').click();
    await vi.waitFor(() => expect(taken.length).toBe(1));
    if (next) type(next);
    if (looksAt) openTile(looksAt);
    taken.pop()!(answer(view('100.00')));
    await vi.waitFor(() => expect(bank.status.textContent).toBe('Card ordered.'));
  };
  button('+ Order card').click();
  await order('MARTA', 'JONAS');
  expect(name()?.value).toBe('JONAS');
  await order('JONAS');
  expect(name()).toBeNull();

  const kind = () => bank.view.querySelector<HTMLSelectElement>('[data-form="card one"] [name=kind]')!;
  button('+ Order card').click();
  kind().value = 'gold';
  await order('ELENA', '', 'money');
  openTile('accounts');
  button('+ Order card').click();
  expect([name()!.value, kind().value]).toEqual(['Anna', 'virtual']);
});

test('a booking by hand is the same after midnight, unless somebody chose its day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-04T23:58:00Z') });
  const sent: { requestId: string; date: string }[] = [];
  vi.mocked(fetch).mockImplementation(async (address, { body } = {}) => {
    if (!String(address).includes('/bookings')) return answer(view('100.00'));
    sent.push(JSON.parse(String(body)));
    return new Response('{"error":"The bank is busy"}', { status: 500 });
  });
  const on = { ref: 'acc:one', currency: 'EUR', isHolding: false };
  const draw = (): void => void fill(bank.view, bookingForm(on, 'one', [['in', 'Money in']]));
  drawWith(draw);
  draw();
  const form = formNamed('booking acc:one')!;
  const day = form.elements.namedItem('date') as HTMLInputElement;
  const press = async (now: string): Promise<void> => {
    vi.setSystemTime(new Date(now));
    draw();
    const before = sent.length;
    form.dispatchEvent(new SubmitEvent('submit', { cancelable: true }));
    await vi.waitFor(() => expect([sent.length, bank.status.textContent]).toEqual([before + 1, 'The bank is busy']));
  };
  await press('2026-03-04T23:58:00Z');
  await press('2026-03-05T00:01:00Z');
  day.value = '2026-03-05';
  await press('2026-03-05T23:59:00Z');
  await press('2026-03-06T00:01:00Z');
  vi.useRealTimers();
  expect(sent.map(({ date }) => date)).toEqual(['2026-03-04', '2026-03-05', '2026-03-05', '2026-03-05']);
  const ids = sent.map(({ requestId }) => requestId);
  expect([ids[1], ids[3], new Set(ids).size]).toEqual([ids[0], ids[2], 2]);
});

const openTile = (tile: string): void => document.querySelector<HTMLElement>(`[data-tile=${tile}]`)!.click();
const find = <Found extends HTMLElement>(name: string) => bank.view.querySelector<Found>(`[data-form=sending] [name=${name}]`)!;
const type = (name: string, text: string): void => {
  find<HTMLInputElement>(name).value = text;
  for (const sign of ['input', 'change']) find(name).dispatchEvent(new Event(sign, { bubbles: true }));
};
const confirm = () => [...bank.view.querySelectorAll('button')].find(({ textContent }) => textContent === 'Confirm internal transfer');

async function openMoneyOfStaff(): Promise<BankAccount[]> {
  bank.back = true;
  treasury.book = { networkAccounts: [] } as unknown as TreasuryBook;
  const accounts = ['one', 'two', 'three'].map((id) => account(id, '100.00'));
  vi.mocked(fetch).mockImplementation(async () => answer({ accounts }));
  await load();
  openTile('money');
  await vi.waitFor(() => expect(find('from')).not.toBeNull());
  return accounts;
}

test('a prepared transfer goes with its account: it takes nobody else’s money', async () => {
  const accounts = await openMoneyOfStaff();
  type('from', 'two');
  type('to', 'three');
  type('amount', '5.00');
  find('send').closest('form')!.style.marginBottom = '200vh';
  find('send').click();
  await vi.waitFor(() => expect(confirm()!.getBoundingClientRect().top).toBeLessThan(innerHeight));
  accounts[1] = { ...accounts[1]!, status: 'blocked' };
  await load();
  // Nor does what they type afterwards leave another account before they have chosen it.
  type('amount', '6.00');
  expect([find<HTMLSelectElement>('from').value, find<HTMLSelectElement>('from').validity.valid, confirm()]).toEqual([
    '',
    false,
    undefined,
  ]);
  const said = () => bank.view.querySelector('[role=alert]')?.textContent;
  expect(said()).toContain('was blocked or closed meanwhile');
  type('from', 'one');
  expect([find<HTMLSelectElement>('from').validity.valid, said()]).toEqual([true, undefined]);
});

test('staff pay from the account that they have opened last, once what they had half typed for another one is booked', async () => {
  await openMoneyOfStaff();
  const open = (id: string): string => {
    openTile('accounts');
    bank.selected = id;
    openTile('money');
    return find<HTMLSelectElement>('from').value;
  };
  expect([open('one'), open('two')]).toEqual(['one', 'two']);
  type('amount', '5.00');
  expect(open('one')).toBe('two');
  // Whoever types it anew still means the same payer.
  type('amount', '');
  expect(find<HTMLSelectElement>('from').value).toBe('two');
  type('to', 'three');
  type('amount', '6.00');
  find('send').click();
  confirm()!.click();
  await vi.waitFor(() => expect([find<HTMLInputElement>('amount').value, find<HTMLSelectElement>('from').value]).toEqual(['', 'one']));
});

test('an account elsewhere that the bank keeps in two writings is one, and stays in the writing of the newer', async () => {
  const kept = (iban: string, name: string) => ({
    id: iban,
    iban,
    name,
    bic: 'BKAUATWW',
    bankName: 'Bank',
    currency: 'EUR',
    country: 'AT',
  });
  const beneficiaries = [kept('AT611904300234573201', 'Marta Novak'), kept('AT61-1904-3002-3457-3201', 'Marta Keller')];
  const saved: string[] = [];
  vi.mocked(fetch).mockImplementation(async (_, { body } = {}) => {
    if (body) saved.push(JSON.parse(String(body)).iban);
    return answer({ ...view('100.00'), beneficiaries });
  });
  await load();
  document.querySelector<HTMLElement>('[data-tile=money]')!.click();
  const field = (name: string) => bank.view.querySelector<HTMLInputElement>(`[data-form=sending] [name=${name}]`);
  const type = (name: string, text: string): void => {
    field(name)!.value = text;
    for (const sign of ['input', 'change']) field(name)!.dispatchEvent(new Event(sign, { bubbles: true }));
  };
  await vi.waitFor(() => expect(field('to')).not.toBeNull());
  type('to', 'at61 1904 3002 3457 3201');
  type('amount', '5.00');
  expect([field('accountHolder')?.value, bank.view.querySelector('[role=alert]')]).toEqual(['Marta Keller', null]);
  field('send')!.click();
  await vi.waitFor(() => expect(saved).toEqual(['AT61-1904-3002-3457-3201']));
});

test('refused after an answer was lost, a booking may have been made: pressed again it is the same one', async () => {
  const ids: string[] = [];
  let tries = 0;
  vi.mocked(fetch).mockImplementation(async (address, { body } = {}) => {
    if (!String(address).includes('transfers')) return answer(view('100.00'));
    ids.push(JSON.parse(String(body)).requestId);
    tries += 1;
    if (tries === 1) throw new TypeError('The line was lost');
    return tries === 2 ? new Response('{"error":"Not covered by the balance"}', { status: 409 }) : answer(view('20.00'));
  });
  const bill = { path: '/transfers', body: { amount: '80.00' }, done: 'Sent.', form: '' };
  await book(bill);
  await book(bill);
  expect([ids.length, new Set(ids).size]).toEqual([3, 1]);
});

test('somebody who could not be shown the bank can try again', async () => {
  const refused = new Response('{}', { status: 500 });
  vi.mocked(fetch).mockResolvedValueOnce(refused);
  bank.data = undefined;
  bank.view.replaceChildren();
  await load();
  expect(bank.status.textContent).toBe('The bank is not available');
  bank.view.querySelector('button')!.click();
  await vi.waitFor(() => expect([shown(), bank.status.textContent]).toEqual(['EUR 100.00', '']));
  // Nor does a read that fails later leave its words there for good; those of a booking stay.
  vi.mocked(fetch).mockResolvedValueOnce(new Response('{}', { status: 400 }));
  await load();
  expect(bank.status.textContent).toBe('The bank is not available');
  await load(false);
  expect(bank.status.textContent).toBe('');
  await act({ work: () => Promise.reject(new Error('Not covered by the balance')), done: 'Sent.' });
  await load(false);
  expect(bank.status.textContent).toBe('Not covered by the balance');
});

test('after a refusal only those buttons can be pressed that could be before', async () => {
  const [first, second] = document.querySelectorAll<HTMLButtonElement>('.bk-account');
  second!.disabled = true;
  await act({ work: async () => Promise.reject(new Error('Not covered by the balance')), done: 'Sent.' });
  expect([first!.disabled, second!.disabled, bank.status.className]).toEqual([false, true, 'bk-status bad']);
});

test('a refused address is corrected by the letter that it lacks, and a refused amount by another one', async () => {
  for (const [inputMode, corrected] of [
    ['', 'ab'],
    ['decimal', 'b'],
  ] as const) {
    const field = Object.assign(document.createElement('input'), { value: 'a', inputMode });
    document.body.append(field);
    field.select();
    await act({ work: async () => Promise.reject(new Error('Not found')), done: 'Sent.' });
    document.execCommand('insertText', false, 'b');
    expect(field.value).toBe(corrected);
  }
});

test('the keyboard stays where it was when the page is drawn again', () => {
  document.querySelectorAll<HTMLElement>('.bk-account')[1]!.focus();
  render();
  expect(document.activeElement).toBe(document.querySelectorAll('.bk-account')[1]);
});

test('whoever is choosing the account to pay from goes on when the bank is read anew', async () => {
  document.querySelector<HTMLElement>('[data-tile=money]')!.click();
  const choice = await vi.waitFor(() => document.querySelector<HTMLSelectElement>('[data-form=sending] [name=from]') ?? expect.fail());
  choice.focus();
  vi.mocked(fetch).mockImplementation(async () =>
    answer({ ...view('93.00'), accounts: [...view('93.00').accounts, account('three', '1.00')] }),
  );
  await load();
  expect([document.activeElement, choice.length, choice.value]).toEqual([choice, 3, 'one']);
});

test('a decision stays with its ticket when another comes in above it', () => {
  const place = document.body.appendChild(document.createElement('div'));
  const ticket = (no: string) => ({ id: no, no, side: 'buy', symbol: 'OSTR', qty: '1', price: '', status: 'sent' }) as OrderTicket;
  fill(place, brokerDesk([ticket('T-1')]));
  place.querySelector('button')!.focus();
  fill(place, brokerDesk([ticket('T-2'), ticket('T-1')]));
  expect(document.activeElement!.closest('tr')!.cells[0]!.textContent).toBe('T-1');
});

test('somebody far down in a long statement stays there when the page is drawn again', async () => {
  const booking = {
    date: '2026-01-02',
    text: 'Card payment',
    reference: '',
    counterpart: '',
    amount: '-1.00',
    balance: '1.00',
    currency: 'EUR',
  };
  const rows = Array.from({ length: 400 }, (_, index) => ({
    ...booking,
    id: `${index}`,
    booking: index,
    reversed: false,
    reversal: false,
  }));
  bank.data!.statements = { one: rows };
  const look = document.createElement('style');
  look.textContent = 'tr { height: 40px }';
  document.body.append(look);
  render();
  await vi.waitFor(() => expect(document.querySelector('.bk-statement')!.clientHeight).toBeGreaterThan(16_000));
  scrollTo(0, 12_000);
  const read = () => document.elementFromPoint(200, 200)!.closest<HTMLElement>('.bk-statement [data-row]')!;
  await vi.waitFor(() => expect(read()).toBeTruthy());
  const row = read();
  render();
  expect(read()).toBe(row);
});

test('on the money screen every pane after the second stands at the side, for staff those from the identity review on', () => {
  const parts = ['h2', 'form', 'h2', 'form', 'h2', 'dl', 'dl'].map((tag) => document.createElement(tag));
  const [columns] = arrange('money', parts);
  expect([...columns!.children].map((column) => [...column.children].map((pane) => pane.childElementCount))).toEqual([[2, 2], [3]]);
  expect(arrange('accounts', parts)).toEqual(parts);
  bank.back = true;
  parts[3]!.dataset.kyc = '';
  const [office] = arrange('accounts', parts);
  expect([...office!.children].map((column) => column.childElementCount)).toEqual([1, 2]);
});

test('cards and transfers between servers open in windows of their own', async () => {
  const open = vi.fn(() => false);
  vi.stubGlobal('zuntDesktopWindow', open);
  await openCards();
  expect(open).toHaveBeenLastCalledWith('/marketplace/hall/holvant/card-suite?from=window', expect.objectContaining({ name: 'cards' }));
  expect([openOwnPage('transferdesk'), openOwnPage('accounts')]).toEqual([false, false]);
  bank.back = true;
  expect(openOwnPage('transferdesk')).toBe(true);
  expect(open).toHaveBeenLastCalledWith(expect.stringMatching(/\/direct-transfer$/), expect.objectContaining({ separate: true }));
  expect(bank.status.textContent).toContain('The browser blocked the transfer window.');
});

test('a page around the bank is heard however busy it is, and one that takes nothing over keeps nobody waiting', async () => {
  const around = document.createElement('iframe');
  const answer = "source.postMessage({ source: 'zunt-app', type: 'cards-opened' }, '*')";
  const busy = 'for (const end = Date.now() + 300; Date.now() < end; );';
  around.srcdoc = `<script>addEventListener('message', ({ data, source }) => { if (data.type === 'cards') { ${busy} ${answer} } })</script>`;
  document.body.append(around);
  await new Promise((resolve) => around.addEventListener('load', resolve));
  vi.stubGlobal('parent', around.contentWindow);
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await askHost({ type: 'cards' }, 'cards-opened')).toBe(true);
  const late = new Promise((resolve) => setTimeout(resolve, 500, 'late'));
  expect(await Promise.race([askHost({ type: 'compose' }, 'compose-opened'), late])).toBe(false);
});

test('what staff have open comes with the answer of what they write', async () => {
  bank.back = true;
  const asked = async (open: Partial<typeof bank>): Promise<string> => {
    Object.assign(bank, { tile: 'accounts', holding: 'gold', selected: '', customer: '', ...open });
    await send('/fees', {}, 'PUT');
    const { searchParams } = new URL(String(vi.mocked(fetch).mock.lastCall![0]), location.href);
    // What earlier tests left without an answer.
    searchParams.delete('sent');
    return String(searchParams);
  };
  expect(await asked({})).toBe('');
  expect(await asked({ selected: 'one', customer: 'anna' })).toBe('account=one&customer=anna');
  expect(await asked({ selected: 'one', tile: 'holdings' })).toBe('holding=gold');
});

test('a service that only tells something shows its words, an unknown one the accounts', () => {
  bank.features = { vault: { title: 'Vault', more: ['For what you keep.', 'Day and night.'] } };
  bank.tile = 'vault';
  render();
  expect([...bank.view.querySelectorAll('h2, h3, p')].map((part) => part.textContent)).toEqual([
    'VAULT',
    'Vault',
    'For what you keep.',
    'Day and night.',
  ]);
  bank.tile = 'nothing';
  render();
  expect(shown()).toBe('EUR 100.00');
});

test('a rising candle is green, and the chart says what it shows', () => {
  const surface = document.createElement('canvas');
  cxDrawPriceChart(surface, [{ at: '2026-01-01T00:00:00Z', open: 1, high: 2, low: 1, close: 2 }], 'BTC', 'USD');
  expect([...surface.getContext('2d')!.getImageData(211, 100, 1, 1).data]).toEqual([0x25, 0x83, 0x48, 255]);
  expect(surface.getAttribute('aria-label')).toBe('BTC / USD market OHLC chart · 1 provider periods');
});
