import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type {} from '#identity/bridges.ts';
import type {} from '#windows/bridges.ts';
import { accessibilityFindings } from './accessibility.ts';
import { PASSWORD, PHONE, startPlatform } from './platform.ts';
import { passkeysOf, signIn, type } from './signing-in.ts';

const platform = await startPlatform();

const says = (page: Page, words: string) => page.getByRole('status').filter({ hasText: words }).waitFor();

async function openSettings(page: Page): Promise<void> {
  await page.goto('/?embed=settings');
  await page.locator('[data-security-biometric]').waitFor();
}

test('by keyboard alone: a wrong password keeps what was typed, the right one opens the office, and the device is known from then on', async () => {
  const page = await platform.visit();
  const other = await page.context().newPage();
  await other.goto('/register');
  await page.goto('/register');
  await page.keyboard.press('Tab');
  await page.keyboard.type('member@zunt.example');
  await page.keyboard.press('Tab');
  await page.keyboard.type('lantern harbour');
  await page.keyboard.press('Enter');
  await says(page, 'The email address or the password is not right.');
  expect(await page.getByLabel('Email').inputValue()).toBe('member@zunt.example');
  await page.keyboard.type(' 7');
  await page.keyboard.press('Enter');
  await Promise.all([page.waitForURL('**/office'), other.waitForURL('**/office')]);

  await page.context().clearCookies({ name: /-member$/ });
  await platform.next({ path: '/auth/recognised', drop: true });
  await page.goto('/');
  await page.getByText('Contract draft for the tower lease').first().waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
  await page.context().clearCookies({ name: /-member$/ });
  await page.goto('/office');
  await page.waitForURL('**/office');
});

test('what is typed before the page’s script arrives stays, and an early Enter does no harm', async () => {
  const page = await platform.visit();
  let arrive = (): void => {};
  const isTyped = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/assets/register-*.js', async (route) => {
    await isTyped;
    await route.continue();
  });
  await page.goto('/register?next=%2F%3Fapp%3D1%26view%3Dmail', { waitUntil: 'commit' });
  await page.getByLabel('Email').fill('second@zunt.example');
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await page.keyboard.press('Enter');
  arrive();
  await page.locator('[data-password-eye]').waitFor();
  await page.keyboard.press('Enter');
  await page.waitForURL('**/?app=1&view=mail');
});

test('a sign-in goes again where its answer is lost; lost twice it says so, and the next press returns to the page that was wanted', async () => {
  const page = await platform.visit();
  await platform.next({ path: '/auth/sign-in', drop: true, count: 2 });
  await page.goto('/register#register');
  await page.getByText('an administrator can invite you').waitFor();
  await page.goto('/register?next=%2F%3Fapp%3D1%26view%3Dmail#login');
  await page.getByRole('button', { name: 'Jonas Weber' }).click();
  await says(page, 'The sign-in service could not be reached.');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.waitForURL('**/?app=1&view=mail');
});

test('a browser that refuses the sign-in’s cookie is told so before the password goes out', async () => {
  const page = await platform.visit();
  const sent: string[] = [];
  page.on('request', (request) => sent.push(new URL(request.url()).pathname));
  const refusing = '**/auth/cookies';
  await page.route(refusing, (route) => route.fulfill({ json: { isKept: false, secure: 'https://localhost:8443' } }));
  await page.goto('/register?next=%2Foffice');
  await page.getByRole('button', { name: 'Jonas Weber' }).click();
  await says(page, 'Open this one with https://');
  expect(await page.getByRole('link', { name: 'Open with https' }).getAttribute('href')).toBe(
    'https://localhost:8443/register?next=%2Foffice',
  );
  expect(sent).not.toContain('/auth/sign-in');
  await page.unroute(refusing);
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.waitForURL('**/office');
});

