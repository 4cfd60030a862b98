import { readFileSync } from 'node:fs';
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { PASSWORD, PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const BANK = '/marketplace/hall/holvant/bank';

async function openBank(email?: string, options?: Parameters<typeof platform.visit>[1]): Promise<Page> {
  const page = await platform.visit(email, options);
  await page.goto(BANK);
  await page.waitForSelector('.bk-account');
  return page;
}
const balances = (page: Page): Promise<string[]> => page.locator('.bk-account .balance').allTextContents();
const status = (page: Page): Promise<string | null> => page.locator('[data-status]').textContent();
const pressAndHear = async (page: Page, button: string): Promise<string | null> => {
  await page.getByRole('button', { name: button, exact: true }).first().click();
  await expect.poll(() => status(page)).not.toMatch(/^(Booking…)?$/);
  return status(page);
};

async function fillTransfer(page: Page, to: string, amount: string): Promise<void> {
  await page.locator('[data-tile=money]').click();
  await page.locator('[data-form=sending] [name=to]').fill(to);
  await page.locator('[data-form=sending] [name=amount]').fill(amount);
}

test('a visitor tries the bank, and finds it again after a reload', async () => {
  const page = await openBank();
  expect(await balances(page)).toEqual(['EUR 12,450.00', 'USD 48,200.00']);
  expect(await page.locator('[data-pdf]').count()).toBe(0);
  await page.getByRole('button', { name: '+ Open account' }).click();
  expect(await pressAndHear(page, 'Open account')).toBe('Account opened.');
  await page.locator('[data-tile=money]').click();
  await page.locator('[data-form=sending] [name=from]').selectOption({ index: 0 });
  await page.locator('[data-form=sending] [name=to]').selectOption({ index: 2 });
  await page.locator('[data-form=sending] [name=amount]').fill('12,50');
  expect(await pressAndHear(page, 'Send')).toBe('Enter an amount such as 250.00. For 12,50 write 12.50.');
  await page.locator('[data-form=sending] [name=amount]').fill('1,250');
  expect(await pressAndHear(page, 'Send')).toBe('Sent.');
  // Whoever passes another payer on the way to theirs still pays into the account that they have chosen.
  const [from, into] = ['from', 'to'].map((name) => page.locator(`[data-form=exchange] [name=${name}]`)) as [Locator, Locator];
  for (const list of [from, into]) await list.selectOption({ index: 1 });
  const chosen = await into.inputValue();
  for (const index of [0, 1]) await from.selectOption({ index });
  expect(await into.inputValue()).toBe(chosen);
  await page.reload();
  await expect.poll(() => balances(page)).toEqual(['EUR 11,200.00', 'USD 48,200.00', 'EUR 1,250.00']);
  expect(await accessibilityFindings(page)).toEqual([]);
});

test('a service whose script was lost comes when the line is back', async () => {
  const page = await openBank('member@zunt.example');
  await page.context().setOffline(true);
  await page.locator('[data-tile=pos]').click();
  await page.getByRole('button', { name: 'Try again' }).waitFor();
  expect(await status(page)).toBe('This page could not be loaded. Check your connection and try again.');
  await page.context().setOffline(false);
  await page.getByRole('heading', { name: 'POS MANAGEMENT' }).waitFor();
  await page.context().close();
});

test('typing asks for one quote, and what was typed outlives a booking beside it', async () => {
  const page = await openBank('third@zunt.example');
  await page.getByRole('button', { name: '+ Open account' }).click();
  await page.locator('[name=currency]').selectOption('USD');
  await pressAndHear(page, 'Open account');
  await page.locator('[data-tile=money]').click();
  // Refused from an empty account, and no more once somebody writes on, unless they were writing when it came.
  const amount = page.locator('[data-form=exchange] [name=amount]');
  const refusal = page.locator('[data-form=exchange]').getByText('Not covered by the balance');
  const byKeys = (): Promise<void> => page.keyboard.press('Enter');
  const byMouse = async (): Promise<void> => {
    await page.locator('[data-form=exchange] [name=exchange]').click();
    await amount.click();
  };
  for (const [send, next] of [
    [byKeys, '0'],
    [byMouse, '0'],
    [byKeys, ''],
  ] as const) {
    await platform.next({ path: '/marketplace/api/bank/holvant/me/exchange', delay: 500 });
    await amount.fill('7');
    await send();
    await page.keyboard.type(next);
    await refusal.waitFor();
    // What is typed after it was sent is another amount, and not its last figures.
    expect(await amount.inputValue()).toBe(next || '7');
    await amount.fill('');
    expect(await refusal.count()).toBe(next ? 1 : 0);
  }
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('/quote?') && asked.push(new URL(request.url()).searchParams.get('amount')!));
  await page.locator('[data-form=exchange] [name=from]').selectOption({ index: 0 });
  await page.locator('[data-form=exchange] [name=amount]').pressSequentially('100');
  await expect.poll(() => page.locator('[data-fx-quote]').textContent()).toContain('you receive USD 108.25 · commission EUR 0.60');
  expect(asked).toEqual(['100']);
  await page.locator('[data-form=sending] [name=from]').selectOption({ index: 0 });
  await page.locator('[data-form=sending] [name=to]').fill('member@zunt.example');
  await platform.next({ path: '/marketplace/api/bank/holvant/me/transfers', delay: 500 });
  await page.locator('[data-form=sending] [name=amount]').fill('98765432');
  await page.keyboard.press('Enter');
  await page.keyboard.type('1');
  await expect.poll(() => status(page)).toBe('Your booking of 98765432.00 to member@zunt.example: Not covered by the balance');
  await page.locator('[data-form=sending] [name=amount]').fill('0');
  await page.keyboard.press('Enter');
  // This press is told by its own reason alone.
  expect(await status(page)).toBe('');
  const isPlain = page
    .getByRole('alert')
    .evaluate((line) => getComputedStyle(line).color === getComputedStyle(line.closest('form')!).color);
  expect(await isPlain).toBe(false);
  await platform.next({ path: '/marketplace/api/bank/holvant/me/transfers', delay: 500 });
  await page.locator('[data-form=sending] [name=amount]').fill('5');
  await page.keyboard.press('Enter');
  // The next one begins with its recipient, also where somebody types before the answer.
  await page.keyboard.type('second@');
  await expect.poll(() => page.locator('[data-form=sending] [name=to]').inputValue()).toBe('second@');
  expect(await page.locator('[data-form=exchange] [name=amount]').inputValue()).toBe('100');
  await page.keyboard.type('zunt');
  expect(await page.locator('[data-form=sending] [name=to]').inputValue()).toBe('second@zunt');
  expect(await status(page)).toBe('Your booking of 5.00 to member@zunt.example: Sent.');
});

