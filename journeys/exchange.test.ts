// The trading screen: people watch, trade, pay and list securities.
import type { Page, Route } from 'playwright';
import { expect, test } from 'vitest';
import { PASSWORD, PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const SCREEN = '/exchange/market';

async function open(email?: string, path = SCREEN): Promise<Page> {
  const page = await platform.visit(email);
  await page.goto(path);
  await page.locator('#summary > div').first().waitFor();
  return page;
}

test('a security is found by its ISIN and chosen, and only then does the address name it', async () => {
  const page = await open();
  expect([await page.locator('#xcSymbol').textContent(), new URL(page.url()).search]).toEqual(['OSTR', '']);
  await page.fill('#xcSearch', 'zz0004418843');
  await expect.poll(() => page.locator('.xc-security').count()).toBe(1);
  await page.click('.xc-security');
  await expect.poll(() => page.locator('#xcIName').textContent()).toContain('Velasund Tidal');
  expect(new URL(page.url()).search).toBe('?symbol=VELA');
  // A green bond stands before it.
  await page.fill('#xcSearch', 'green');
  await page.press('#xcSearch', 'Enter');
  await expect.poll(() => page.locator('#xcSymbol').textContent()).toBe('GREEN');
  await page.fill('#xcSearch', 'nowhere');
  await expect.poll(() => page.locator('#xcNoList').textContent()).toBe('Nothing found.');
  const lost = await open(undefined, `${SCREEN}?symbol=GONE`);
  await expect.poll(() => lost.locator('#xcSymbol').textContent()).toBe('OSTR');
});

test('a pressed price lands in the ticket although the book changes meanwhile, and the order is filled once', async () => {
  const page = await open('second@zunt.example', `${SCREEN}?symbol=HLVT`);
  const best = page.locator('#xcAsks > .xc-level').last();
  const price = (await best.locator('span').first().textContent())!;
  const { x, y, width } = (await best.boundingBox())!;
  await page.mouse.move(x + width / 2, y + 8);
  await page.mouse.down();
  // Somebody's new offer would move every price by a row.
  const other = await platform.visit('seller@zunt.example');
  const offer = { symbol: 'HLVT', side: 'sell', type: 'limit', price: (Number(price) - 0.1).toFixed(2), qty: '7' };
  const placed = await other.request.post('/marketplace/api/xchg/me/orders', { data: offer, headers: { Origin: platform.address } });
  expect((await placed.json()).status).toBe('open');
  await page.waitForResponse(/markets\/HLVT/);
  await page.waitForResponse(/markets\/HLVT/);
  await page.mouse.up();
  await expect.poll(() => page.inputValue('#xcPrice')).toBe(price);
  await expect.poll(() => page.locator('#xcAsks').textContent()).toContain(Number(offer.price).toFixed(2));

  const said = () => page.locator('#xcTicketMsg').textContent();
  for (const another of [() => page.click('[data-side=sell]'), () => page.fill('#xcQty', '5')]) {
    await page.click('[data-side=buy]');
    await page.fill('#xcQty', '999999');
    await page.click('#xcSubmit');
    await expect.poll(said).toContain('Not covered');
    await another();
    expect(await said()).toBe('');
  }
  await platform.next({ path: '/marketplace/api/xchg/me/orders', drop: true });
  await page.click('#xcSubmit');
  // The answer is lost, and the account tells.
  await expect.poll(said).toBe('Filled: 5 HLVT');
  expect(await page.inputValue('#xcQty')).toBe('');
  await page.click('[data-go=portfolio]');
  await expect.poll(() => page.locator('[data-pane=positions] tr[data-key=HLVT]').textContent()).toContain('65');
});

test('an order that was placed and cancelled can be placed again, although its answer was lost', async () => {
  const page = await open('third@zunt.example', `${SCREEN}?symbol=CITY`);
  await page.click('[data-tab=positions]');
  await page.fill('#xcMoneyAmount', '200');
  await page.click('#xcMoney button');
  await expect.poll(() => page.locator('#xcMoneyMsg').textContent()).toContain('Paid into');
  await page.click('[data-tab=orders]');
  const order = page.locator('[data-pane=orders] tr', { hasText: 'CITY' }).first();
  await platform.next({ path: '/marketplace/api/xchg/me/orders', drop: true });
  for (const time of ['first', 'second']) {
    await page.fill('#xcPrice', '1');
    await page.fill('#xcQty', '3');
    await page.click('#xcSubmit');
    await expect.poll(() => page.locator('#xcTicketMsg').textContent(), { message: time }).toBe('In the book');
    await order.getByRole('button', { name: /^Cancel/ }).click();
    await expect.poll(() => order.textContent()).toContain('cancelled');
  }
});

test('an order typed before somebody else signed in beside the page is not placed for them, and waits for its own person', async () => {
  const page = await open('member@zunt.example', `${SCREEN}?symbol=HLVT`);
  const signIn = async (email: string): Promise<void> => {
    await page.request.post('/auth/sign-in', { data: { email, password: PASSWORD }, headers: { Origin: platform.address } });
  };
  const account = async (): Promise<string> => (await page.request.get('/marketplace/api/xchg/me')).text();
  await page.fill('#xcPrice', '1');
  await page.fill('#xcQty', '5');
  await signIn('second@zunt.example');
  const before = await account();
  await page.click('#xcSubmit');
  await page.getByRole('button', { name: 'Keep this page' }).click();
  expect(await account()).toBe(before);
  await signIn('member@zunt.example');
  await page.click('#xcSubmit');
  await expect.poll(() => page.locator('#xcTicketMsg').textContent()).toContain('In the book');
});

test('an order whose answer is lost for good is told of after a reload, and not bought twice', async () => {
  const page = await open('second@zunt.example', `${SCREEN}?symbol=HLVT`);
  const owned = page.locator('[data-pane=positions] tr[data-key=HLVT] td').nth(2);
  await page.click('[data-tab=positions]');
  const before = Number(await owned.textContent());
  await page.selectOption('#xcType', 'market');
  await page.fill('#xcQty', '2');
  await page.route('**/xchg/me', (route) => route.abort());
  await platform.next({ path: '/marketplace/api/xchg/me/orders', count: 3, drop: true });
  await page.click('#xcSubmit');
  await expect.poll(() => page.locator('#xcTicketMsg').textContent(), { timeout: 10_000 }).toContain('could not be reached');
  await page.unroute('**/xchg/me');
  await page.reload();
  await expect.poll(() => page.locator('#xcTicketMsg').textContent()).toBe('Your order to buy 2 HLVT reached the exchange. Filled: 2 HLVT');
  await page.click('[data-tab=positions]');
  expect(Number(await owned.textContent())).toBe(before + 2);
  // Who orders the same now is told once more, and means another.
  await page.selectOption('#xcType', 'market');
  await page.fill('#xcQty', '2');
  await page.click('#xcSubmit');
  await expect
    .poll(() => page.locator('#xcTicketMsg').textContent())
    .toContain('Filled: 2 HLVT. What stands here now was not sent: press again to send it as well.');
  await page.click('#xcSubmit');
  await expect.poll(() => page.locator('#xcTicketMsg').textContent()).toBe('Filled: 2 HLVT');
  await expect.poll(async () => Number(await owned.textContent())).toBe(before + 4);
});

test('another order waits until its sender knows that the one without an answer arrived', async () => {
  const page = await open('third@zunt.example', `${SCREEN}?symbol=CITY`);
  const said = () => page.locator('#xcTicketMsg').textContent();
  await page.fill('#xcPrice', '1');
  await page.fill('#xcQty', '2');
  await page.route('**/xchg/me', (route) => route.abort());
  await platform.next({ path: '/marketplace/api/xchg/me/orders', count: 3, drop: true });
  await page.click('#xcSubmit');
  await expect.poll(said, { timeout: 10_000 }).toContain('could not be reached');
  await page.fill('#xcQty', '3');
  await page.click('#xcSubmit');
  await expect.poll(said).toContain('could not be reached');
  await page.unroute('**/xchg/me');
  await page.click('#xcSubmit');
  const both =
    'Your order to buy 2 CITY reached the exchange. In the book. What stands here now was not sent: press again to send it as well.';
  await expect.poll(said).toBe(both);
  expect(await page.inputValue('#xcQty')).toBe('3');
  await page.click('#xcSubmit');
  await expect.poll(said).toBe('In the book');

  // Beside the next order, too, a late answer speaks of its own.
  await page.fill('#xcQty', '4');
  await platform.next({ path: '/marketplace/api/xchg/me/orders', delay: 500 });
  await page.click('#xcSubmit');
  await page.fill('#xcQty', '5');
  await expect.poll(said).toBe('BUY 4 CITY: In the book');
});

test('an open order is cancelled while the account is drawn again, and another window shows it', async () => {
  const page = await open('member@zunt.example');
  const beside = await page.context().newPage();
  // It asks for nothing by itself.
  await beside.addInitScript(() => Object.assign(window, { setInterval: () => 0 }));
  await beside.goto(SCREEN);
  const orderOn = (one: Page) => one.locator('[data-pane=orders] tr', { hasText: 'CITY' });
  await orderOn(beside).getByRole('button').waitFor();
  await orderOn(page).getByRole('button').click();
  for (const window of [page, beside]) await expect.poll(() => orderOn(window).textContent()).toContain('cancelled');
});

test('a payment keeps its id through a lost answer, and takes a new one after a refusal', async () => {
  const page = await open('member@zunt.example');
  await page.click('[data-tab=positions]');
  // On a laptop an account's whole balance has room, too.
  await page.setViewportSize({ width: 1280, height: 720 });
  expect((await page.locator('#xcMoneyAccount').boundingBox())!.width).toBeGreaterThan(320);
  const ids: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('/deposits')) ids.push(request.postDataJSON().requestId);
  });
  const pay = async (message: string): Promise<void> => {
    await page.click('#xcMoney button');
    await expect.poll(() => page.locator('#xcMoneyMsg').textContent()).toBe(message);
  };
  await page.fill('#xcMoneyAmount', '10');
  await platform.next({ path: '/marketplace/api/xchg/me/deposits', status: 500, body: { error: 'Later' } });
  await pay('Later');
  await pay('Paid into the trading wallet.');
  await page.fill('#xcMoneyAmount', '1,50');
  await pay('Enter an amount such as 250.00. For 1,50 write 1.50.');
  await page.evaluate(() => document.querySelector('#xcMoneyMsg')!.replaceChildren());
  await pay('Enter an amount such as 250.00. For 1,50 write 1.50.');
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2, 3]);
  await page.fill('#xcMoneyAmount', '10');
  await platform.next({ path: '/marketplace/api/xchg/me/deposits', delay: 500 });
  // What is typed after it is the next amount.
  await page.keyboard.type('\n20');
  await expect.poll(() => page.locator('#xcMoneyMsg').textContent()).toBe('Your payment of 10: Paid into the trading wallet.');
  expect(await page.inputValue('#xcMoneyAmount')).toBe('20');
  await platform.next({ path: '/marketplace/api/xchg/me/deposits', delay: 500 });
  await page.click('#xcMoney button');
  await page.click('#xcMoneyAmount');
  await page.keyboard.type('5');
  expect(await page.inputValue('#xcMoneyAmount')).toBe('5');
});