test('a lost phone whose page was closed forgets what lies on it before anything shows, and keeps what is written after the next sign-in', async () => {
  const phone = await platform.visit('third@zunt.example', PHONE);
  await phone.goto('/register');
  await phone.evaluate(() => localStorage.setItem('zunt-letter-draft:', 'Dear Otto'));
  const context = phone.context();
  const open = await context.newPage();
  await open.goto('/bank');
  await phone.close();
  const admin = await platform.visit('admin@zunt.example');
  const headers = { Origin: platform.address };
  const data = { email: 'third@zunt.example', turnOffSecondStep: false, requestId: '' };
  await admin.request.post('/admin/api/passwords/lost-phone', { data, headers });

  const found = await context.newPage();
  await found.goto('/office');
  await found.getByRole('button', { name: 'Jonas Weber' }).waitFor();
  expect(await found.evaluate(() => localStorage.getItem('zunt-letter-draft:'))).toBeNull();
  await expect.poll(() => open.getByText('Marta Keller').count()).toBe(0);
  await found.evaluate(() => localStorage.setItem('zunt-letter-draft:', 'Dear Lena'));
  await found.getByRole('button', { name: 'Jonas Weber' }).click();
  await found.waitForURL('**/office');
  expect(await found.evaluate(() => localStorage.getItem('zunt-letter-draft:'))).toBe('Dear Lena');
  const password = { email: data.email, password: PASSWORD, passwordRepeat: PASSWORD, mustChange: false, turnOffSecondStep: false };
  await admin.request.post('/admin/api/passwords', { data: { ...password, requestId: '' }, headers });
});

test('of several tabs all go on once somebody signs in in one, but for whoever types there', async () => {
  const bank = await platform.visit();
  await bank.goto('/bank');
  const open = async (address: string) => {
    const page = await bank.context().newPage();
    await page.goto(address);
    await page.getByRole('button', { name: 'Anna Berg' }).waitFor();
    return page;
  };
  const [waiting, typing, signing] = [await open('/register?next=%2Fsearch'), await open('/register'), await open('/register')];
  await type(typing, '#email', 'jonas');
  const isAnew = bank.waitForEvent('load');
  await signing.getByRole('button', { name: 'Anna Berg' }).click();
  await Promise.all([isAnew, waiting.waitForURL('**/search'), signing.waitForURL('**/office')]);
  expect(await bank.evaluate(() => document.documentElement.dataset.pageOwner)).toContain('member=member');
  expect(await typing.locator('#email').inputValue()).toBe('jonas');
});

test('who finishes a sign-in that they began in another one’s page, and is in by now, loses none of their own pages or calls', async () => {
  const begun = await platform.visit('member@zunt.example');
  await begun.goto('/register');
  await type(begun, '#email', 'second@zunt.example');
  const office = await begun.context().newPage();
  await office.goto('/register');
  await office.getByRole('button', { name: 'Jonas Weber' }).click();
  await office.waitForURL('**/office');
  await expect.poll(() => begun.evaluate(() => document.documentElement.dataset.pageOwner)).toBe('member=second');
  const told = await office.evaluateHandle(() => {
    const news: string[] = [];
    new BroadcastChannel('zunt-signed-in').addEventListener('message', ({ data }) => news.push(data));
    return news;
  });
  await type(begun, '#password', PASSWORD);
  await begun.getByRole('button', { name: 'Sign in' }).click();
  await expect.poll(() => told.jsonValue()).toEqual(['signed in']);
});

test('whose session ends signs in in a window beside the page, which then goes on with everything typed and pressed in it', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/?app=1');
  await page.getByText('Contract draft for the tower lease').first().waitFor();
  await page.context().clearCookies();
  await page.locator('.message-card', { hasText: 'Friday in Vienna' }).click();
  await type(page, '#globalSearch', 'half a thought');
  await page.getByRole('link', { name: 'Sign in' }).click();
  const login = page.frameLocator('iframe[src*="relogin=1"]');
  await login.getByRole('button', { name: 'Anna Berg' }).click();
  await page.locator('#accountButton').waitFor();
  await page.locator('iframe[src*="relogin=1"]').waitFor({ state: 'detached' });
  expect(await page.locator('#globalSearch').inputValue()).toBe('half a thought');
  await page.locator('#messageReader').getByRole('heading', { name: 'Friday in Vienna' }).waitFor();
});