test('a statement is shown and saved as a PDF, and goes to a new e-mail of the window that opened the bank', async () => {
  const page = await openBank('member@zunt.example');
  await page.getByRole('button', { name: 'PDF' }).click();
  const paper = page.getByRole('dialog', { name: /^Account statement/ });
  await expect.poll(() => paper.locator('.zunt-attachment-meta').textContent()).toBe('PDF · 1 page');
  const [download] = await Promise.all([page.waitForEvent('download'), paper.getByRole('link', { name: 'Download' }).click()]);
  expect(download.suggestedFilename()).toMatch(/^HOLVANT-statement-07-\d{6}-\d\d-\d{4}-\d\d-\d\d\.pdf$/);
  const pdf = readFileSync(await download.path(), 'latin1');
  expect([pdf.startsWith('%PDF-1.4'), pdf.includes('/Width 1785 /Height 2526')]).toEqual([true, true]);

  await page.goto(`${BANK}?from=window&own=1&host=opener`);
  await page.evaluate(() => {
    const channel = new BroadcastChannel('zunt-bank');
    channel.onmessage = ({ data }) => {
      document.title = `${data.subject} ${data.file.name}`;
      channel.postMessage({ source: 'zunt-app', type: 'compose-opened', host: data.host });
    };
  });
  expect(await pressAndHear(page, 'Email')).toBe('Attached to a new email.');
  expect(await page.title()).toMatch(/^Account statement .* HOLVANT-statement-/);
});

