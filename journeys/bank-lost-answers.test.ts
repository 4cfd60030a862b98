// The moment of truth: the bank did what it was asked, and nobody heard of it.
import Database from 'libsql';
import type { Page } from 'playwright';
import { beforeEach, expect, test } from 'vitest';
import { PASSWORD, startPlatform } from './platform.ts';

const platform = await startPlatform();
const BANK = '/marketplace/hall/holvant/bank';
const OFFICE = '/admin/bank/holvant';
const API = '/marketplace/api/bank/holvant/me';
const STAFF = '/admin/api/bank/holvant';

async function visitOffice(member?: string): Promise<Page> {
  const page = await platform.visit(member);
  const headers = { Origin: platform.address, 'X-Zunt-Session': 'admin' };
  await page.context().request.post('/auth/sign-in', { data: { email: 'admin@zunt.example', password: PASSWORD }, headers });
  return page;
}

const open = async (page: Page, address: string): Promise<void> => {
  await page.goto(address);
  await page.waitForSelector('[data-view] h2');
};
const said = (page: Page): Promise<string | null> => page.locator('[data-status]').textContent();
const press = async (page: Page, button: string): Promise<string | null> => {
  await page.getByRole('button', { name: button, exact: true }).first().click();
  await expect.poll(() => said(page)).not.toMatch(/^(Booking…)?$/);
  return said(page);
};
/** The page asks again by itself before it says so: each of these answers is lost too. */
const TRIES = 3;
async function lose(page: Page, trouble: { path: string; method?: string }, button: string): Promise<void> {
  await platform.next({ ...trouble, count: TRIES, drop: true });
  // It goes on at once when the device is online again.
  const hurry = setInterval(() => void page.evaluate(() => dispatchEvent(new Event('online'))), 50);
  // The page's own next reading may tell already what became of it.
  expect(await press(page, button).finally(() => clearInterval(hurry))).toMatch(
    /could not be reached|was carried out|is booked|went through/,
  );
}
const fill = async (page: Page, form: string, fields: Record<string, string>): Promise<void> => {
  for (const [name, value] of Object.entries(fields)) await page.locator(`[data-form^="${form}"] [name=${name}]`).fill(value);
};

/** How much the bank keeps. */
function kept(): { bookings: number; accounts: number; holdings: number } {
  const database = new Database(`${platform.dataFolder}/platform.db`, { readonly: true });
  const [counts] = database
    .prepare(
      `select (select count(*) from bank_bookings) as bookings, (select count(*) from bank_accounts) as accounts,
         (select count(*) from bank_holdings) as holdings`,
    )
    .all() as ReturnType<typeof kept>[];
  database.close();
  return { ...counts! };
}
let before: ReturnType<typeof kept>;
beforeEach(() => {
  before = kept();
});
interface Kind {
  /** Staff do it. */
  staff?: true;
  path: string;
  method?: string;
  /** Fills what is to be sent, as a person does. */
  prepare(page: Page): Promise<void>;
  button: string;
  /** What it adds to what is kept. */
  makes: Partial<ReturnType<typeof kept>>;
  /** Done twice, it is the same: nobody needs to be told. */
  again?: string;
}
const KINDS: Record<string, Kind> = {
  'a transfer': {
    path: `${API}/transfers`,
    async prepare(page) {
      await page.locator('[data-tile=money]').click();
      await fill(page, 'sending', { to: 'second@zunt.example', amount: '10.00' });
    },
    button: 'Send',
    makes: { bookings: 1 },
  },
  'an exchange': {
    path: `${API}/exchange`,
    async prepare(page) {
      await page.locator('[data-tile=money]').click();
      await fill(page, 'exchange', { amount: '100' });
    },
    button: 'Exchange',
    makes: { bookings: 3 },
  },
  'a new account': {
    path: `${API}/accounts`,
    prepare: (page) => page.getByRole('button', { name: '+ Open account' }).click(),
    button: 'Open account',
    makes: { accounts: 1 },
  },
  'a booking by hand': {
    staff: true,
    path: `${STAFF}/bookings`,
    async prepare(page) {
      await page.getByRole('button', { name: 'Anna Berg' }).click();
      await page.locator('.bk-account').first().click();
      await fill(page, 'booking', { amount: '5', text: 'Goodwill' });
    },
    button: 'Book',
    makes: { bookings: 1 },
  },
  'a holding': {
    staff: true,
    path: `${STAFF}/holdings`,
    async prepare(page) {
      await page.locator('[data-tile=holdings]').click();
      await page.getByRole('button', { name: '+ Add holding' }).click();
      await fill(page, 'holding', { name: 'Deposit' });
    },
    button: 'Add holding',
    makes: { holdings: 1 },
  },
  fees: {
    staff: true,
    path: `${STAFF}/fees`,
    method: 'PUT',
    async prepare(page) {
      await page.locator('[data-tile=ledger]').click();
      await page.getByLabel('Currency exchange basis points').fill('20');
    },
    button: 'Save fees',
    makes: {},
    again: 'Fees saved.',
  },
};

