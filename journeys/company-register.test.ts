import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { GREEN_SETTINGS } from '../platform/server/green-certificates/settings.ts';
import { accessibilityFindings } from './accessibility.ts';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const REGISTER = '/exchange/register';
const COMPANIES = '/marketplace/api/corporate';
const APPLICATIONS = `${COMPANIES}/applications`;
const LISTINGS = '/marketplace/api/xchg/listings';

async function open(page: Page, address = REGISTER): Promise<Page> {
  await page.goto(address);
  await page.locator('.xr-box').first().waitFor();
  await expect.poll(() => page.locator('[data-unfinished]').count()).toBe(0);
  return page;
}
const member = async (email = 'member@zunt.example'): Promise<Page> => open(await platform.visit(email));
const sheet = (page: Page, name: string) => page.locator('.xr-sheet', { hasText: name });
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
const status = (page: Page) => page.locator('.register-top .xr-drafts > p').textContent();
/** What those who hear the page are told. */
const announced = (page: Page) => page.locator('p.visually-hidden[role=status]').allTextContents();
const SAVED = /^(Secured on server|Recovered saved registration) · /;
/** Where the open box says what happens. */
const said = (page: Page) => page.locator('.xr-box:visible > .xr-msg').textContent();
/** Requests to an address wait until the function given back is called. */
async function hold(page: Page, address: string): Promise<() => void> {
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route(address, (route) => isAnswered.then(() => route.continue()));
  return answer;
}
const value = (page: Page, name: string) => page.locator(`[name=${name}]`).inputValue();

test('what is typed is there again after a lost line and a reload, and each of two windows keeps its own', async () => {
  const page = await member();
  await sheet(page, 'Company').click();
  await platform.next({ path: '/exchange/register/drafts', count: 2, status: 503 });
  await page.locator('[name=issuer]').fill('Velasund');
  await expect.poll(() => status(page)).toMatch(/Recovery copy kept on this device\.$/);
  await expect.poll(() => announced(page)).toEqual([await status(page)]);
  const invitation = page.getByRole('dialog').getByLabel('Message');
  await press(page, 'Invite');
  await invitation.fill('Marta, this is where we begin.');
  await open(page);
  await press(page, 'Invite');
  expect(await invitation.inputValue()).toBe('Marta, this is where we begin.');
  await page.keyboard.press('Escape');
  expect(await value(page, 'issuer')).toBe('Velasund');
  expect(await sheet(page, 'Company').textContent()).toContain('Velasund');
  await expect.poll(() => status(page)).toMatch(SAVED);
  expect(await announced(page)).toEqual([]);

  // Another window of the device follows; another device finds out once it saves.
  const beside = await open(await page.context().newPage());
  const elsewhere = await member();
  await sheet(page, 'Company').click();
  await page.locator('[name=issuer]').fill('Velasund Tidal');
  await expect.poll(() => value(beside, 'issuer')).toBe('Velasund Tidal');
  await expect.poll(() => status(page)).toMatch(SAVED);
  await sheet(elsewhere, 'Company').click();
  await elsewhere.locator('[name=issuer]').fill('Velasund Win');
  const recover = elsewhere.getByRole('button', { name: 'Save my recovered version' });
  await recover.waitFor();
  // Whoever writes on is not told that it is being secured.
  await elsewhere.locator('[name=issuer]').fill('Velasund Wind');
  expect(await status(elsewhere)).toMatch(/Recovery copy kept on this device\.$/);
  await recover.click();
  await expect.poll(() => status(elsewhere)).toMatch(SAVED);
  await open(page);
  expect(await value(page, 'issuer')).toBe('Velasund Wind');
});

test('the page waits no longer than 12 s for what was typed, and takes it when it comes', async () => {
  const page = await member('second@zunt.example');
  await sheet(page, 'Company').click();
  await page.locator('[name=issuer]').fill('Velasund');
  await expect.poll(() => status(page)).toMatch(SAVED);
  await page.evaluate(() => localStorage.clear());
  const answer = await hold(page, '**/register/drafts');
  await page.clock.install();
  await page.goto(REGISTER);
  await page.clock.fastForward(12_000);
  await page.locator('.xr-box').first().waitFor();
  answer();
  await expect.poll(() => value(page, 'issuer')).toBe('Velasund');
});