test('the office shows the way back to the bank, and a session that ended leaves what was typed', async () => {
  const page = await openBank('member@zunt.example', PHONE);
  await page.getByRole('link', { name: 'Your office' }).click();
  // An open window lies over it, with buttons in the same corner.
  for (const button of ['#contactIncubatorLauncher', '#contactRailContacts', '#contactIncubatorClose']) await page.locator(button).tap();
  await page.getByRole('link', { name: 'Return to your bank' }).click();
  await page.waitForSelector('.bk-account');
  await fillTransfer(page, 'second@zunt.example', '1');
  const cookies = await page.context().cookies();
  await page.context().clearCookies();
  expect(await pressAndHear(page, 'Send')).toBe('Secure user sign-in required');
  expect(await page.getByRole('link', { name: 'Sign in again' }).isVisible()).toBe(true);
  await page.context().addCookies(cookies);
  expect(await pressAndHear(page, 'Send')).toBe('Sent.');
  expect(await page.getByRole('link', { name: 'Sign in again' }).isVisible()).toBe(false);
});

test('in a frame the page around closes and sizes the bank', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/demo/parts');
  const height = await page.evaluate(
    (address) =>
      new Promise<number>((resolve) => {
        addEventListener('message', ({ data }) => data?.source === 'zunt-bank' && data.type === 'height' && resolve(data.height));
        const frame = document.createElement('iframe');
        frame.src = address;
        document.body.replaceChildren(frame);
      }),
    `${BANK}?from=app`,
  );
  expect(height).toBeGreaterThan(100);
  const frame = page.frameLocator('iframe');
  await frame.locator('.bk-account').first().waitFor();
  expect(await frame.locator('[data-close], .bk-logo').evaluateAll((parts) => parts.map((part) => (part as HTMLElement).hidden))).toEqual([
    true,
    true,
  ]);
});

test('on a phone the services stand at the thumb, nothing is wider than the screen, and Back leads to the service before', async () => {
  const page = await openBank('member@zunt.example', PHONE);
  await page.locator('[data-tile=money]').tap();
  await page.locator('[data-form=sending]').waitFor();
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
  await page.locator('[data-tile=portfolio]').tap();
  await page.locator('.sec-own').waitFor();
  // While the status line says nothing, whatever shows under it can be pressed.
  const isReached = (button: Element): boolean => {
    button.scrollIntoView();
    const { x, y } = button.getBoundingClientRect();
    return document.elementFromPoint(x + 9, y + 9) === button;
  };
  expect(await page.getByRole('button', { name: 'Cancel' }).first().evaluate(isReached)).toBe(true);
  // A holding that is pressed leads to its order.
  await page.locator('.sec-own tr', { hasText: 'Tamsel Rail' }).first().tap();
  await expect.poll(() => page.locator('.sec-order').evaluate((order) => order.getBoundingClientRect().top < innerHeight)).toBe(true);
  const back = () => page.evaluate(() => history.back());
  await back();
  await page.locator('[data-form=sending]').waitFor();
  await back();
  await page.locator('.bk-account').first().waitFor();
  expect(new URL(page.url()).pathname).toBe(BANK);
  // A service fills the screen there, and Back leads from it to the till.
  await page.locator('[data-tile=pos]').tap();
  await page.getByRole('button', { name: 'SIM top-up' }).tap();
  await back();
  await page.locator('.pos-panel').waitFor({ state: 'detached' });
  // Far below, its own key leads to the first of the accounts.
  await page.getByRole('button', { name: 'Back to accounts' }).tap();
  await expect
    .poll(() =>
      page
        .locator('.bk-account')
        .first()
        .evaluate((account) => account.getBoundingClientRect().top),
    )
    .toBeGreaterThan(0);
  // In large letters a large balance takes a second line.
  await page.evaluate(() => localStorage.setItem('zunt-text-size', '1.5'));
  await page.reload();
  const balance = page.locator('.bk-account .balance > .number').first();
  await balance.evaluate((figure) => figure.replaceChildren('EUR 123,456,789.00'));
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
});