test('on a phone the sign-in comes over the address book, which hides the way to it, and the contact can be saved then', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/?app=1');
  await page.getByText('Contract draft for the tower lease').first().waitFor();
  await page.evaluate(() => window.zuntWindowGoto?.('contacts', { remove() {} }));
  await page.locator('.contact-row-open').first().click();
  await page.locator('#contactEditorNickname').fill('Half a thought');
  await page.context().clearCookies();
  await page.locator('#contactRailSave').click();
  await page.frameLocator('iframe[src*="relogin=1"]').getByRole('button', { name: 'Anna Berg' }).click();
  await page.locator('iframe[src*="relogin=1"]').waitFor({ state: 'detached' });
  await page.locator('#contactRailSave').click();
  await page.locator('.toast', { hasText: 'saved' }).waitFor();
});

test('who signs in on somebody else’s device finds nothing of theirs in the page that was left open', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/?app=1');
  await page.getByText('Contract draft for the tower lease').first().waitFor();
  await type(page, '#globalSearch', 'lease');
  await page.locator('.search-row').first().waitFor();
  const office = await page.context().newPage();
  await office.goto('/office');
  const chat = office.frameLocator('iframe[src*="embed=messages"]').locator('[data-chat-key="direct:third"]');
  await chat.waitFor();
  await page.request.post('/auth/sign-in', {
    data: { email: 'second@zunt.example', password: PASSWORD },
    headers: { Origin: platform.address },
  });
  // The page learns of it with its next answer: that of this press, or of what it asks by itself.
  await Promise.race([page.waitForEvent('load'), page.locator('.search-row').first().click()]);
  await page.locator('#accountButton', { hasText: 'Jonas Weber' }).waitFor();
  await page.locator('.message-card').first().waitFor();
  expect(await page.locator('#globalSearch').inputValue()).toBe('');
  expect(await page.getByText('lease').count()).toBe(0);
  await chat.click();
  await office.getByRole('heading', { name: 'Jonas' }).waitFor();
});

test('who signs in again for a window of the administration leaves the member’s mailbox open beside it', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto(`/register?next=${encodeURIComponent('/?embed=contacts&as=admin')}#login`);
  await page.getByRole('button', { name: 'Pavel Novák' }).click();
  await page.waitForURL('**/?embed=contacts&as=admin');
  const identity = (headers = {}) =>
    page.request.get('/api/mailboxes', { headers }).then(async (answer) => (await answer.json()).identity.id);
  expect([await identity(), await identity({ 'X-Zunt-Session': 'admin' })]).toEqual(['member', 'admin']);

  // Signed out of elsewhere, the administration leaves its window in the member's office, and the office stays.
  const office = await page.context().newPage();
  await office.goto('/office');
  await office.evaluate(() => window.zuntDesktopWindow?.('/admin/bank/holvant', { name: 'bankback' }));
  await office.frameLocator('iframe[src*="/admin/bank"]').getByText('Back office · Pavel Novák').waitFor();
  await page.goto(`/register?next=${encodeURIComponent('/admin/bank/holvant')}`);
  await page.getByRole('button', { name: 'Sign out' }).click();
  await office.frameLocator('iframe[src*="/admin/bank"]').getByRole('heading', { name: 'Administration' }).waitFor();
  expect(office.url()).toContain('/office');
});

test('who has no mailbox yet finds the way out, the password and the second step behind their name', async () => {
  const page = await platform.visit('new@zunt.example');
  await page.goto('/?app=1');
  const registration = page.frameLocator('iframe[src*="embed=contacts"]');
  await registration.getByRole('heading', { name: 'Your registration' }).waitFor();
  const firstName = registration.getByLabel('First name');
  await expect.poll(() => firstName.inputValue()).toBe('Aiko');
  await page.keyboard.type('Mara');
  expect(await firstName.inputValue()).toBe('Mara');
  await page.locator('#accountButton').click();
  const settings = page.frameLocator('iframe[src*="embed=settings"]');
  await settings.getByRole('button', { name: 'Change password' }).waitFor();
  await settings.getByRole('button', { name: 'Sign out' }).click();
  await page.waitForURL('**/register*');
});