test('a company comes from an application to its formation once, whatever is lost on the way', async () => {
  const page = await member('second@zunt.example');
  // Whoever only presses is led to what is missing.
  await press(page, 'Send the application');
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('name'))).toBe('applicantStreet');
  for (const [name, text] of Object.entries({ Street: 'Kaistrasse 3', PostalCode: '20457', City: 'Hamburg' })) {
    await page.locator(`[name=applicant${name}]`).fill(text);
  }
  await page.locator('[name=applicantCountry]').selectOption('DE', { force: true });
  await page.locator('[name=applicantPhonePrefix]').selectOption('DE', { force: true });
  await page.locator('[name=applicantPhone]').fill('040 123');
  await sheet(page, 'Company').click();
  await page.locator('[name=issuer]').fill('Acme Robotics plc');
  await sheet(page, 'Industry sector').click();
  await page.locator('[name=isic]').selectOption('28');
  await sheet(page, 'Project').click();
  await page.keyboard.type('Robots that load ships.');
  // What is refused there is said below the address, whose two parts stay side by side.
  await press(page, 'Send the application');
  await page.locator('.xr-pair > .error').waitFor();
  const tops = await page.locator('.xr-pair > :visible').evaluateAll((parts) => parts.map((part) => part.getBoundingClientRect().top));
  expect(new Set(tops).size).toBe(2);
  // Whoever says that there is an address already writes it at once.
  const domain = page.locator('[name=companyEmailDomain]');
  await domain.click();
  for (const key of ['End', 'Enter']) await page.keyboard.press(key);
  await page.keyboard.type('office@acme.example');
  expect(await value(page, 'companyEmailAddress')).toBe('office@acme.example');
  await domain.selectOption('zuvedizuz.example');
  await page.locator('[name=companyEmailName]').fill('acme');
  await platform.next({ path: APPLICATIONS, method: 'POST', drop: true, count: 3 });
  await press(page, 'Send the application');
  await page.getByRole('button', { name: /^Open Acme/ }).waitFor();
  await expect.poll(() => said(page)).toBe('');
  await open(page);
  await sheet(page, 'Project').click();
  await page.locator('[name=description]').fill('Robots that load and unload ships.');
  await press(page, 'Send the application');
  await page.getByText('Shares and beneficial owners').waitFor();
  expect(await page.locator('.xr-records tbody tr').count()).toBe(1);

  // An answer that comes late draws the page anew: the rows and what was typed in them stay, in their order.
  await sheet(page, 'Share capital').click();
  await page.locator('[name=shares]').fill('3.000');
  await page.locator('[name=nominal]').fill('0,5');
  const names = () =>
    page.locator('.xr-who > input, [name^=holderName]').evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));
  for (const name of ['Jonas', 'Anna', 'Marta K']) {
    await press(page, 'From the Vadozud Evereravo');
    await page.keyboard.type(name);
    // Enter alone takes the first.
    if (name === 'Jonas') await page.keyboard.press('ArrowDown');
    if (name === 'Marta K') await page.locator('.xr-found:visible > .xr-card').first().click();
    else await page.keyboard.press('Enter');
    await page.keyboard.type('1000');
  }
  // Whoever is missing among the cards is entered in the address book beside, and found here.
  await press(page, 'From the Vadozud Evereravo');
  await page.keyboard.type('Otto');
  await page.getByText('No card found.').waitFor();
  const book = await page.context().newPage();
  await book.goto('/?embed=contacts&window=1');
  await press(book, 'New contact');
  await book.getByLabel('First name').fill('Ottokar');
  await book.locator('#contactRailSave').click();
  await book.getByText('Ottokar saved').last().waitFor();
  await expect.poll(() => page.locator('.xr-found:visible > .xr-card').allTextContents()).toEqual(['Ottokar—']);
  await press(page, /^Save$/);
  await expect.poll(() => said(page)).toBe('Choose each owner from your Vadozud Evereravo');
  await page.getByRole('button', { name: 'Remove shareholder' }).last().click();
  await press(page, /^Save$/);
  await page.getByText('Not registered', { exact: true }).waitFor();
  expect(await page.locator('.xr-extract').textContent()).toContain('CHF 1.500,00 in 3.000 ordinary shares of CHF 0,5');
  await expect.poll(names).toEqual(['Jonas Weber · you', 'Anna Berg', 'Marta Keller']);
  // A phone has room for a wish and the arrow that sends it in one line.
  const wide = page.viewportSize()!;
  await page.setViewportSize({ width: 390, height: 844 });
  expect((await page.locator('.xr-designer > .xr-actions').first().boundingBox())!.height).toBeLessThan(60);
  await page.setViewportSize(wide);
  await page.getByRole('button', { name: 'Remove shareholder' }).first().click();
  await press(page, 'Register a new owner');
  await page.locator('[name^=holderName]').fill('Quillmark Paper');
  const now = ['Anna Berg', 'Marta Keller', 'Quillmark Paper'];
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await press(page, /^Open Acme/);
  expect(await names()).toEqual(now);
  await expect.poll(() => status(page)).toMatch(SAVED);
  await open(page);
  expect(await names()).toEqual(now);
  await page.locator('[name^=holderStreet]').fill('Mill Lane 8');
  await page.locator('[name^=holderPostalCode]').fill('LS1 4AP');
  await page.locator('[name^=holderCity]').fill('Leeds');
  await page.locator('[name^=holderCountry]').selectOption('GB', { force: true });
  await page.locator('[name^=holderShares-]').fill('1000');
  const owners = () => page.locator('.xr-extract tbody td:first-child').allTextContents();
  // Whoever goes on writing while it is saved stays in the row, which is another owner from then on.
  const name = page.locator('[name^=holderName]');
  const answer = await hold(page, `**${APPLICATIONS}/*`);
  await press(page, 'Save again');
  await name.click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Mi');
  answer();
  await expect.poll(owners).toEqual(now);
  await page.keyboard.type('lls');
  expect(await name.inputValue()).toBe('Quillmark Paper Mills');
  await expect.poll(() => status(page)).toMatch(SAVED);
  await press(page, 'Save again');
  await expect.poll(owners).toEqual(['Anna Berg', 'Marta Keller', 'Quillmark Paper Mills']);
  expect(await said(page)).toBe('');

  // The card is taken, and the answer is lost.
  await press(page, 'Pay by card');
  const card = page.frameLocator('.xr-card-field iframe').locator('#number');
  await card.and(page.frameLocator('.xr-card-field iframe').locator(':focus')).waitFor();
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(() => card.evaluate(() => document.documentElement.scrollHeight - innerHeight)).toBe(0);
  await page.setViewportSize(wide);
  await card.fill('4000 0000 0000 0002');
  await press(page, 'Pay € 1.599,00');
  await expect.poll(() => said(page)).toBe('The card was declined');
  await card.fill('4242 4242 4242 4242');
  await platform.next({ path: '/example-card-payment', method: 'POST', drop: true });
  await press(page, 'Pay € 1.599,00');
  await expect.poll(() => said(page)).toMatch(/^The service could not be reached/);
  await press(page, 'Pay € 1.599,00');
  await page.getByText('Fees paid: € 1.599,00').waitFor();

  const form = page.getByRole('button', { name: 'Form the company' });
  // The whole crew stands between the two.
  await page.locator('[name=project]').scrollIntoViewIfNeeded();
  expect(await form.evaluate((button) => button.getBoundingClientRect().bottom <= innerHeight)).toBe(true);
  await form.click();
  await expect.poll(() => said(page)).toBe('Upload the project document');
  expect(await page.evaluate(() => document.activeElement?.getAttribute('name'))).toBe('project');
  await page.locator('[name=project]').setInputFiles({ name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('Robots') });
  // Nobody saved these by themselves.
  for (const [place, shares] of ['1500', '500'].entries()) await page.locator('[name=holderShares]').nth(place).fill(shares);
  await form.click();
  await page.getByText('Formed', { exact: true }).waitFor();
  expect(await page.locator('.xr-extract tbody td:nth-child(3)').allTextContents()).toEqual(['1.500', '500', '1.000']);
  expect(await page.locator('.xr-records tbody tr').allTextContents()).toEqual([expect.stringContaining('2/6')]);

  // The project is sold, and no answer says so: the page finds out and takes its error away.
  const sale = page.locator('.xr-step', { hasText: 'The project sold to the company' });
  await sale
    .locator('input[type=file]')
    .setInputFiles({ name: 'patent.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') });
  await sale.locator('button', { hasText: 'Upload proof' }).click();
  await sale.getByText(/^patent.pdf/).waitFor();
  await page.getByLabel('Project', { exact: true }).fill('Loader');
  await page.getByLabel('Value (CHF)').fill('250000');
  await page.getByLabel(/^I declare that I am the sole owner/).check();
  await platform.next({ path: '/marketplace/api/corporate/*', method: 'POST', drop: true, count: 3 });
  await press(page, 'Sell the project to the company');
  await sale.getByText(/^Loader · CHF 250.000,00/).waitFor();
  await expect.poll(() => said(page)).toBe('');
});