test('in a small window one press on “Send” pays, whether somebody writes there or not', async () => {
  const page = await openBank('member@zunt.example', { viewport: { width: 640, height: 560 } });
  await page.locator('[data-tile=money]').click();
  const [to, amount] = [page.locator('[data-form=sending] [name=to]'), page.locator('[data-form=sending] [name=amount]')];
  for (const state of ['attached', 'detached'] as const) {
    await to.fill('second@zunt.example');
    await amount.fill('5');
    if (state === 'detached') await amount.blur();
    await page.locator('.is-writing').waitFor({ state });
    await page.evaluate(() => scrollTo(0, 0));
    await page.getByRole('button', { name: 'Send', exact: true }).click({ delay: 200 });
    await expect.poll(() => to.inputValue()).toBe('');
  }
});

test('on a phone the close button of a long window in the bank is not that of the bank itself', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/');
  await page.locator('.rail-item[data-view=finance]').tap();
  const bank = page.frameLocator('iframe[src*="holvant/bank"]');
  await bank.locator('[data-tile=crypto]').tap();
  await bank.getByRole('button', { name: '+ Add currency' }).tap();
  await bank.getByText('50 shown').waitFor();
  // Nor once it was moved up.
  await bank.getByRole('heading', { name: 'Add currency' }).hover();
  await page.mouse.down();
  await page.mouse.move(200, 0);
  await page.mouse.up();
  await bank.getByRole('button', { name: 'Close Add currency' }).tap();
  await expect.poll(() => bank.locator('.cx-window').count()).toBe(0);
  expect(await bank.locator('.cx-dashboard').isVisible()).toBe(true);
});