test('of a double press on Pay the second half goes, and the words stay', async () => {
  const page = await platform.visit('member@zunt.example', { canDoublePress: true });
  await page.goto(SCREEN);
  await page.click('[data-tab=positions]');
  await page.fill('#xcMoneyAmount', '10');
  await page.locator('#xcMoney button').scrollIntoViewIfNeeded();
  const { x, y } = (await page.locator('#xcMoney button').boundingBox())!;
  let sent = 0;
  page.on('request', (request) => {
    sent += Number(request.url().endsWith('/deposits'));
  });
  for (const _ of ['first', 'second']) await page.mouse.click(x + 9, y + 9);
  await expect.poll(() => page.locator('#xcMoneyMsg').textContent()).toBe('Paid into the trading wallet.');
  expect(sent).toBe(1);
});

test('two people bring a security from its draft to trading; what is typed outlasts every redraw', async () => {
  const anna = await open('member@zunt.example');
  await anna.click('[data-go=list]');
  await anna.fill('#xcComposer textarea', 'Still to be read');
  await anna.getByRole('button', { name: '+ Share' }).click();
  await anna.locator('#xl-symbol:focus').waitFor();
  const values = { symbol: 'acme', name: 'Acme Lamps', units: '1000', refPrice: '20', issuer: 'Acme' };
  const said = anna.locator('.xc-editor > .xc-message');
  const save = anna.getByRole('button', { name: 'Save', exact: true });
  // What is written while the sheet is on its way is not saved with it.
  const writeOn = async (route: Route) => {
    await anna.fill('#xl-name', 'Acme');
    await route.continue();
  };
  await anna.route('**/xchg/listings/*', writeOn, { times: 1 });
  await save.click();
  await expect.poll(() => save.isEnabled()).toBe(true);
  expect(await said.textContent()).toBe('');
  // Where the button is the last line in sight, the answer comes into sight below it.
  await save.evaluate((button) => button.scrollIntoView({ block: 'end' }));
  await save.click();
  await expect.poll(() => said.textContent()).toBe('Saved.');
  expect(await said.evaluate((line) => line.getBoundingClientRect().bottom <= innerHeight)).toBe(true);
  for (const [key, value] of Object.entries(values)) await anna.fill(`#xl-${key}`, value);
  await anna.selectOption('#xl-domicile', 'Austria');
  expect(await said.textContent()).toBe('');
  await anna.click('[data-tab=orders]');
  await Promise.all([anna.waitForResponse(/xchg\/listings/), anna.click('[data-tab=list]')]);
  expect([await anna.inputValue('#xl-name'), await anna.inputValue('#xcComposer textarea')]).toEqual(['Acme Lamps', 'Still to be read']);
  // It stays with its sheet while another one is open, and through a reload.
  await anna.getByRole('button', { name: 'Close', exact: true }).press('Enter');
  // Whoever closes it by keys goes on at its row.
  await anna.locator('#xcListings [data-do=open]:focus').waitFor();
  await anna.reload();
  await anna.click('[data-tab=list]');
  expect(await anna.inputValue('#xcComposer textarea')).toBe('Still to be read');
  await anna
    .getByRole('button', { name: /^Open listing/ })
    .first()
    .click();
  expect(await anna.inputValue('#xl-name')).toBe('Acme Lamps');
  // Whoever comes from their company is led to its sheet.
  await anna.goto(`${SCREEN}?tab=list&listing=${await anna.locator('.xc-editor').getAttribute('data-record')}`);
  await anna.locator('#xl-name').waitFor();
  await platform.next({ path: '/marketplace/api/xchg/listings/*', delay: 400, count: 2 });
  await anna.getByRole('button', { name: 'Submit for legal review' }).click();
  // What goes to counsel takes no more words.
  expect(await anna.locator('.xc-listing').getAttribute('inert')).toBe('');
  await expect.poll(() => anna.locator('.xc-editor .xc-status').first().textContent()).toBe('With counsel');
  await expect.poll(() => said.textContent()).toBe('Sent to legal review.');
  expect([await anna.inputValue('#xl-symbol'), await anna.isDisabled('#xl-symbol')]).toEqual(['ACME', true]);

  const jonas = await open('second@zunt.example');
  await jonas.click('[data-tab=review]');
  await jonas
    .locator('#xcReview')
    .getByRole('button', { name: /^Open listing/ })
    .click();
  // Counsel's words stay too, until they decide.
  await jonas.getByLabel('Note to the record keeper').fill('Read it all');
  await jonas.reload();
  await jonas.click('[data-tab=review]');
  await jonas
    .locator('#xcReview')
    .getByRole('button', { name: /^Open listing/ })
    .click();
  expect(await jonas.getByLabel('Note to the record keeper').inputValue()).toBe('Read it all');
  // In a low window the list stands above the sheet, which goes with their decision.
  await jonas.setViewportSize({ width: 900, height: 600 });
  await jonas.getByRole('button', { name: 'Green light' }).click();
  const left = jonas.getByText('Nothing to review.');
  await expect.poll(() => left.evaluate((line) => line.getBoundingClientRect().top > 0)).toBe(true);

  await Promise.all([anna.waitForResponse(/xchg\/listings/), anna.click('[data-tab=list]')]);
  await anna.getByRole('button', { name: 'Go live' }).waitFor();
  expect(await said.textContent()).toBe('');
  await anna.getByRole('button', { name: 'Go live' }).click();
  await expect.poll(() => said.textContent()).toBe('Live on ZUNT XCHG.');
  await expect.poll(() => anna.locator('#xcList').textContent()).toContain('Acme Lamps');
});