test('a sheet goes on being written while its first save makes a record of it', async () => {
  const page = await member();
  await page.getByRole('tab', { name: 'Bond' }).click();
  await sheet(page, 'Security').click();
  const name = page.locator('.xr-box [name=name]');
  await name.fill('Harbour');
  await platform.next({ path: '/marketplace/api/xchg/listings', method: 'POST', delay: 500 });
  await press(page, /^Save$/);
  await name.click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Bo');
  await page.getByRole('heading', { name: /^No\. \d+/ }).waitFor();
  await page.keyboard.type('nd 2031');
  expect(await name.inputValue()).toBe('Harbour Bond 2031');
  await press(page, /^Save$/);
  await expect.poll(() => said(page)).toBe('Saved.');
  await name.fill('Harbour');
  expect(await said(page)).toBe('');
});

test('a new record that is begun while another one is on its way is its own, and one whose answer is lost is made once', async () => {
  const page = await open(await platform.visit('third@zunt.example'), `${REGISTER}?tab=bond`);
  const name = page.locator('.xr-box [name=name]');
  const names = () => page.locator('[data-pane=bond] tbody td:nth-child(3)').allTextContents();
  const begin = async (title: string) => {
    await sheet(page, 'Security').click();
    await name.fill(title);
  };
  await begin('Pier');
  await press(page, /^Save$/);
  await page.getByRole('heading', { name: /^No\. \d+/ }).waitFor();
  await press(page, '+ New');
  await begin('Quay');
  const answer = await hold(page, `**${LISTINGS}`);
  await press(page, /^Save$/);
  await press(page, /^Open No\./);
  await press(page, '+ New');
  expect(await name.inputValue()).toBe('');
  await begin('Mole');
  answer();
  await expect.poll(names).toEqual(['Quay', 'Pier']);
  expect(await name.inputValue()).toBe('Mole');
  await platform.next({ path: LISTINGS, method: 'POST', drop: true, count: 3 });
  await press(page, /^Save$/);
  // The page learns what has become of it.
  await page.getByRole('heading', { name: /^No\. \d+/ }).waitFor();
  await name.fill('Mole 2031');
  await press(page, /^Save$/);
  await expect.poll(names).toEqual(['Mole 2031', 'Quay', 'Pier']);
});