test('the account in digital assets on a slow line, with large letters, a decimal comma and after the session has ended', async () => {
  const page = await openBank('member@zunt.example', { viewport: { width: 1000, height: 800 } });
  await page.locator('[data-tile=crypto]').click();
  await page.getByRole('button', { name: '+ Add currency' }).click();
  await page.keyboard.type('ava');
  await page.keyboard.press('Enter');
  await page.getByText('1 shown').waitFor();
  await platform.next({ path: '/marketplace/api/xchg/me/crypto/select-asset', method: 'POST', delay: 700 });
  await page.getByRole('button', { name: 'Save AVAX' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Receive AVAX' }).waitFor();
  // They begin at the first one, and nothing is before it.
  await page.getByRole('button', { name: 'Next currencies' }).waitFor();
  expect(await page.getByRole('button', { name: 'Previous currencies' }).count()).toBe(0);
  await page.getByLabel('Exchange amount').fill('0,5');
  await page.keyboard.press('Enter');
  await page.getByText('Enter a positive amount. For 0,5 write 0.5.').waitFor();
  // With large letters a card is larger, too.
  const isWhole = (value: Element): boolean => {
    document.documentElement.style.fontSize = '24px';
    return value.scrollWidth <= value.clientWidth;
  };
  expect(await page.getByText('Book value · EUR 14,980.00').evaluate(isWhole)).toBe(true);

  const cookies = await page.context().cookies();
  await page.context().clearCookies();
  await page.getByRole('button', { name: 'Receive AVAX' }).click();
  await page.getByRole('link', { name: 'Sign in again' }).waitFor();
  await page.context().addCookies(cookies);
  await platform.next({ path: '/marketplace/api/xchg/me/crypto/wallet-address', method: 'POST', delay: 700 });
  await page.getByRole('button', { name: 'Receive AVAX' }).click();
  await expect.poll(() => status(page)).toBe('Loading…');
  await page.getByRole('dialog', { name: 'Receive · Avalanche' }).waitFor();
  expect(await status(page)).toBe('');
});

test('somebody signed in tries the demo, which begins empty, and finds the way back', async () => {
  const page = await openBank('member@zunt.example');
  await page.getByRole('link', { name: 'Try something out first' }).click();
  await page.waitForSelector('.state');
  expect(await pressAndHear(page, 'Open account')).toBe('Account opened.');
  expect(await balances(page)).toEqual(['EUR 0.00']);
  await page.getByRole('link', { name: 'Your own bank' }).click();
  await expect.poll(() => balances(page)).toHaveLength(3);
});

test('staff look at their own bank and try the example, and what lies open in the office stays', async () => {
  const page = await platform.visit('admin@zunt.example', PHONE);
  const headers = { Origin: platform.address, 'X-Zunt-Session': 'admin' };
  const data = { email: 'admin@zunt.example', password: PASSWORD };
  await page.context().request.post(`${platform.address}/auth/sign-in`, { data, headers });
  await page.goto('/?app=1');
  await page.getByRole('button', { name: 'Bank', exact: true }).click();
  const toOwn = page.frameLocator('iframe[src*="/admin/bank"]').getByRole('link', { name: 'Your own bank' });
  const [link, close] = await Promise.all(
    [toOwn, page.getByRole('button', { name: 'Close', exact: true })].map((part) => part.boundingBox()),
  );
  expect(link!.x + link!.width).toBeLessThan(close!.x);
  await toOwn.click();
  const own = page.frameLocator('iframe[src*="/marketplace/hall/holvant/bank"]');
  await own.getByRole('link', { name: 'Try something out first' }).click();
  await own.getByText('Demo visitor').waitFor();
  expect(new URL(page.url()).search).toBe('?app=1');
});

test('staff find the book in order, and what they take is what members are told', async () => {
  const page = await platform.visit(undefined, { viewport: { width: 1280, height: 720 } });
  const headers = { Origin: platform.address, 'X-Zunt-Session': 'admin' };
  await page
    .context()
    .request.post(`${platform.address}/auth/sign-in`, { data: { email: 'admin@zunt.example', password: PASSWORD }, headers });
  await page.goto('/admin/bank/holvant');
  const aiko = page.getByRole('row', { name: 'Aiko Tanaka' });
  const isCut = (parts: Element[]): boolean => parts.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
  await aiko.getByRole('button', { name: 'Block', exact: true }).click();
  expect(await page.locator('.bk-customers').evaluateAll(isCut)).toBe(false);
  await page.keyboard.type('Call us\n');
  const unblock = aiko.getByRole('button', { name: 'Unblock' });
  await expect.poll(() => unblock.isEnabled()).toBe(true);
  // Another Enter takes nothing back.
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe('Aiko Tanaka');
  // Whoever looks for it sees it.
  const isSeen = (button: Element): boolean => {
    const { x, y, width } = button.getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + 5) === button;
  };
  expect(await unblock.evaluate(isSeen)).toBe(true);
  await unblock.click();
  await expect.poll(() => status(page)).toBe('Unblocked.');
  await page.getByRole('searchbox').fill('berg');
  await page.getByRole('button', { name: 'Anna Berg' }).click();
  await page.locator('.bk-account').first().click();
  await page.locator('.bk-statement .undo').first().waitFor();
  // Wide enough for words, beside who booked it and the way to take it back.
  expect((await page.locator('.bk-statement .text').first().boundingBox())!.width).toBeGreaterThan(200);
  expect(await page.locator('.bk-pair input, .bk-customers').evaluateAll(isCut)).toBe(false);
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.locator('[data-tile=holdings]').click();
  await page.getByRole('button', { name: '+ Add holding' }).click();
  await page.keyboard.type('Gold in the vault');
  await page.locator('[data-tile=treasury]').click();
  const quantity = page.locator('[data-form=journals] [name=amount]');
  await page.getByText('Book asset quantities').click();
  await quantity.fill('5');
  await page.reload();
  await page.locator('[data-tile=treasury]').click();
  // What was about to be booked went with its window.
  await page.getByText('Book asset quantities').click();
  expect(await quantity.inputValue()).toBe('');
  await page.locator('[data-tile=holdings]').click();
  await page.getByRole('button', { name: '+ Add holding' }).click();
  await expect.poll(() => page.locator('[data-form=holding] [name=name]').inputValue()).toBe('Gold in the vault');
  // What somebody still writes in its note as it goes out stays there.
  await platform.next({ path: '/admin/api/bank/holvant/holdings', delay: 500 });
  await page.locator('[data-form=holding] [name=note]').fill('In');
  await page.keyboard.type('\n Graz');
  await expect.poll(() => page.locator('[data-form=holding] [name=name]').inputValue()).toBe('');
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.locator('[data-tile=ledger]').click();
  await expect.poll(() => page.locator('.bk-check').textContent()).toContain('each in order');
  await page.getByLabel('Transfers fixed').fill('0.20');
  expect(await pressAndHear(page, 'Save fees')).toBe('Fees saved.');
  expect(await accessibilityFindings(page)).toEqual([]);
  const member = await openBank('third@zunt.example');
  // A screen reads the bank anew as it opens.
  await Promise.all([member.waitForResponse(/\/me$/), fillTransfer(member, 'second@zunt.example', '10')]);
  expect(await member.locator('[data-fee-note=transfer]').textContent()).toBe('Fee: 0.20');
  // A fee that changes after it was shown is asked about.
  await page.getByLabel('Transfers fixed').fill('9');
  expect(await pressAndHear(page, 'Save fees')).toBe('Fees saved.');
  expect(await pressAndHear(member, 'Send')).toBe('The fee is now EUR 9.00, not EUR 0.20. Press again if you agree.');
  await expect.poll(() => member.locator('[data-fee-note=transfer]').textContent()).toBe('Fee: 9.00');
  expect(await pressAndHear(member, 'Send')).toBe('Sent.');
});

test('of a card’s two limits only the one that was changed is saved', async () => {
  const [phone, computer] = [await openBank('member@zunt.example'), await openBank('member@zunt.example')];
  const limit = (page: Page, name: string) => page.locator(`[data-form^=limits] [name=${name}]`).first();
  for (const page of [phone, computer]) await limit(page, 'daily').waitFor();
  await limit(phone, 'daily').fill('300');
  expect(await pressAndHear(phone, 'Save limits')).toBe('Limits saved.');
  await limit(computer, 'monthly').fill('7000');
  expect(await pressAndHear(computer, 'Save limits')).toBe('Limits saved.');
  expect([await limit(computer, 'daily').inputValue(), await limit(computer, 'monthly').inputValue()]).toEqual(['300.00', '7,000.00']);
});

test('a card shows the design that was chosen for it, and an order begins with the exchange’s draft', async () => {
  const page = await openBank('member@zunt.example');
  await page.getByRole('button', { name: 'Card composer' }).first().click();
  const suite = page.frameLocator('iframe[src*="card-suite"]');
  await suite.getByText('Harbour').click();
  await suite.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => page.locator('.bk-card .card-face').first().getAttribute('data-design')).toBe('harbour');

  await page.goto('/exchange/trade?symbol=OSTR&side=SELL&quantity=3&price=90.50');
  const order = page.locator('.sec-order');
  expect(await Promise.all(['security', 'qty', 'price'].map((name) => order.locator(`[name=${name}]`).inputValue()))).toEqual([
    'OSTR',
    '3',
    '90.50',
  ]);
  expect(await order.locator('.primary').textContent()).toBe('SELL');

  // What the broker says to it has room beside it.
  await order.getByRole('button', { name: 'SELL' }).click();
  await page.getByText('With the broker').waitFor();
  const staff = await platform.visit('admin@zunt.example');
  const reason = 'This price is so far from the market that nobody would buy at it: please ask for less, or wait.';
  const rejection = { data: { reason, requestId: 'rejected' }, headers: { Origin: platform.address } };
  expect((await staff.request.post('/admin/api/xchg/tickets/1/reject', rejection)).status()).toBe(200);
  await page.reload();
  const tickets = page.locator('.sec-table', { hasText: reason });
  expect(await tickets.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);

  // Whoever types an ISIN goes past others in the list.
  await order.getByLabel('Security').focus();
  await page.keyboard.type('ZZ0004418850');
  expect(await order.getByLabel('Security').inputValue()).toBe('LNTN');
});