test.each(Object.entries(KINDS))('%s is done once: pressed again, after a reload, and in another window', async (_, kind) => {
  const { staff, path, method = 'POST', prepare, button, makes, again = 'This was already booked. It was not booked again.' } = kind;
  const page = staff ? await visitOffice() : await platform.visit('member@zunt.example');
  const address = staff ? OFFICE : BANK;
  const other = await page.context().newPage();
  for (const window of [page, other]) {
    await open(window, address);
    await prepare(window);
  }
  const loseAll = (): Promise<void> => lose(page, { path, method }, button);
  const isKept = (times: number): void => {
    const made = Object.entries(makes).map(([what, count]) => [what, before[what as keyof typeof before] + times * count]);
    expect(kept()).toEqual({ ...before, ...Object.fromEntries(made) });
  };

  await loseAll();
  // The page has read the bank since, and says what became of it before anybody sends something else.
  if (method === 'POST') await expect.poll(() => said(page)).toContain('which had no answer, was carried out');
  expect(await press(page, button)).toBe(again);
  isKept(1);

  await open(page, address);
  await prepare(page);
  await loseAll();
  await open(page, address);
  await prepare(page);
  expect(await press(page, button)).toBe(again);
  isKept(2);

  await open(page, address);
  await prepare(page);
  await loseAll();
  expect(await press(other, button)).toBe(again);
  expect(await press(page, button)).toBe(again);
  isKept(3);
});

const TWENTY = /^Your booking of 20\.00 to \S+, which had no answer, was carried out\./;
const HELD =
  /^Your booking of 20\.00 to \S+, which had no answer, was carried out\. What stands here now was not sent: press again to send it as well\.$/;

test('money that had no answer is named beside its button and in other windows, and stays the same however it is written', async () => {
  const page = await platform.visit('member@zunt.example');
  const other = await page.context().newPage();
  for (const window of [page, other]) await open(window, BANK);
  const send = async (to: string, amount: string): Promise<void> => {
    await page.locator('[data-tile=money]').click();
    await fill(page, 'sending', { to, amount });
  };
  await send('second@zunt.example', '20');
  await lose(page, { path: `${API}/transfers` }, 'Send');
  await page.locator('[data-form=sending] .bk-said', { hasText: TWENTY }).waitFor();
  await expect.poll(() => said(other)).toMatch(TWENTY);
  await open(page, BANK);
  expect(await said(page)).toBe('');
  await send('Second@ZUNT.example', '20.00');
  expect(await press(page, 'Send')).toBe('This was already booked. It was not booked again.');
  expect(kept()).toEqual({ ...before, bookings: before.bookings + 1 });
});

test('another amount waits until its sender knows that the first one was booked, in another window too', async () => {
  const page = await platform.visit('member@zunt.example');
  const begin = async (window: Page, amount: string): Promise<void> => {
    await open(window, BANK);
    await window.locator('[data-tile=money]').click();
    await fill(window, 'sending', { to: 'second@zunt.example', amount });
  };
  await begin(page, '20');
  await lose(page, { path: `${API}/transfers` }, 'Send');
  // The news above the accounts holds nothing up, whoever has read it: the press does.
  await expect.poll(() => said(page)).toMatch(TWENTY);
  const other = await page.context().newPage();
  await begin(other, '21');
  expect(await press(other, 'Send')).toMatch(HELD);
  expect(await other.locator('[data-form=sending] [name=amount]').inputValue()).toBe('21');
  expect(kept().bookings).toBe(before.bookings + 1);
  expect(await press(other, 'Send')).toBe('Sent.');
  expect(kept().bookings).toBe(before.bookings + 2);
});