test('what never arrived goes on being said, though another device has changed something meanwhile', async () => {
  const page = await open(await platform.visit('third@zunt.example'), `${REGISTER}?tab=cd`);
  await page.route(`**${LISTINGS}`, (route) => (route.request().method() === 'POST' ? route.abort() : route.fallback()));
  const listed = () => page.getByRole('button', { name: /^Open No\./ }).count();
  for (const name of [/^Save$/, 'Send to legal review']) {
    const before = await listed();
    await press(page, name);
    await page.request.post(LISTINGS, { data: { kind: 'cd', data: {}, requestId: '' }, headers: { Origin: platform.address } });
    await expect.poll(listed).toBe(before + 1);
    await expect.poll(() => said(page)).toMatch(/^The service could not be reached/);
  }
});

test('a new record stays with whoever writes in it until its answer comes, though another window learns of it first', async () => {
  const page = await open(await platform.visit('third@zunt.example'), `${REGISTER}?tab=commodity`);
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const isMade = new Promise<void>((resolve) => {
    void page.route(`**${LISTINGS}`, async (route) => {
      if (route.request().method() !== 'POST') return route.fallback();
      const response = await route.fetch();
      resolve();
      await isAnswered;
      await route.fulfill({ response });
    });
  });
  await sheet(page, 'Security').click();
  await page.locator('[name=name]').fill('Copper');
  await press(page, /^Save$/);
  await isMade;
  const beside = await open(await page.context().newPage(), `${REGISTER}?tab=commodity`);
  await beside.getByRole('button', { name: /^Open No\./ }).waitFor();
  await page.locator('[name=isin]').fill('XS0000000009');
  answer();
  await page.getByRole('heading', { name: /^No\. \d+/ }).waitFor();
  expect([await value(page, 'name'), await value(page, 'isin')]).toEqual(['Copper', 'XS0000000009']);
});

test('each letter stays with the shareholder for whom it is written, however late a save is answered', async () => {
  const page = await open(await platform.visit('third@zunt.example'), `${REGISTER}?tab=reform&record=new`);
  const issuer = page.locator('[name=issuer]');
  await sheet(page, 'Company').first().click();
  await issuer.fill('Pier Tea');
  await sheet(page, 'Seat').click();
  await page.locator('[name=domicile]').selectOption('AT', { force: true });
  await sheet(page, 'Share capital').click();
  await page.locator('[name=shares]').fill('1.000');
  await page.locator('[name=nominal]').fill('1');
  await sheet(page, 'Shareholders').first().click();
  const rows = page.locator('.xr-holder:not(.is-gone)');
  const names = () => rows.locator('[name=holderName]').evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));
  const type = (text: string) => page.keyboard.type(text);
  /** Writes somebody in while a save is on its way, and goes on after its answer. */
  const enter = async (place: number, first: string, rest: string, answer: Promise<unknown>) => {
    await press(page, /^Shareholder$/);
    await type(first);
    await answer;
    await type(rest);
    await page.keyboard.press('Tab');
    await page.keyboard.press('Tab');
    await type('100');
    await expect.poll(names).toHaveLength(place + 1);
  };
  const answered = (method: string) => page.waitForResponse((one) => one.url().includes(COMPANIES) && one.request().method() === method);
  await rows.locator('[name=holderName]').fill('Anna');
  await rows.locator('[name=holderShares]').fill('100');
  await press(page, /^Shareholder$/);
  await type('Berta');
  await rows.nth(1).locator('[name=holderShares]').fill('10');

  await platform.next({ path: COMPANIES, method: 'POST', delay: 1500 });
  const registered = answered('POST');
  await press(page, 'Register the company');
  // She is no shareholder after all.
  await rows.nth(1).getByRole('button').click();
  await sheet(page, 'Company').first().click();
  await issuer.fill('Pier Teas');
  await sheet(page, 'Shareholders').first().click();
  await enter(1, 'Mar', 'ta', registered);
  const save = () => page.locator('.xr-form').getByRole('button', { name: 'Save', exact: true }).click();
  for (const [place, name] of ['Otto', 'Petra'].entries()) {
    await platform.next({ path: `${COMPANIES}/*`, method: 'PUT', delay: 1500 });
    const saved = answered('PUT');
    await save();
    await enter(place + 2, name.slice(0, 2), name.slice(2), saved);
  }
  await save();
  const kept = async () => {
    const { companies } = await (await page.request.get(COMPANIES)).json();
    const { data, holders } = companies.at(-1);
    return [data.issuer, ...holders.map(({ name, shares }: { name: string; shares: string }) => `${name} ${shares}`)];
  };
  await expect.poll(kept).toEqual(['Pier Teas', 'Anna 100', 'Marta 100', 'Otto 100', 'Petra 100']);
  expect(await names()).toEqual(['Anna', 'Marta', 'Otto', 'Petra']);

  // Another security takes over the company as it is written on the other tab.
  await sheet(page, 'Company').first().click();
  await issuer.fill('Pier Coffee');
  await page.getByRole('tab', { name: 'Bond' }).click();
  const choice = page.getByLabel('Reuse registered company');
  await choice.selectOption(await choice.locator('option', { hasText: 'Pier Teas' }).getAttribute('value'));
  await press(page, 'Create from company');
  await expect.poll(() => page.locator('[data-pane=bond] [name=issuer]').inputValue()).toBe('Pier Coffee');
});

