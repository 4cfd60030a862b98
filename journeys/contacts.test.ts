import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { PASSWORD, PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const WINDOW = '/?embed=contacts&window=1';

async function openBook(options?: Parameters<typeof platform.visit>[1]): Promise<Page> {
  const page = await platform.visit('member@zunt.example', options);
  page.on('dialog', (question) => void question.accept());
  await page.goto(WINDOW);
  await card(page, 'Nonna').waitFor();
  return page;
}
const card = (page: Page, text: string) => page.locator('.contact-row', { hasText: text });
const open = (page: Page, text: string) => card(page, text).getByRole('button').first().click();
const save = async (page: Page, name: string) => {
  await page.getByRole('button', { name: 'Save', exact: true }).last().click();
  await page.locator('#contactEditorForm').waitFor({ state: 'hidden' });
  await page.getByText(`${name} saved`).last().waitFor();
};

test('a new contact is kept once though the answer was lost; what was typed and deleted is there after a reload', async () => {
  const page = await openBook();
  await page.getByRole('button', { name: 'New contact' }).click();
  await page.getByLabel('First name').fill('Ottokar');
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill('otto@x.example');
  await page.getByLabel('Phone', { exact: true }).fill('0664 1234567');
  await page.getByRole('button', { name: 'Country calling code: United Kingdom' }).click();
  await page.keyboard.type('österr');
  await page.getByText('No country found').waitFor();
  await page.getByLabel('Search country').fill('aust');
  await page.getByRole('option', { name: 'Austria' }).click();
  // The number stays Austrian, wherever he lives.
  await page.getByRole('button', { name: 'Country: none chosen' }).click();
  await page.getByRole('option', { name: 'Germany' }).first().click();
  await platform.next({ path: '/api/contacts/import', method: 'POST', drop: true });
  await save(page, 'Ottokar');
  await page.reload();
  await card(page, 'Ottokar').waitFor();
  expect(await card(page, 'Ottokar').count()).toBe(1);

  await open(page, 'Ottokar');
  // The same press brings the card back from beneath what came over it.
  await page.getByRole('button', { name: 'Identity', exact: true }).click();
  await page.getByLabel('Legal name').waitFor();
  await open(page, 'Ottokar');
  expect(await page.getByLabel('Phone', { exact: true }).inputValue()).toBe('664 1234567');
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill('');
  await save(page, 'Ottokar');
  await page.reload();
  expect(await card(page, 'Ottokar').locator('.detail').textContent()).toBe('+43 664 1234567');
});

test('who sends a card hears of it, also where the line below the cards is out of sight', async () => {
  const page = await openBook({ viewport: { width: 918, height: 650 } });
  await page.getByLabel('Send in Chat IXO').first().selectOption('Jonas Weber');
  await page.locator('.toast', { hasText: 'Sent in Messages.' }).waitFor();
  // For a mail it is drawn first.
  await open(page, 'Jonas Weber');
  await page.getByRole('group', { name: 'Send my card' }).getByRole('button', { name: 'Email' }).click();
  await page.keyboard.type('Hello Jonas');
  await expect.poll(() => page.locator('#composeBodyEditor').innerText()).toMatch(/^\s*Hello Jonas/);
});

test('the chats on the desk bring an empty card for each new contact, and one that is half typed back', async () => {
  const page = await platform.visit('member@zunt.example', { viewport: { width: 1500, height: 900 } });
  await page.goto('/office');
  const chats = page.frameLocator('iframe[src*="embed=messages"]');
  const book = page.frameLocator('iframe[src*="embed=contacts"]');
  const begin = async () => {
    await chats.getByRole('button', { name: 'New chat' }).click();
    await chats.getByRole('button', { name: 'New contact' }).click();
  };
  await begin();
  await book.getByLabel('First name').fill('Ida');
  await begin();
  await book.locator('#contactEditorFirstName:focus').waitFor();
  expect(await book.getByLabel('First name').inputValue()).toBe('Ida');
  await book.getByRole('button', { name: 'Cancel' }).click();
  await begin();
  await book.getByLabel('First name').waitFor();
});

test('on a phone Back leads from a mail to the contact for whom it was begun', async () => {
  const page = await openBook(PHONE);
  await open(page, 'Jonas Weber');
  await page.getByTitle('Write an email').tap();
  const composer = page.locator('#composeDialog');
  await composer.waitFor();
  await page.goBack();
  await composer.waitFor({ state: 'hidden' });
  expect(await page.getByRole('heading', { name: 'Jonas Weber' }).isVisible()).toBe(true);
});

test('on a phone Back leads from a contact who was called to the others', async () => {
  const page = await openBook(PHONE);
  await open(page, 'Felix Brandt');
  const steps = () => page.evaluate(() => (history.state as { zuntSteps: number }).zuntSteps);
  const before = await steps();
  await page.getByTitle('Message or call').first().tap();
  await page.getByRole('menuitem', { name: 'Call' }).tap();
  await expect.poll(steps).toBe(before);
  await page.goBack();
  await page.locator('#contactEditorForm').waitFor({ state: 'hidden' });
});

test('a call leaves the address book in its window, with what is typed there', async () => {
  const page = await platform.visit('member@zunt.example');
  const questions: string[] = [];
  page.on('dialog', (question) => {
    questions.push(question.message());
    void question.accept();
  });
  await page.goto('/?app=1');
  await page.getByRole('button', { name: 'Contacts', exact: true }).click();
  const book = page.frameLocator('.room-window > iframe');
  await book.locator('.contact-row', { hasText: 'Felix Brandt' }).getByRole('button').first().click();
  await book.getByLabel('Nickname').fill('Lix');
  await book.getByTitle('Message or call').first().click();
  await book.getByRole('menuitem', { name: 'Call' }).click();
  // Without a press: the browser may be asking which program is to call.
  await book.locator('#contactEditorForm').evaluate((form) => (form as HTMLFormElement).requestSubmit());
  await book.getByText('Felix Brandt saved').waitFor();
  expect(questions).toEqual([]);
});

test('the window waits for a save that is under way', async () => {
  const page = await openBook();
  await open(page, 'Nonna');
  await page.getByLabel('Notes').fill('Call on Sunday');
  await platform.next({ path: '/api/contacts/*', method: 'PUT', delay: 1500 });
  await page.getByRole('button', { name: 'Save', exact: true }).last().click();
  const question = page.waitForEvent('dialog');
  await page.getByRole('button', { name: 'Close', exact: true }).first().click();
  expect((await question).message()).toContain('still running');
  await page.getByText('saved').waitFor();
});

test('legal details that were not read yet are not saved as empty', async () => {
  const page = await platform.visit('third@zunt.example');
  const details = { dateOfBirth: '1980-02-03', nationality: 'DE', residenceCountry: 'AT' };
  const data = { ...details, legalName: 'Third Person', requestId: 'first' };
  await page.request.put('/kyc/api/profile', { data, headers: { Origin: platform.address } });
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route('**/kyc/api/status', (route) => isAnswered.then(() => route.continue()));
  await page.goto(WINDOW);
  await page.getByRole('button', { name: 'Identity', exact: true }).click();
  await page.getByLabel('Legal name').fill('Third A. Person');
  await page.keyboard.press('Enter');
  answer();
  await page.locator('#kycProfileForm').getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved', { exact: true }).waitFor();
  const { profile } = await (await page.request.get('/kyc/api/status')).json();
  expect(profile).toEqual({ ...details, legalName: 'Third A. Person' });
});

test('a half-typed contact leaves the screen with a sign-out in another tab, and stands there for its person', async () => {
  const page = await openBook();
  const other = await page.context().newPage();
  await other.goto('/app');
  const questions: string[] = [];
  page.on('dialog', (question) => questions.push(question.message()));
  await open(page, 'Nonna');
  await page.getByLabel('Nickname').fill('Nonnina');
  await other.getByRole('button', { name: 'Sign out' }).click();
  await page.waitForURL('**/register?next=*');
  expect(questions).toEqual([]);
  const again = { data: { email: 'member@zunt.example', password: PASSWORD }, headers: { Origin: platform.address } };
  await page.request.post('/auth/sign-in', again);
  await page.goto(WINDOW);
  await open(page, 'Nonna');
  expect(await page.getByLabel('Nickname').inputValue()).toBe('Nonnina');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await open(page, 'Nonna');
  expect(await page.getByLabel('Nickname').inputValue()).toBe('Nonna');
});

test('what an administrator typed about a mailbox stands there after a reload, and leaves alone what another changed meanwhile', async () => {
  const page = await platform.visit('admin@zunt.example');
  page.on('dialog', (question) => void question.accept());
  const headers = { Origin: platform.address };
  const read = async () => (await page.request.get('/admin/api/config?profile=second')).json();
  await page.goto(WINDOW);
  await open(page, 'second@zunt.example');
  await page.locator('#contactEditorRecoveryEmail').fill('jonas@private.example');
  await page.reload();
  await card(page, 'second@zunt.example').waitFor();
  const { profiles, revisions } = await read();
  const data = { profile: { ...profiles.second, cloudGB: 7 }, revision: revisions.profiles };
  expect((await page.request.put('/admin/api/profiles/second', { data, headers })).ok()).toBe(true);
  await open(page, 'second@zunt.example');
  await expect.poll(() => page.locator('#contactEditorRecoveryEmail').inputValue()).toBe('jonas@private.example');
  await save(page, 'Jonas Weber');
  expect((await read()).profiles.second).toEqual({ ...profiles.second, cloudGB: 7, recoveryEmail: 'jonas@private.example' });
});

test('two windows and another device work on one contact: nothing vanishes unseen', async () => {
  const [one, elsewhere] = [await openBook(), await openBook()];
  const beside = await one.context().newPage();
  await beside.goto(WINDOW);
  for (const page of [one, beside, elsewhere]) await open(page, 'Felix');
  await one.getByLabel('Nickname').fill('Lix');
  await beside.getByLabel('Job title').fill('Chief');
  await elsewhere.getByLabel('Notes').fill('Sails');
  for (const page of [one, beside, elsewhere]) await save(page, 'Felix Brandt');
  for (const page of [one, beside]) {
    await open(page, 'Felix');
    await expect
      .poll(() => Promise.all(['Nickname', 'Job title'].map((name) => page.getByLabel(name).inputValue())))
      .toEqual(['Lix', 'Chief']);
  }
  // The window beside has heard of a card that nobody changed there; one that somebody writes on stays as it is.
  await one.getByLabel('Job title').fill('Foreman');
  await beside.getByLabel('Job title').fill('Owner');
  await save(one, 'Felix Brandt');
  await beside.getByRole('button', { name: 'Save', exact: true }).last().click();
  const question = beside.getByRole('dialog', { name: 'Changed twice' });
  await question.getByLabel('Theirs: Foreman').check();
  await question.getByRole('button', { name: 'Save' }).click();
  await question.waitFor({ state: 'hidden' });
  await card(beside, 'Foreman').waitFor();
});

test('a face chosen in one window shows in the others, though the answer was lost', async () => {
  const page = await openBook();
  const other = await page.context().newPage();
  await other.goto(WINDOW);
  await card(other, 'Nonna').waitFor();
  await open(page, 'Nonna');
  await page.getByRole('button', { name: 'Avatar' }).click();
  await platform.next({ path: '/api/contact-faces', method: 'PUT', drop: true });
  await page.getByRole('button', { name: 'Glasses' }).click();
  await page.locator('#contactFacePanel').waitFor({ state: 'hidden' });
  await card(other, 'Nonna').locator('img[src="/avatars/glasses.svg"]').waitFor();
});

test('on a phone the window fills the screen, contact and list stay as it is turned, and Back closes the countries before the contact', async () => {
  const page = await openBook(PHONE);
  const { width, height } = (await page.locator('#contactIncubatorDialog').boundingBox())!;
  expect([width, height]).toEqual([PHONE.viewport.width, PHONE.viewport.height]);
  await open(page, 'Felix');
  await page.setViewportSize({ width: height, height: width });
  await card(page, 'Nonna').waitFor();
  await page.setViewportSize(PHONE.viewport);
  const numbers = await page.getByLabel('Phone', { exact: true }).all();
  expect(numbers).toHaveLength(2);
  for (const number of numbers) expect(await number.evaluate((field) => field.scrollWidth - field.clientWidth)).toBe(0);

  await page
    .getByRole('button', { name: /^Country calling code/ })
    .first()
    .click();
  const countries = page.getByRole('dialog', { name: 'Countries' });
  await countries.waitFor();
  await page.evaluate(() => history.back());
  await countries.waitFor({ state: 'hidden' });
  const felix = page.getByRole('heading', { name: 'Felix Brandt' });
  expect(await felix.isVisible()).toBe(true);
  await page.evaluate(() => history.back());
  await card(page, 'Nonna').waitFor();
  await page.setViewportSize({ width: height, height: width });
  await felix.waitFor();
  await page.setViewportSize(PHONE.viewport);
  await felix.waitFor({ state: 'hidden' });
  await page.setViewportSize({ width: height, height: width });
  await felix.click();
  await page.setViewportSize(PHONE.viewport);
  await card(page, 'Nonna').waitFor({ state: 'hidden' });
  await page.evaluate(() => history.back());
  await card(page, 'Nonna').waitFor();
  // It would delete the contact that is no longer seen.
  await expect.poll(() => page.locator('#contactRailDelete').isDisabled()).toBe(true);
  await page.getByLabel('Ask IXO about your contacts').fill('Hello');
  await page.getByRole('button', { name: 'Ask', exact: true }).click();
  await page.getByRole('log').getByText('Hello', { exact: true }).waitFor();
  // What he says lies over the card that he opens, and goes first, also while he still thinks.
  await page.route('**/api/ixo/command', (route) => route.request().postData()!.includes('"message":"Opened') || route.continue());
  await page.getByLabel('Ask IXO about your contacts').fill('find Felix');
  await page.getByRole('button', { name: 'Ask', exact: true }).click();
  await felix.waitFor();
  await page.evaluate(() => history.back());
  await page.getByRole('log').waitFor({ state: 'hidden' });
  expect(await felix.isVisible()).toBe(true);
  await page.evaluate(() => history.back());
  await card(page, 'Nonna').waitFor();
  // A small window lies behind the contact that was opened beside it, and Back passes it by.
  await page.locator('#contactRailSync').click();
  await page.getByRole('heading', { name: 'Add an email account' }).waitFor();
  await open(page, 'Anna');
  await page.evaluate(() => history.back());
  await card(page, 'Nonna').waitFor();
  await page.evaluate(() => history.back());
  await page.locator('#contactIncubatorDialog').waitFor({ state: 'hidden' });
});

test('in a small window a contact scrolls as far as its last field', async () => {
  const page = await openBook({ viewport: { width: 918, height: 650 } });
  await open(page, 'Katharina');
  expect(await page.locator('#contactEditorPanel').evaluate((card) => card.scrollHeight - card.clientHeight)).toBe(0);
});

test('in a small window, too, somebody sees why an email account was not added, and can go on', async () => {
  const page = await openBook({ viewport: { width: 918, height: 650 } });
  await page.getByRole('button', { name: 'Add email account' }).click();
  const form = page.locator('#addAccountDialog');
  await form.getByLabel('Provider').selectOption('Another provider');
  const typed = { email: 'anna@studio.example', password: 'secret', repeat: 'secret' };
  for (const [name, text] of Object.entries(typed)) await form.locator(`[data-own=${name}]`).fill(text);
  await page.keyboard.press('Enter');
  await form.getByText('The mail servers of studio.example were not found.').waitFor();
  const seen = await form.locator('[data-own=status], [data-own=close]').evaluateAll((parts) =>
    parts.map((part) => {
      const { left, top, width, height } = part.getBoundingClientRect();
      return part.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    }),
  );
  expect(seen).toEqual([true, true]);
});

test.each([
  ['a desk', undefined],
  ['a phone', PHONE],
])('on %s everybody can use it', async (_, options) => {
  const page = await openBook(options);
  expect(await accessibilityFindings(page)).toEqual([]);
  await open(page, 'Katharina');
  await page.getByRole('heading', { name: 'Katharina Hohenwarter-Lindenmayer' }).waitFor();
  expect(await accessibilityFindings(page)).toEqual([]);
});

test('an organisation’s administrator signs for a colleague, and is told nothing of other mailboxes', async () => {
  const page = await platform.visit('seller@zunt.example');
  await page.goto(WINDOW);
  await open(page, 'Anna Berg');
  await page.getByText('This mailbox is managed in the administration.').waitFor();
  await open(page, 'Marta Keller');
  await page.getByText('Mailbox already provisioned.').waitFor();
  for (const name of ['Storage in GB', 'Private address, for']) expect(await page.getByLabel(name).isDisabled()).toBe(true);
  expect(
    await page
      .locator('#contactProvision')
      .getByText(/Organisation|Teams|Set password/)
      .filter({ visible: true })
      .count(),
  ).toBe(0);

  await page.getByRole('button', { name: 'Send invitation' }).click();
  await page.getByText('They sign in with the password they have').waitFor();

  await page.getByLabel('Job title').fill('Lead architect');
  await page.getByRole('button', { name: 'Edit signature' }).click();
  await page.getByLabel('Position 1').fill('Lead architect, Atelier Rossi');
  await page.getByRole('button', { name: 'Use & Close' }).click();
  await page.getByText('Signature saved.').waitFor();
  const marta = await platform.visit('third@zunt.example');
  const { mailboxes } = await (await marta.context().request.get(`${platform.address}/api/mailboxes`)).json();
  expect(mailboxes[0].signature).toMatchObject({ name: 'Marta Keller', occupation: 'Lead architect, Atelier Rossi' });
});

test('a colleague’s name is corrected at once, and again; a mailbox stays with its card though that is refused, or the line gone', async () => {
  const page = await platform.visit('admin@zunt.example');
  page.on('dialog', (question) => void question.accept());
  const profiles = async () =>
    Object.values<{ displayName: string }>((await (await page.request.get('/admin/api/config')).json()).profiles);
  const named = async (name: string) => (await profiles()).filter(({ displayName }) => displayName === name).length;
  const saveAgain = () => page.getByRole('button', { name: 'Save', exact: true }).last().click();
  await page.goto(WINDOW);
  const beside = await page.context().newPage();
  await beside.goto(WINDOW);
  await open(beside, 'second@zunt.example');
  await beside.getByText('Mailbox already provisioned.').waitFor();
  await platform.next({ path: '/admin/api/config', delay: 1200 });
  for (const name of ['Jon', 'Jonny']) {
    await open(page, 'second@zunt.example');
    await page.getByLabel('First name').fill(name);
    await save(page, `${name} Weber`);
    expect(await named(`${name} Weber`)).toBe(1);
  }
  await expect.poll(() => beside.getByLabel('First name').inputValue()).toBe('Jonny');
  await beside.getByLabel('Last name').fill('Weber-Klein');
  await save(beside, 'Jonny Weber-Klein');
  await beside.close();
  // Whoever leaves a password to "Save" would tell a colleague one that lets nobody in.
  await open(page, 'second@zunt.example');
  await page.locator('#contactEditorResetPassword').fill('starting garden 1');
  await saveAgain();
  await page.getByText('This password is not set yet.').waitFor();

  await page.getByRole('button', { name: 'New contact' }).click();
  await page.getByLabel('First name').fill('Ruth');
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill('ruth@private.example');
  await page.getByLabel('Provision a company mailbox').check();
  // The whole address says its domain, too.
  await page.locator('#contactEditorAliasLocalPart').fill('ruth.new@zuvedizuz.example');
  await page.locator('#contactEditorAliasLocalPart').press('Tab');
  expect(await page.locator('#contactEditorAliasLocalPart').inputValue()).toBe('ruth.new');
  for (const field of ['#contactEditorPassword', '#contactEditorPasswordRepeat']) await page.locator(field).fill('starting garden 1');
  // Password managers also fill what this card doesn't show.
  await page.locator('#contactEditorResetPassword').evaluate((field: HTMLInputElement) => {
    field.value = 'filled';
  });
  await platform.next({ path: '/admin/api/profiles/*', method: 'PUT', drop: true, count: 3 });
  await saveAgain();
  await page.getByText('The service could not be reached.').waitFor();
  await platform.next({ path: '/api/contacts/import', method: 'POST', status: 400, body: { error: 'Not now.' } });
  await saveAgain();
  await page.getByText('Not now.').waitFor();
  await save(page, 'Ruth');
  expect([await named('Ruth'), await card(page, 'Ruth').count()]).toEqual([1, 1]);
});

test('on a slow line an administrator gives a mailbox and blocks one at once, and sets the password that they typed', async () => {
  const page = await platform.visit('admin@zunt.example');
  const questions: string[] = [];
  page.on('dialog', (question) => {
    questions.push(question.message());
    void question.accept();
  });
  await platform.next({ path: '/api/domains', method: 'GET', delay: 4000, count: 2 });
  await page.goto(WINDOW);
  await card(page, 'Marta Keller').waitFor();
  await page.getByRole('button', { name: 'New contact' }).click();
  await page.getByLabel('First name').fill('Ida');
  await page.getByLabel('Provision a company mailbox').check();
  await page.locator('#contactEditorAliasLocalPart').fill('ida.new');
  await page.locator('#contactEditorRecoveryEmail').fill('ida@private.example');
  for (const field of ['#contactEditorPassword', '#contactEditorPasswordRepeat']) await page.locator(field).fill('starting garden 1');
  await save(page, 'Ida');

  await platform.next({ path: '/admin/api/config', method: 'GET', delay: 1500 });
  await open(page, 'Marta Keller');
  const rail = (name: string) => page.locator(`#contactRail${name}`);
  await rail('Block').dispatchEvent('click');
  await rail('Save').dispatchEvent('click');
  await page.getByText('Enter a reason for blocking this mailbox.').waitFor();
  expect(questions).toEqual([expect.stringContaining('Block this mailbox?')]);

  await open(page, 'Elena Rossi');
  await platform.next({ path: '/admin/api/passwords/generate', method: 'POST', delay: 1500 });
  const generated = page.waitForResponse('**/passwords/generate');
  await page.getByRole('button', { name: 'Generate' }).click();
  for (const field of ['#contactEditorResetPassword', '#contactEditorResetPasswordRepeat'])
    await page.locator(field).fill('my own words 5');
  await generated;
  await page.locator('#contactEditorResetPasswordButton').click();
  await page.getByText('Tell them the password.').waitFor();
  const password = page.locator('#contactEditorResetPassword');
  expect(await password.inputValue()).toBe('my own words 5');
  await page.getByRole('button', { name: 'Password compromised' }).click();
  await page.getByText('is blocked and they are signed out everywhere').waitFor();
  expect(await password.inputValue()).toBe('');

  const isInSight = (line: Element): boolean => {
    const { x, y, width, height } = line.getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + height / 2) === line;
  };
  // A refusal below the edge comes into sight.
  await page.setViewportSize({ width: 900, height: 600 });
  for (const [button, reason] of [
    ['#contactEditorLinkAddressButton', 'Enter the name and pick'],
    ['#contactEditorResetPasswordButton', 'The password needs at least'],
  ] as const) {
    await page.locator(button).evaluate((pressed) => pressed.scrollIntoView({ block: 'end' }));
    await page.locator(button).click();
    await expect.poll(() => page.getByText(reason).evaluate(isInSight)).toBe(true);
  }

  // Where the code doesn't fit below it, too, it stays in sight that nobody got the invitation.
  await page.setViewportSize({ width: 660, height: 470 });
  await page.getByRole('button', { name: 'Send invitation' }).click();
  await page.locator('#contactEditorActivationQr').waitFor();
  const said = page.getByText('the email could not be sent');
  await expect.poll(() => said.evaluate(isInSight)).toBe(true);

  // Whoever is back in a phone's list comes to the card, where the reason is asked for and "Save" blocks them.
  await page.evaluate(() => history.back());
  await card(page, 'Elena Rossi').waitFor();
  await rail('Block').click();
  await page.locator('#contactEditorBlockReason:focus').fill('Away');
  await rail('Save').click();
  await open(page, 'Elena Rossi');
  await page.getByText('Away').waitFor();
  await rail('Block').click();
  await page.getByText('Press "Save" to un-block this mailbox.').waitFor();
});