test('at the back office’s till too another amount of one’s own money waits until its sender knows that the first was booked', async () => {
  const page = await visitOffice('member@zunt.example');
  await open(page, OFFICE);
  await page.locator('[data-tile=pos]').click();
  const answer = page.locator('.pos-panel output');
  const exchange = async (amount: string): Promise<void> => {
    await page.getByRole('button', { name: 'FX exchange' }).click();
    for (const [list, currency] of Object.entries({ from: 'EUR', to: 'USD' }))
      await page
        .locator(`.pos-panel label:has([name=${list}][value^=own])`, { hasText: `${currency} ` })
        .first()
        .click();
    await page.locator('.pos-panel [name=amount]').fill(amount);
    await page.getByRole('button', { name: 'Calculate FX and commission' }).click();
    await page.getByRole('button', { name: 'Confirm own-account ledger transfer' }).click();
    await expect.poll(() => answer.textContent()).not.toMatch(/^Rate/);
  };
  await page.route(`**${API}/exchange`, async (route) => {
    await route.fetch();
    await route.abort();
  });
  await exchange('20');
  await page.unroute(`**${API}/exchange`);
  const booked = kept();
  expect(booked.bookings).toBeGreaterThan(before.bookings);
  await page.getByRole('button', { name: 'Close FX exchange' }).click();
  await exchange('21');
  expect(await answer.textContent()).toMatch(HELD);
  expect(kept()).toEqual(booked);
});

test('money that was booked although the bank answered with a fault is named, and again to whoever sends another amount', async () => {
  const page = await platform.visit('member@zunt.example');
  await open(page, BANK);
  await page.locator('[data-tile=money]').click();
  await fill(page, 'sending', { to: 'second@zunt.example', amount: '20' });
  await page.route(`**${API}/transfers`, async (route) => {
    await route.fetch();
    await route.fulfill({ status: 500, json: { error: 'Something went wrong' } });
  });
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.poll(() => said(page)).toMatch(TWENTY);
  await fill(page, 'sending', { amount: '21' });
  expect(await press(page, 'Send')).toMatch(HELD);
});

test('the next page tells what became of money whose page ended before the answer', async () => {
  const page = await platform.visit('member@zunt.example');
  await open(page, BANK);
  await page.locator('[data-tile=money]').click();
  await fill(page, 'sending', { to: 'second@zunt.example', amount: '20' });
  // The bank books it, and its answer never comes.
  await page.route(`**${API}/transfers`, (route) => void route.fetch());
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.poll(() => kept().bookings).toBe(before.bookings + 1);
  await open(page, BANK);
  await expect.poll(() => said(page)).toMatch(TWENTY);
});

test('a booking is taken back once, whoever presses', async () => {
  const [page, colleague] = [await visitOffice(), await visitOffice()];
  for (const one of [page, colleague]) {
    await open(one, OFFICE);
    await one.getByRole('button', { name: 'Jonas Weber' }).click();
    await one.locator('.bk-account').first().click();
    await one.getByRole('button', { name: 'Reverse', exact: true }).first().waitFor();
  }
  // The second press has to come within seconds.
  for (const one of [colleague, page]) await one.getByRole('button', { name: 'Reverse', exact: true }).first().click();
  await lose(page, { path: `${STAFF}/bookings/*` }, 'Confirm reverse');
  // What became of it shows by itself.
  const texts = page.locator('.bk-statement .text');
  await expect.poll(() => texts.first().textContent()).toContain('Reversal of booking');
  expect(await texts.nth(1).textContent()).toContain('reversed');
  expect(await press(colleague, 'Confirm reverse')).toContain('already booked');
  expect(kept()).toEqual({ ...before, bookings: before.bookings + 1 });

  // Another window of the same person knows it at once.
  const other = await page.context().newPage();
  await open(other, OFFICE);
  await other.getByRole('button', { name: 'Aiko Tanaka' }).click();
  await other.locator('.bk-account').first().click();
  await fill(other, 'booking', { amount: '5', text: 'Still being written' });
  await page.locator('summary', { hasText: 'Jonas Weber' }).click();
  await page.getByRole('button', { name: 'Aiko Tanaka' }).click();
  await page.locator('.bk-account').first().click();
  await page.getByRole('button', { name: 'Reverse', exact: true }).first().click();
  await press(page, 'Confirm reverse');
  await expect.poll(() => other.locator('.bk-statement .text').first().textContent()).toContain('Reversal of booking');
  expect(await other.locator('[data-form^=booking] [name=text]').inputValue()).toBe('Still being written');
});