test('what is finished on one device stands on the other, whose half sentence comes back nowhere', async () => {
  const [laptop, phone] = [await member(), await member()];
  const name = (page: Page) => page.locator('.xr-box [name=name]');
  const comeBack = (page: Page) => page.evaluate(() => void window.dispatchEvent(new Event('focus')));
  for (const page of [laptop, phone]) {
    await page.getByRole('tab', { name: 'Commodity' }).click();
    await sheet(page, 'Security').click();
  }
  await name(laptop).fill('Harbour Cop');
  await expect.poll(() => status(laptop)).toMatch(SAVED);
  await comeBack(phone);
  await expect.poll(() => name(phone).inputValue()).toBe('Harbour Cop');
  await name(phone).fill('Harbour Copper');
  await press(phone, /^Save$/);
  await phone.getByRole('heading', { name: /^No\. \d+/ }).waitFor();
  // The phone tells the drafts of it a moment later.
  await expect.poll(() => comeBack(laptop).then(() => name(laptop).inputValue())).toBe('');
});

test('a sheet goes to counsel with its files, and takes no words on its way; what is refused later says of which', async () => {
  const page = await member('second@zunt.example');
  await page.getByRole('tab', { name: 'Bond' }).click();
  await sheet(page, 'Security').click();
  await page.locator('.xr-box [name=name]').fill('Pier');
  await sheet(page, 'Description').click();
  await page.keyboard.type('A pier');
  expect(await page.locator('[name=useOfProceeds]').inputValue()).toBe('A pier');
  const articles = { name: 'articles.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') };
  const choose = (...files: (typeof articles)[]) => page.getByLabel('Company documents').setInputFiles(files);
  await choose(articles);
  await press(page, 'Send to legal review');
  expect(await said(page)).toBe('Upload the chosen files first');
  const take = await hold(page, '**/files');
  await press(page, 'Upload company documents');
  await expect.poll(() => said(page)).toBe('Sending…');
  take();
  await page.getByRole('link', { name: 'articles.pdf' }).waitFor();
  const heading = await page.getByRole('heading', { name: /^No\. \d+/ }).textContent();
  // A chosen one also waits when its sheet is pressed in the list once more.
  await choose(articles);
  await press(page, `Open ${heading}`);
  await press(page, 'Send to legal review');
  expect(await said(page)).toBe('Upload the chosen files first');
  await choose();
  const isOpen = () => page.locator('.xr-form:visible').evaluate((form) => !(form as HTMLElement).inert);
  const isSaved = page.waitForResponse((answer) => answer.request().method() === 'PUT' && answer.url().includes(LISTINGS));
  await platform.next({ path: `${LISTINGS}/*`, method: 'POST', delay: 3000 });
  await press(page, 'Send to legal review');
  await isSaved;
  // The page is drawn anew meanwhile.
  await page.evaluate(() => void window.dispatchEvent(new Event('focus')));
  expect(await isOpen()).toBe(false);
  await press(page, '+ New');
  expect(await isOpen()).toBe(true);
  await expect.poll(() => said(page), { timeout: 10_000 }).toContain(`${heading}: Please fill in`);
});