test('staff who choose by the arrow keys stay where they are, also when an answer comes late', async () => {
  const page = await platform.visit('admin@zunt.example');
  await page.goto('/admin/bank/holvant');
  await page.locator('[data-tile=portfolio]').click();
  const definition = page.locator('.sec-definition');
  const keyboard = () =>
    page.evaluate(() => (document.activeElement as HTMLInputElement).name || document.activeElement!.textContent.slice(0, 20));
  await definition.getByLabel('Fixed income').focus();
  for (const key of ['ArrowDown', 'ArrowDown']) await page.keyboard.press(key);
  expect(await definition.getByLabel('Digital asset').isChecked()).toBe(true);
  const typed = { name: 'Arrow token', symbol: 'ARRW', issuer: 'Lantern', units: '100', refPrice: '1' };
  for (const [name, value] of Object.entries(typed)) await definition.locator(`[name=${name}]`).fill(value);
  await platform.next({ path: '/admin/api/xchg/house', method: 'POST', delay: 1500 });
  await definition.getByRole('button', { name: 'Commit & list' }).click();
  await definition.getByLabel('Kind').focus();
  for (const key of ['ArrowDown', 'ArrowDown']) await page.keyboard.press(key);
  await expect.poll(() => definition.locator('[name=name]').inputValue()).toBe('');
  expect([await definition.getByLabel('Kind').inputValue(), await keyboard()]).toEqual(['commodity', 'kind']);

  await page.locator('[data-tile=crypto]').click();
  await page.getByLabel('Account wallet').focus();
  await platform.next({ path: '/admin/api/xchg/crypto/accounts', count: 2, delay: 1000 });
  for (const key of ['ArrowDown', 'ArrowDown', 'Tab', 'Tab']) await page.keyboard.press(key);
  await page.getByText('Account: ZC-').waitFor();
  expect([await page.getByLabel('Account wallet').inputValue(), await keyboard()]).toEqual(['seller', 'Connect MetaMask']);

  // What they look up stands for its network too.
  await page.getByLabel('Select digital asset').selectOption({ label: 'ETH · Ethereum' });
  await page.getByRole('button', { name: 'Receive ETH', exact: true }).click();
  await page.getByRole('dialog', { name: 'Receive · Ethereum' }).waitFor();
});