test('a passkey made in the settings signs in; a dismissed prompt is asked again, also after a phone’s Back; the last one goes with its own word only', async () => {
  const page = await platform.visit('third@zunt.example', PHONE);
  const { isThere } = await passkeysOf(page);
  await openSettings(page);
  await page.getByRole('button', { name: 'Add this device' }).click();
  await page.getByText('Face ID / fingerprint is on for this device.').waitFor();
  await page.evaluate(() => window.zuntSignIn?.signOut());

  await signIn(page, 'third@zunt.example');
  const confirm = page.getByRole('button', { name: 'Use Face ID or fingerprint' });
  await isThere(false);
  await confirm.click();
  await says(page, 'Face ID or fingerprint was cancelled.');
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.goBack();
  await says(page, 'Sign-in cancelled.');

  await page.getByRole('button', { name: 'Sign in' }).click();
  await isThere(true);
  await platform.next({ path: '/auth/sign-in/biometric', drop: true });
  await confirm.click();
  await page.waitForURL('**/office');
  // Not to the sign-in.
  await page.goBack();
  expect(new URL(page.url()).pathname).toBe('/');

  page.on('dialog', (dialog) => void dialog.accept());
  await openSettings(page);
  await isThere(false);
  await page.getByRole('button', { name: /^Remove / }).click();
  await says(page, 'Face ID or fingerprint was cancelled.');
  await isThere(true);
  await platform.next({ path: '/auth/security/biometric/remove', drop: true });
  await page.getByRole('button', { name: /^Remove / }).click();
  await page.getByText('Off. Add this device, and every sign-in').waitFor();
});

test('who was given a password chooses an own one; seven characters are not sent', async () => {
  const admin = await platform.visit('admin@zunt.example');
  const given = { email: 'seller@zunt.example', password: 'given by Pavel', passwordRepeat: 'given by Pavel', mustChange: true };
  const set = await admin.context().request.post('/admin/api/passwords', { data: given, headers: { Origin: platform.address } });
  expect(set.ok()).toBe(true);
  const page = await platform.visit(undefined, PHONE);
  const sent: string[] = [];
  page.on('request', (request) => void sent.push(new URL(request.url()).pathname));
  await signIn(page, 'seller@zunt.example', 'given by Pavel');
  const chosen = page.getByLabel('New password (at least 8 characters)');
  await chosen.fill('1234567');
  await page.getByRole('button', { name: 'Save and continue' }).click();
  expect(await accessibilityFindings(page)).toEqual([]);
  expect(sent).not.toContain('/auth/sign-in/change-password');
  await chosen.fill('12345678');
  await page.getByRole('button', { name: 'Save and continue' }).click();
  await page.waitForURL('**/office');
});

test('who has no mailbox makes one in the office, and is in it without a question', async () => {
  const page = await platform.visit('new@zunt.example');
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  const form = page.frameLocator('iframe[src*="embed=contacts"]');
  const failed: boolean[] = [];
  await page.route('**/registration-*.js', async (route) => {
    failed.push(await form.getByRole('button', { name: 'Try again' }).isVisible());
    await route.continue();
  });
  await page.goto('/office');
  await form.getByLabel('Your own email address').fill('aiko.tanaka');
  expect(failed).toEqual([false]);
  await form.locator('#contactEditorDivisionCategory').selectOption('harbour');
  await form.locator('#contactEditorPassword').fill('a harbour of my own');
  await form.locator('#contactEditorPasswordRepeat').fill('a harbour of my own');
  await platform.next({ path: '/api/zuvedizuz/activate', drop: true });
  await form.locator('#contactEditorSave').click();
  await page.waitForURL('**/?app=1&profile=*');
  await page.getByText('Inbox is clear').waitFor();
  expect(asked).toEqual([]);
});