test('a green application that comes back from its applicant is checked anew', async () => {
  const [marta, lawyer] = [await platform.visit('third@zunt.example'), await platform.visit('second@zunt.example')];
  const { fields, kinds, criteria } = GREEN_SETTINGS;
  const application = {
    data: { ...Object.fromEntries(fields.map(({ key, options }) => [key, String(options?.[0] ?? 'Quay')])), country: 'AT' },
    kinds: [kinds[0]![0]],
    criteria: Object.fromEntries(
      criteria.map(({ key }) => [key, { met: true, note: 'The annual report of the harbour, chapter 4. '.repeat(5) }]),
    ),
    declared: true,
  };
  const green = '/marketplace/api/xchg/green';
  const headers = { Origin: platform.address };
  const { open: id } = await (await marta.request.post(green, { data: { ...application, requestId: 'quay' }, headers })).json();
  const apply = async () => expect((await marta.request.post(`${green}/${id}/submit`, { data: {}, headers })).status()).toBe(200);
  await open(marta, `${REGISTER}?tab=green&record=${id}`);
  await press(marta, 'Send to the lawyers');
  await expect.poll(() => said(marta)).toBe('Sent to the lawyers.');
  await open(lawyer, `${REGISTER}?tab=green&record=${id}`);
  await press(lawyer, 'Requirements');
  const shown = lawyer.getByRole('textbox', { name: criteria[0]!.label });
  const isWhole = () => shown.evaluate((field) => field.scrollWidth <= field.clientWidth && field.scrollHeight <= field.clientHeight);
  expect(await isWhole()).toBe(true);
  // As in an older Safari.
  await shown.evaluate((field) => field.style.setProperty('field-sizing', 'fixed'));
  expect(await isWhole()).toBe(true);
  const check = lawyer.locator('.xr-step', { hasText: 'The lawyers' });
  const [tick, note] = [check.getByRole('checkbox'), check.getByRole('textbox')];
  await tick.check();
  await note.fill('Name the turbine');
  await platform.next({ path: `${green}/*`, method: 'POST', delay: 1000 });
  // In a low window the box that follows begins above what was pressed.
  await lawyer.setViewportSize({ width: 600, height: 400 });
  await press(lawyer, 'Return');
  expect(await check.evaluate((step) => (step as HTMLElement).inert)).toBe(true);
  await check.waitFor({ state: 'detached' });
  await lawyer.getByText('Sent back to the applicant.').waitFor();
  const head = lawyer.locator('[data-opens] > header');
  expect(await head.evaluate((box) => box.getBoundingClientRect().top)).toBeGreaterThan(0);
  await marta.evaluate(() => void window.dispatchEvent(new Event('focus')));
  await expect.poll(() => said(marta)).toBe('');
  await apply();
  await lawyer.evaluate(() => void window.dispatchEvent(new Event('focus')));
  await check.waitFor();
  expect([await tick.isChecked(), await note.inputValue(), await said(lawyer)]).toEqual([false, '', '']);
  await press(lawyer, 'Certify');
  await expect.poll(() => said(lawyer)).not.toBe('');
  await tick.check();
  await press(lawyer, 'Certify');
  await lawyer.getByRole('button', { name: 'Revoke' }).waitFor();
  // Whoever opens another one stays with it.
  await press(lawyer, '+ New');
  await expect.poll(() => announced(lawyer)).toContain('Green certificate');
});

test('what a company is refused waits in its box while another one is open', async () => {
  const page = await platform.visit('third@zunt.example');
  const data = { domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '1.00' };
  for (const issuer of ['One Tea', 'Two Tea'])
    await page.request.post(COMPANIES, {
      data: { data: { ...data, issuer }, holders: [], requestId: issuer },
      headers: { Origin: platform.address },
    });
  await open(page, `${REGISTER}?tab=reform`);
  const shares = page.getByLabel('Shares after the conversion');
  await press(page, 'Open One Tea');
  await shares.fill('5');
  await platform.next({ path: `${COMPANIES}/*`, method: 'POST', delay: 1500 });
  const isRefused = page.waitForResponse((answer) => answer.status() === 400);
  await press(page, 'Convert');
  await press(page, 'Open Two Tea');
  await shares.fill('7');
  await isRefused;
  expect([await said(page), await shares.inputValue()]).toEqual(['', '7']);
  await press(page, 'Open One Tea');
  expect([await said(page), await shares.inputValue()]).toEqual(['Choose a multiple of the shares that there are now.', '5']);
  // It is no answer to another step.
  await press(page, /^Save$/);
  await expect.poll(() => said(page)).toBe('Saved.');
});

test('two devices at one company lose nothing of each other’s work, and are asked about what both changed', async () => {
  const [one, other] = [await member(), await member()];
  for (const page of [one, other]) {
    await press(page, /^Open Lantern/);
    await sheet(page, 'Shareholders').first().click();
  }
  const row = (page: Page, place: number) => page.locator('.xr-holder').nth(place).locator('[name=holderShares]');
  const save = (page: Page) => page.locator('.xr-form').getByRole('button', { name: 'Save', exact: true }).click();
  const kept = (page: Page) => page.getByText('shares held').textContent();
  // One has half a word typed while the other takes somebody in.
  await row(one, 0).fill('500000');
  await press(other, /^Shareholder$/);
  await other.keyboard.type('Marta');
  await row(other, 2).fill('50.000');
  await row(other, 1).fill('300000');
  await save(other);
  await expect.poll(() => kept(other)).toMatch(/^950\.000 of/);
  await save(one);
  await expect.poll(() => kept(one)).toMatch(/^850\.000 of/);
  expect(await row(one, 1).inputValue()).toBe('300.000');

  await row(other, 0).fill('400000');
  await save(other);
  const question = other.getByRole('dialog', { name: 'Changed twice' });
  await question.getByLabel('Theirs: 500.000').check();
  await question.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => row(other, 0).inputValue()).toBe('500.000');
  expect(await kept(other)).toMatch(/^850\.000 of/);
});