test('a company’s capital comes into custody once, and staff hear of it although the answer was lost', async () => {
  const page = await visitOffice();
  await open(page, OFFICE);
  await page.locator('[data-tile=portfolio]').click();
  await page.getByText('Ostrelund Robotics · 1000000 shares').click();
  await page.getByRole('textbox', { name: 'Capital booking reference' }).fill('CAP-1');
  await platform.next({ path: '/admin/api/xchg/custody/company/*', method: 'POST', drop: true });
  expect(await press(page, 'Book registered capital')).toBe('Registered capital booked in custody.');
  const [line, ...others] = await page.getByRole('row', { name: /CAP-1/ }).allTextContents();
  expect([others, line]).toEqual([[], expect.stringContaining('Ostrelund RoboticsCommon custodial account1000000')]);
});

test('a security that was listed and units that were given without an answer leave their forms', async () => {
  const page = await visitOffice();
  await open(page, OFFICE);
  await page.locator('[data-tile=portfolio]').click();
  const definition = page.locator('.sec-definition');
  await definition.getByLabel('Digital asset').click();
  const typed = { name: 'Lantern token', symbol: 'LNTK', issuer: 'Lantern', units: '100', refPrice: '1' };
  for (const [name, value] of Object.entries(typed)) await definition.locator(`[name=${name}]`).fill(value);
  await definition.getByLabel('Offer it from the custodial account').uncheck();
  await lose(page, { path: '/admin/api/xchg/house', method: 'POST' }, 'Commit & list');
  await expect.poll(() => said(page)).toBe('Lantern token is booked in the custodial account.');
  expect(await definition.locator('[name=name]').inputValue()).toBe('');

  const allocation = page.locator('[data-form=allocation]');
  await allocation.locator('[name=symbol]').selectOption('LNTK');
  await fill(page, 'allocation', { email: 'member@zunt.example', qty: '20' });
  await lose(page, { path: '/admin/api/xchg/custody/allocate' }, 'Book');
  await expect.poll(() => said(page)).toBe('Your booking of 20 LNTK for member@zunt.example went through.');
  // Whoever gives more of it finds it chosen.
  const left = () => allocation.evaluate((form: HTMLFormElement) => Object.fromEntries(new FormData(form)));
  expect(await left()).toEqual({ symbol: 'LNTK', email: '', qty: '', booking: 'to' });
  // What is typed after an Enter is the next quantity.
  await fill(page, 'allocation', { email: 'member@zunt.example', qty: '2' });
  await page.keyboard.type('\n35');
  expect((await left()).qty).toBe('35');
});