test('who signs out leaves nothing on screen: not in the other windows, nor when somebody steps back', async () => {
  const page = await platform.visit('member@zunt.example');
  const other = await page.context().newPage();
  for (const each of [page, other]) {
    await each.goto('/');
    await each.getByText('Contract draft for the tower lease').first().waitFor();
  }
  const cards = await page.context().newPage();
  await cards.goto('/marketplace/hall/holvant/card-suite');
  await cards.getByRole('heading', { name: 'Cardwright' }).waitFor();
  await page.goto('/office');
  await page.getByRole('button', { name: 'APPs' }).click();
  await platform.next({ path: '/auth/sign-out', drop: true });
  await page.frameLocator('iframe[src*="/register"]').getByRole('button', { name: 'Sign out' }).click();
  await page.waitForURL('**/register?next=%2Foffice#login');
  await other.waitForURL('**/register?next=%2F#login');
  await cards.waitForURL('**/register?next=*card-suite#login');
  await page.goBack();
  await page.waitForURL('**/register?next=%2F#login');
});

test.each([
  ['another person', 'member@zunt.example'],
  ['nobody', undefined],
])('who steps back to a page that the browser kept of %s gets their own', async (_, before) => {
  const page = await platform.visit(before);
  await page.goto('/exchange');
  await page.goto('/register');
  await page.context().request.post('/auth/sign-in', {
    data: { email: 'third@zunt.example', password: PASSWORD },
    headers: { Origin: platform.address },
  });
  await page.goBack();
  const shown = () =>
    page.evaluate(() => [document.documentElement.dataset.pageOwner, performance.getEntriesByType('navigation')[0]!.toJSON().type]);
  await expect.poll(shown).toEqual(['member=third', 'reload']);
});

test('what somebody had begun leaves the screen when they sign out in another tab, and is there for them alone', async () => {
  const office = await platform.visit('third@zunt.example');
  const [bank, desk, other] = [await office.context().newPage(), await office.context().newPage(), await office.context().newPage()];
  const writing = async () => {
    await office.waitForURL('**/office');
    const chats = office.frameLocator('iframe[src*="embed=messages"]');
    await chats.locator('[data-chat-key="direct:member"]').click();
    return chats.locator('#teamMessageBody');
  };
  await office.goto('/office');
  await (await writing()).fill('Half a word');
  await bank.goto('/bank');
  await bank.getByRole('button', { name: 'Money' }).click();
  const recipient = bank.getByLabel('To account number, email or IBAN');
  await recipient.fill('Half a recipient');
  await desk.goto('/office');
  const chats = desk.frameLocator('iframe[src*="embed=messages"]');
  await chats.getByRole('button', { name: 'New chat' }).click();
  await chats.getByRole('button', { name: 'New contact' }).click();
  const question = desk.frameLocator('iframe[src*="embed=contacts"]').locator('#contactIxoInput');
  await question.fill('Half a question');
  const cover = bank.getByRole('heading', { name: 'You are signed out' });
  let arrive = (): void => {};
  const isNextOneIn = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // On a slow line the cover comes after the next person. The page waits for its own one from the sign-out on.
  await desk.route('**/covered-page-*', async (route) => {
    await isNextOneIn;
    await route.continue();
  });
  await other.goto('/register');
  await other.getByRole('button', { name: 'Sign out' }).click();
  await other.getByRole('region', { name: 'Signed in' }).waitFor({ state: 'hidden' });
  await office.waitForURL('**/register?next=%2Foffice#login');
  await cover.waitFor();
  const onTop = await recipient.evaluate((field) => {
    const { left, top } = field.getBoundingClientRect();
    return document.elementFromPoint(left + 5, top + 5)?.closest('dialog')?.ariaLabel;
  });
  expect(onTop).toBe('Signed out');
  await other.getByRole('button', { name: 'Jonas Weber' }).click();
  await other.waitForURL('**/office');
  expect(await (await writing()).inputValue()).toBe('');
  arrive();
  const signIn = office.context().waitForEvent('page');
  await bank.getByRole('link', { name: 'Sign in' }).click();
  await (await signIn).getByRole('button', { name: 'Marta Keller' }).click();
  await cover.waitFor({ state: 'detached' });
  expect(await recipient.inputValue()).toBe('Half a recipient');
  expect(await (await writing()).inputValue()).toBe('Half a word');
  await desk.getByRole('heading', { name: 'You are signed out' }).waitFor({ state: 'detached' });
  expect(await question.inputValue()).toBe('Half a question');
  expect(await desk.locator('iframe[src*="/register"]').count()).toBe(0);
});