test('whoever was at the till in the back office finds the customers as they were', async () => {
  const page = await platform.visit('admin@zunt.example');
  await page.goto('/admin/bank/holvant');
  await page.locator('[data-tile=pos]').click();
  await page.locator('.pos-till').waitFor();
  // On a tablet and a laptop, too, what a key says stands on it.
  const isCut = (keys: Element[]): boolean => keys.some((key) => key.scrollWidth > key.clientWidth);
  for (const width of [1112, 1366]) {
    await page.setViewportSize({ width, height: 768 });
    expect(await page.locator('.pos-keys > button').evaluateAll(isCut)).toBe(false);
  }
  await page.locator('[data-tile=accounts]').click();
  await page.locator('.bk-customer-list td').first().waitFor();
  const displays = await page.locator('.bk-customer-list td').evaluateAll((cells) => cells.map((cell) => getComputedStyle(cell).display));
  expect(new Set(displays)).toEqual(new Set(['table-cell']));
  await page.locator('[data-tile=pos]').click();
  const addCurrency = page.getByRole('button', { name: 'Add payment currency from top 50' });
  await addCurrency.press('Enter');
  expect(await page.getByRole('radio', { name: 'BTC' }).evaluate((choice) => choice === document.activeElement)).toBe(true);
  await addCurrency.click();
  await page.keyboard.type('0x7');
  expect(await page.getByLabel('Receiving wallet address').inputValue()).toBe('0x7');
  const till = page.locator('[data-pos-field=amount]');
  await till.fill('4');
  // The next one stands there whole that is typed meanwhile, and not behind one before.
  await platform.next({ path: '/admin/api/gateway/pos', method: 'POST', delay: 1500 });
  await page.keyboard.type('\n12\n34');
  await expect.poll(() => till.inputValue()).toBe('34');
  await till.fill('20');
  // Its accounts are still on their way.
  await platform.next({ path: '/marketplace/api/bank/holvant/me', delay: 500 });
  await page.getByRole('button', { name: 'Send money' }).click();
  await page.keyboard.type('7\n.0');
  const amount = page.locator('.pos-panel [name=amount]:focus');
  await amount.waitFor();
  await page.keyboard.type('5');
  expect(await amount.inputValue()).toBe('.05');
  await page.getByRole('button', { name: 'ZUNT Greens' }).click();
  await amount.press('Enter');
  await page.getByRole('button', { name: 'Open own token ledger' }).click();
  await page.getByRole('heading', { name: 'CRYPTO ADMINISTRATION' }).waitFor();
});