test('a design that is chosen before the register was read belongs to the open application, and one for a company that exists to it', async () => {
  const page = await platform.visit('third@zunt.example');
  const address = { street: 'Kaistrasse 3', postalCode: '20457', city: 'Hamburg', country: 'DE' };
  const phones = [{ label: 'mobile', value: '+49 40 123' }];
  const company = { issuer: 'Pier Lights plc', legalForm: 'Public limited company (PLC)', isic: '28', description: 'Lamps for harbours.' };
  const data = {
    applicant: { name: 'Third', email: 'third@zunt.example', ...address, phones },
    data: company,
    companyEmail: { address: 'pier@company.example', name: '', domain: '' },
    design: '',
    requestId: 'pier-lights',
  };
  const { open: id } = await (await page.request.post(APPLICATIONS, { data, headers: { Origin: platform.address } })).json();
  const answer = await hold(page, `**${COMPANIES}`);
  await page.goto(`${REGISTER}?tab=plc&record=${id}`);
  await press(page, /^Choose: .* design 3$/);
  answer();
  const chosen = async () => (await (await page.request.get('/marketplace/api/corporate')).json()).applications[0].design;
  await expect.poll(chosen).not.toBe('');

  const registered = { data: { issuer: 'Pier Tea', domicile: 'DE', currency: 'EUR', shares: '10', nominal: '1' }, requestId: 'pier-tea' };
  const { created } = await (await page.request.post(COMPANIES, { data: registered, headers: { Origin: platform.address } })).json();
  await open(page, `${REGISTER}?tab=reform&record=${created}`);
  await press(page, /^Choose: .* design 2$/);
  const kept = async () => (await (await page.request.get(COMPANIES)).json()).companies.find(({ id }: { id: string }) => id === created);
  await expect.poll(async () => (await kept()).design).toBe('sea');

  // Once certificates keep their design, no other one is offered.
  const formed = await member();
  await press(formed, /^Open Lantern/);
  await expect.poll(() => formed.getByRole('button', { name: /^Choose: / }).count()).toBe(0);
  // From its head Tab leads to the sheets right below, and not through its crew.
  await formed.getByRole('button', { name: 'New', exact: true }).focus();
  await formed.keyboard.press('Tab');
  expect(await formed.evaluate(() => document.activeElement!.textContent)).toMatch(/^Company/);
});

test('two devices fill in one document of a company, each its own places', async () => {
  const [one, other] = [await member(), await member()];
  const paper = (page: Page) => page.getByRole('dialog', { name: 'Power of attorney' });
  for (const page of [one, other]) {
    await press(page, /^Open Lantern/);
    await sheet(page, 'Power of attorney').click();
    await paper(page).waitFor();
  }
  const fill = async (page: Page, place: string, words: string) => {
    await paper(page).locator(`[name=own-${place}]`).fill(words);
    const saved = page.waitForResponse((answer) => answer.url().endsWith('/papers') && answer.request().method() === 'PUT');
    await paper(page).getByRole('button', { name: 'Save', exact: true }).click();
    // Chromium may have let go of the answer's body by now.
    return (await page.request.get((await saved).url())).text();
  };
  await fill(one, 'person-in-charge', 'Marta Lind');
  // Whoever comes back to the other one still has the document open.
  await expect.poll(() => status(one)).toMatch(SAVED);
  const isTold = other.waitForResponse((answer) => answer.url().endsWith('/register/drafts'));
  await other.evaluate(() => void window.dispatchEvent(new Event('focus')));
  await isTold;
  const papers = await fill(other, 'phone-of-the-person-in-charge', '+43 1 234567');
  expect(papers).toContain('Marta Lind');
  expect(papers).toContain('+43 1 234567');
  // The tile is drawn anew with what was saved, and the keyboard goes on there.
  await other.keyboard.press('Escape');
  await expect
    .poll(() => other.evaluate(() => document.activeElement?.querySelector('strong')?.textContent))
    .toBe('Power of attorney for the law firm');
  // Whoever comes back to the first device finds there what the other one has filled in.
  await one.keyboard.press('Escape');
  await one.evaluate(() => void window.dispatchEvent(new Event('focus')));
  await expect.poll(() => sheet(one, 'Power of attorney').textContent()).toContain('complete');
});