test('a window on the desk that went on to another security shows the one that is asked for again', async () => {
  const page = await platform.visit('member@zunt.example');
  const draft = { data: { kind: 'share', requestId: 'asked-again' }, headers: { Origin: platform.address } };
  const { open: listing } = await (await page.request.post('/marketplace/api/xchg/listings', draft)).json();
  await page.goto('/office');
  const address = `/exchange/market?symbol=LNTN&tab=list&listing=${listing}`;
  const ask = () => page.evaluate((asked) => void window.zuntDesktopWindow!(asked, { name: 'trading' }), address);
  const market = page.frameLocator('iframe[src*="symbol=LNTN"]');
  const shown = async () => [
    await market.locator('#xcSubmit').textContent(),
    await market.getByRole('tab', { selected: true }).textContent(),
  ];
  await ask();
  await market.locator('#xcTape [data-symbol=OSTR]').click();
  // It also loads again, such as after a sign-in.
  const frame = page.frame({ url: /symbol=OSTR/ })!;
  await frame.goto(frame.url());
  await market.getByRole('tab', { name: 'Orders' }).click();
  await expect.poll(shown).toEqual(['BUY OSTR', 'Orders']);
  await ask();
  await expect.poll(shown).toEqual(['BUY LNTN', 'List a security']);
  await expect.poll(() => market.locator('.xc-editor').evaluate((sheet) => sheet.getBoundingClientRect().top)).toBeLessThan(200);
});