test('the way in goes to the private address that stands on the card, and a successor’s name there asks before it hands on a mailbox', async () => {
  const page = await platform.visit('admin@zunt.example');
  const questions: string[] = [];
  page.on('dialog', (question) => {
    questions.push(question.message());
    void (question.message().includes('same person') ? question.dismiss() : question.accept());
  });
  await page.goto(WINDOW);
  await open(page, 'third@zunt.example');
  await page.locator('#contactEditorRecoveryEmail').fill('member@zunt.example');
  await page.getByRole('button', { name: 'Phone lost' }).click();
  await page.getByText('locked by the Watchdog and the password blocked').waitFor();
  const kept = async () => (await (await page.request.get('/admin/api/config?profile=third')).json()).profiles.third;
  const { displayName, recoveryEmail } = await kept();
  expect(recoveryEmail).toBe('member@zunt.example');

  await page.getByLabel('First name').fill('Piet');
  await page.getByLabel('Last name').fill('Mulder');
  for (const step of ['Send invitation', 'Save']) {
    await page.getByRole('button', { name: step, exact: true }).last().click();
    await page.getByText('Give Piet Mulder a mailbox of their own.').last().waitFor();
  }
  await expect.poll(() => questions.length).toBe(3);
  expect((await kept()).displayName).toBe(displayName);
});