test('what is typed beside documents that are still being read is secured, and so is what was typed in those before', async () => {
  const page = await member();
  const place = page.getByRole('dialog', { name: 'Power of attorney' }).locator('[name=own-phone-of-the-person-in-charge]');
  await press(page, /^Open Lantern/);
  await sheet(page, 'Power of attorney').click();
  await place.fill('+43 1 765');
  await expect.poll(() => status(page)).toMatch(SAVED);
  const answer = await hold(page, '**/papers');
  await page.reload();
  await page.locator('.xr-sheet').first().click();
  await page.locator('[name=issuer]').fill('Lantern Houses');
  await expect.poll(() => status(page)).toMatch(/^Secured on server/);
  answer();
  await sheet(page, 'Power of attorney').click();
  expect([await place.inputValue(), await value(page, 'issuer')]).toEqual(['+43 1 765', 'Lantern Houses']);
});

test('a visitor reads everything filled with an example, and comes back from the sign-in to the same tab', async () => {
  const page = await open(await platform.visit(), `${REGISTER}?tab=plc`);
  expect(await page.locator('.xr-box > header > .chip').allTextContents()).not.toContain('');
  await expect.poll(() => page.locator('.xr-sheet[data-collects]:enabled').count()).toBe(0);
  await page.getByRole('button', { name: /^ADRIAN HOLT/ }).click();
  // Whoever reads on stays in it.
  await page.keyboard.press('Space');
  await page.getByRole('dialog').getByText('Human owner').waitFor();
  await page.keyboard.press('Escape');
  await press(page, 'Invite');
  await page.keyboard.type('marta@x.example');
  expect(await page.getByRole('dialog').getByLabel('Email').inputValue()).toBe('marta@x.example');
  // The next visitor at this device reads none of it.
  await page.getByRole('dialog').getByLabel('Message').fill('Dear Marta');
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Marta');
  await page.keyboard.press('Escape');
  expect(await page.getByRole('dialog').count()).toBe(0);
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.locator('.xr-do').getByRole('button', { name: 'Login' }).click();
  await page.waitForURL('**/register?next=%2Fexchange%2Fregister%3Ftab%3Dplc#login');
});

test('on the desk, whoever forms a company finds its tab also in the window that has gone on to another one', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/office');
  const chats = page.frameLocator('iframe[src*="embed=messages"]');
  const book = page.frameLocator('iframe[src*="embed=contacts"]');
  const tab = (name: string) => page.frameLocator('iframe[src*="register"]').getByRole('tab', { name });
  await chats.getByRole('button', { name: 'New chat' }).click();
  await chats.getByRole('button', { name: 'New contact' }).click();
  await book.locator('#contactRailCompany').click();
  await book.getByRole('button', { name: 'Form a company' }).click();
  await tab('Bond').click();
  // The address book looks out behind it.
  await page.locator('iframe[src*="embed=contacts"]').click({ position: { x: 20, y: 20 } });
  await book.getByRole('button', { name: 'Form a company' }).click();
  await expect.poll(() => tab('Form a PLC').getAttribute('aria-selected')).toBe('true');
});

test('on a phone the application fits, and every field is reached', async () => {
  const page = await open(await platform.visit('member@zunt.example', PHONE), `${REGISTER}?record=new`);
  for (const name of ['Applicant', 'Company', 'Industry sector', 'Project']) {
    await sheet(page, name).click();
    expect(await page.evaluate(() => document.documentElement.scrollWidth), name).toBeLessThanOrEqual(390);
  }
  expect(await accessibilityFindings(page)).toEqual([]);
  // The address of one company is read whole, and doesn't stay with the next one, which has none.
  await sheet(page, 'Company').click();
  const card = (name: string) => page.locator('.xr-card:visible', { hasText: name });
  const address = page.locator('[name=companyEmailAddress]');
  await card('Étienne Dubois').click();
  await expect.poll(() => address.inputValue()).toBe('etienne@atelier-dubois.example');
  expect(await address.evaluate((field) => field.scrollWidth - field.clientWidth)).toBe(0);
  await card('Felix Brandt').click();
  await expect.poll(() => address.inputValue()).toBe('');
  expect(await address.isVisible()).toBe(false);
  // Whoever is about to write it is left to it.
  await page.locator('[name=companyEmailDomain]').selectOption({ label: 'An address it already has' });
  await card('Felix Brandt').click();
  expect(await address.isVisible()).toBe(true);
  // The name of a chosen file has room.
  await press(page, /^Open Lantern/);
  const paper = page.locator('.xr-step', { hasText: 'Local register' }).locator('input[type=file]');
  expect((await paper.boundingBox())!.width).toBeGreaterThan(300);
  // Whoever looks at a new one is led back to it.
  const heading = (name: RegExp) => page.getByRole('heading', { name }).waitFor();
  await press(page, /^New$/);
  await heading(/^Apply for/);
  await page.goBack();
  await heading(/^Lantern/);
  // In a low window it lies below the list, and is shown when it is pressed there again.
  await page.setViewportSize({ width: 390, height: 360 });
  await page.evaluate(() => scrollTo(0, 0));
  await press(page, /^Open Lantern/);
  const top = () => page.getByRole('heading', { name: /^Lantern/ }).evaluate((head) => head.getBoundingClientRect().top);
  await expect.poll(top).toBeLessThan(360);
});