test('nothing of somebody stays open where another one signs in without a sign-out, nor of the administration that ends with its member', async () => {
  const bank = await platform.visit('admin@zunt.example');
  await bank.goto('/bank');
  await bank.getByText('Pavel Novák').first().waitFor();
  const [office, other] = [await bank.context().newPage(), await bank.context().newPage()];
  await office.goto('/admin/bank/holvant');
  await office.getByText('Back office · Pavel Novák').waitFor();
  // Their session may have ended by itself: the page of the sign-in knows nobody then.
  await other.context().clearCookies({ name: /-member$/ });
  await other.goto('/register');
  await other.getByRole('button', { name: 'Jonas Weber' }).click();
  await bank.getByText('Jonas Weber').first().waitFor();
  await office.waitForURL('**/register?*');
});

test('the newest words of an open mail are in its draft after a sign-out in another tab', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/?embed=compose&profile=member');
  await page.locator('#composeSubject').fill('Words before leaving');
  await page.locator('#composeBodyEditor').click();
  const saved = page.waitForResponse('**/api/mail/draft');
  await page.keyboard.type('The first');
  await saved;
  await page.keyboard.type(' and the newest words');
  const other = await page.context().newPage();
  await other.goto('/register');
  await other.getByRole('button', { name: 'Sign out' }).click();
  await other.getByRole('region', { name: 'Signed in' }).waitFor({ state: 'hidden' });
  // Kept as they are, they need not stay on screen.
  await page.waitForURL('**/register?next=*');
  const again = await platform.visit('member@zunt.example');
  const drafts = await (await again.request.get('/api/mail?profile=member&folder=drafts')).json();
  expect(JSON.stringify(drafts.messages)).toContain('The first and the newest words');
});

test('the sign-in page says who is signed in and lets them go on; the app selector lets them out', async () => {
  const page = await platform.visit('second@zunt.example');
  await page.goto('/register');
  await page.getByRole('region', { name: 'Signed in' }).getByText('Jonas Weber').waitFor();
  await page.getByRole('link', { name: 'Go on' }).click();
  await page.waitForURL('**/office');
  await page.goto('/app');
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.waitForURL('**/register?next=%2Fapp#login');
  expect((await page.request.get('/api/mailboxes')).status()).toBe(401);
});

test('from one’s own name it is two presses out, in the office and on the other pages', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/exchange/register');
  await page.getByRole('button', { name: 'Anna Berg' }).click();
  const apps = page.frameLocator('iframe[src*="/app?"]');
  await apps.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('banner').getByRole('button', { name: 'Login' }).waitFor();

  const office = await platform.visit('member@zunt.example');
  await office.goto('/?app=1');
  await office.locator('#accountButton').click();
  await office.getByRole('dialog', { name: 'Signature Composer' }).getByRole('button', { name: 'Sign out' }).click();
  await office.getByRole('textbox', { name: 'Password' }).waitFor();
});

test('a page that comes back from the browser’s page cache starts anew', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/app');
  await page.getByText('Anna Berg').waitFor();
  await page.context().clearCookies();
  // The browsers that run tests keep no pages, so what others send is sent here.
  await page.evaluate(() => void dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));
  await page.waitForURL('**/register?next=%2Fapp#login');
});

test('nor does Firefox, which keeps no page of ours, show its own copy of the markup', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.addInitScript(() => Object.assign(window, { mozInnerScreenX: 0 }));
  await page.goto('/press');
  await page.goto('/marketplace');
  await page.context().clearCookies();
  await page.goBack({ waitUntil: 'commit' });
  await expect.poll(() => page.evaluate(() => document.documentElement.dataset.pageOwner).catch(() => undefined)).toBe('');
});