test('when the session ends the way back in shows, and leads back here', async () => {
  const page = await open('third@zunt.example', `${SCREEN}?symbol=CITY`);
  await expect.poll(() => page.isHidden('#xcSignIn')).toBe(true);
  await page.context().clearCookies();
  await page.fill('#xcQty', '1');
  await page.fill('#xcPrice', '90');
  await page.click('#xcSubmit');
  await page.locator('[data-pane=orders]').getByRole('button', { name: 'Login' }).waitFor();
  await page.click('#xcSignIn');
  await page.waitForURL(/\/register\?next=%2Fexchange%2Fmarket%3Fsymbol%3DCITY#login$/);

  await page.goto('/exchange?window=1');
  await page.getByRole('button', { name: 'Buy' }).click();
  await page.waitForURL(/\/register\?next=%2Fexchange%3Fwindow%3D1#register$/);
});

test('what the bond pays is read whole on a phone, and its tables on paper of any width', async () => {
  const page = await platform.visit(undefined, PHONE);
  await page.goto('/exchange#financials');
  await page.getByLabel('Amount in dollars').fill('25000000');
  await expect.poll(() => page.locator('#exYieldTotal').textContent()).toBe('$6,562,500');
  const isCut = ({ scrollWidth, clientWidth }: Element): boolean => scrollWidth > clientWidth;
  for (const figure of await page.locator('.ex-yield dd').all()) expect(await figure.evaluate(isCut)).toBe(false);

  // What fills the screen goes by Back, and the page stays.
  await page.getByRole('button', { name: 'Large' }).tap();
  await page.goBack();
  await expect.poll(() => page.getByRole('button', { name: 'Small' }).getAttribute('aria-pressed')).toBe('true');
  await page.getByRole('tab', { name: 'Risks' }).tap();
  await page.goBack();
  await expect.poll(() => page.getByRole('tab', { selected: true }).textContent()).toBe('Financials');

  await page.setViewportSize({ width: 1050, height: 700 });
  await page.emulateMedia({ media: 'print' });
  const printed = page.evaluate(
    () =>
      new Promise((show) => {
        window.print = () => {
          const { scrollWidth, clientWidth } = document.querySelector('.ex-print-target > .ex-scroll')!;
          show(scrollWidth - clientWidth);
        };
      }),
  );
  await page.getByRole('button', { name: 'Print' }).first().click();
  expect(await printed).toBe(0);
});

test('on a phone a chosen security brings its ticket, and the number pad’s comma is a point', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto(SCREEN);
  const topOf = (part: string): Promise<number> => page.locator(part).evaluate((area) => Math.round(area.getBoundingClientRect().top));
  await page.locator('#world').scrollIntoViewIfNeeded();
  await page.tap('.xc-call-list');
  await page.tap('#xcList [data-symbol=LNTN]');
  await expect.poll(() => page.locator('#xcSubmit').textContent()).toBe('BUY LNTN');
  await expect.poll(() => topOf('#trade')).toBe(64);
  // The list has closed, and a phone that loads the page again shows the same one.
  await expect.poll(() => page.evaluate(() => [history.state?.zuntSteps, location.search])).toEqual([undefined, '?symbol=LNTN']);
  await page.locator('#xcPrice').pressSequentially('46,5');
  await page.locator('#xcQty').pressSequentially('2');
  await expect.poll(() => page.locator('#xcEstimate').textContent()).toBe('≈ 93.00 EUR');
  expect([await page.inputValue('#xcPrice'), await page.locator('#xcSecurities').isVisible()]).toEqual(['46.5', false]);
  // A bond's price has a longer name.
  await page.tap('#xcTape [data-symbol=VELA29]');
  await expect.poll(() => page.locator('#xcPriceLabel').textContent()).toBe('Price in % of nominal');
  const tops = await page
    .locator('.xc-fields')
    .evaluate((fields) => [...fields.querySelectorAll('input, select')].map((field) => field.getBoundingClientRect().top));
  expect(new Set(tops).size).toBe(1);
  await page.tap('[data-go=portfolio]');
  // Right below the bar: in a low window of the desk the rest would be out of sight. It stays there whatever its tabs show.
  await expect.poll(() => topOf('#portfolio')).toBe(64);
  for (const tab of ['fills', 'positions']) await page.tap(`[data-tab=${tab}]`);
  await expect.poll(() => topOf('#portfolio')).toBe(64);
  expect(await page.locator('#xcTabs').evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  // Pressed among the positions it leads back to its ticket, though it is selected already.
  await page.locator('[data-pane=positions]').getByRole('button', { name: 'VELA29', exact: true }).tap();
  await expect.poll(() => page.evaluate(() => document.querySelector('#trade')!.getBoundingClientRect().top)).toBeGreaterThan(0);

  // Each Back leads to the place before.
  const chosen = page.getByRole('tab', { selected: true });
  await page.tap('[data-tab=list]');
  await page.getByRole('button', { name: '+ Share' }).tap();
  await page.locator('.xc-editor').waitFor();
  await page.goBack();
  await expect.poll(() => page.locator('.xc-editor').count()).toBe(0);
  expect(await chosen.textContent()).toBe('List a security');
  await page.goBack();
  await expect.poll(() => chosen.textContent()).toBe('Positions');
  // Loaded again, the page goes back over these steps to an address from before.
  await page.tap('#xcTape [data-symbol=HLVT]');
  await page.reload();
  await expect.poll(() => page.evaluate(() => [history.state?.zuntSteps, location.search])).toEqual([undefined, '?symbol=HLVT']);
});