test('whoever closes the window of a coin transfer without an answer hears what became of it, and again before the next one leaves', async () => {
  const page = await platform.visit('member@zunt.example');
  await open(page, BANK);
  await page.locator('[data-tile=crypto]').click();
  const confirm = async (amount: string): Promise<void> => {
    await page.getByRole('button', { name: 'Send USDC' }).click();
    await page.getByLabel('Recipient').fill('0x52908400098527886E0F7030069857D2E4169EE7');
    await page.locator('.cx-send [name=amount]').fill(amount);
    await page.getByRole('button', { name: 'Review transfer' }).click();
    await page.getByRole('button', { name: 'Confirm and send' }).click();
  };
  await platform.next({ path: '/marketplace/api/xchg/me/crypto/send', method: 'POST', count: TRIES, drop: true });
  await confirm('7');
  await page.getByRole('button', { name: 'Close Send cryptocurrency' }).click();
  await expect.poll(() => said(page)).toMatch(/^The transfer of 7 USDC (is on its way|was confirmed) after all\.$/);
  await page.getByText('1,993', { exact: true }).waitFor();
  // The news may be gone by the next press, and the page too.
  await open(page, BANK);
  await page.locator('[data-tile=crypto]').click();
  await confirm('8');
  const state = page.locator('.cx-send > [role=status]');
  await expect.poll(() => state.textContent()).toMatch(/^The transfer of 7 USDC .+ after all\. What stands here now was not sent/);
  await page.getByRole('button', { name: 'Confirm and send' }).click();
  await page.getByText('1,985', { exact: true }).waitFor();

  // Who saw it leave all the same isn't told a second time.
  const close = page.getByRole('button', { name: 'Close Send cryptocurrency' });
  await close.click();
  await page.route('**/crypto/send', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await confirm('5');
  await expect.poll(() => state.textContent()).toMatch(/^(Preparing|Submitting|Awaiting)/);
  await close.click();
  await confirm('6');
  await page.getByText('1,974', { exact: true }).waitFor();
});

test('an order of which the page hears while its press still asks again is not called lost', async () => {
  const page = await platform.visit('member@zunt.example');
  const other = await page.context().newPage();
  await Promise.all([open(page, BANK), open(other, BANK)]);
  await page.locator('[data-tile=portfolio]').click();
  await page.locator('.sec-order [name=qty]').fill('7');
  await platform.next({ path: '/marketplace/api/xchg/me/tickets', count: TRIES, drop: true });
  const buy = page.locator('.sec-order').getByRole('button', { name: 'BUY' });
  await buy.click();
  await other.evaluate(() => new BroadcastChannel('zunt-windows').postMessage({ type: 'bank-changed' }));
  const said = page.getByText(/^Your order to buy 7 .+ reached the broker/).first();
  await said.waitFor();
  await expect.poll(() => buy.isEnabled()).toBe(true);
  expect(await said.isVisible()).toBe(true);
  // In another window too the next order waits, at whatever price, and stays as it was written.
  await other.locator('[data-tile=portfolio]').click();
  const written = { qty: '7', price: '9' };
  for (const [name, value] of Object.entries(written)) await other.locator(`.sec-order [name=${name}]`).fill(value);
  expect(await press(other, 'BUY')).toMatch(/^Your order to buy 7 .+ What stands here now was not sent: press again to send it as well\.$/);
  for (const [name, value] of Object.entries(written)) expect(await other.locator(`.sec-order [name=${name}]`).inputValue()).toBe(value);
  // An answer that comes beside the next order speaks of its own.
  await platform.next({ path: '/marketplace/api/xchg/me/tickets', method: 'POST', delay: 500 });
  await other.locator('.sec-order').getByRole('button', { name: 'BUY' }).click();
  await other.locator('.sec-order [name=qty]').fill('8');
  await expect.poll(() => other.locator('[data-status]').textContent()).toMatch(/^BUY 7 \w+: Order ticket .+ sent to the broker\.$/);
});

test('two people at one account: what only one of them can have is booked once', async () => {
  const people = [await platform.visit('third@zunt.example'), await platform.visit('third@zunt.example')];
  for (const page of people) {
    await open(page, BANK);
    await page.locator('[data-tile=money]').click();
    await fill(page, 'sending', { to: 'second@zunt.example', amount: '2000.00' });
  }
  await platform.next({ path: `${API}/transfers`, count: 2 * TRIES, drop: true });
  await Promise.all(people.map((page) => press(page, 'Send')));
  const heard = await Promise.all(people.map((page) => press(page, 'Send')));
  expect(heard.sort()).toEqual(['Not covered by the balance', 'This was already booked. It was not booked again.']);
  expect(kept()).toEqual({ ...before, bookings: before.bookings + 1 });
});

test('a transfer stays the same one when another booking came between', async () => {
  const page = await platform.visit('member@zunt.example');
  await open(page, BANK);
  await KINDS['a transfer']!.prepare(page);
  await lose(page, { path: `${API}/transfers` }, 'Send');
  await fill(page, 'exchange', { amount: '1' });
  expect(await press(page, 'Exchange')).toBe('Exchanged.');
  expect(await press(page, 'Send')).toContain('already booked');
  // After a success the same details are another transfer.
  await KINDS['a transfer']!.prepare(page);
  expect(await press(page, 'Send')).toBe('Sent.');
  expect(kept()).toEqual({ ...before, bookings: before.bookings + 5 });
});

test('after all of it the book adds up', async () => {
  const page = await visitOffice();
  await open(page, OFFICE);
  await page.locator('[data-tile=ledger]').click();
  expect(await page.locator('.bk-check').textContent()).toContain(`${before.bookings} bookings checked: each in order`);
});
