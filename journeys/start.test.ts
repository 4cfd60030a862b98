import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();
const MEMBER = 'member@zunt.example';

const started = (page: Page) => page.locator('#messageTotal', { hasText: /message/ }).waitFor({ state: 'attached' });
const value = (page: Page, id: string) => page.locator(id).inputValue();

test('who is not signed in goes to the sign-in and comes back; a chat window goes to the guest chat', async () => {
  const page = await platform.visit();
  const asked: string[] = [];
  page.on('request', (request) => asked.push(new URL(request.url()).pathname));
  await page.goto('/?view=messages');
  await page.waitForURL('**/register?next=%2F%3Fview%3Dmessages#login');
  // They never waited for a member's page.
  expect(asked).not.toContain('/api/mailboxes');
  await page.goto('/?embed=messages');
  await page.waitForURL('**/chatixo/');
});

test('a known device whose session has ended signs in by itself, in place', async () => {
  const page = await platform.visit(MEMBER);
  const context = page.context();
  await context.clearCookies({ name: /-member$/ });
  await page.goto('/?app=1');
  await started(page);
  expect(new URL(page.url()).search).toBe('?app=1');
});

test('the launch address fills in a room and an invitation, but only a well-formed one', async () => {
  const page = await platform.visit(MEMBER);
  await page.goto(`/?view=messages&room=${'abcdefgh'.repeat(5)}`);
  await expect.poll(() => value(page, '#conferenceRoom')).toBe('ABCDEFGH'.repeat(4));
  await page.goto('/?playInvite=0A1B2C3D4E');
  await expect.poll(() => value(page, '#teamMessageBody')).toMatch(/^Come and play.*\/children\?universe=garden&room=0A1B2C3D4E$/);
  await page.goto('/?playInvite=0a1b2c3d4e');
  await started(page);
  expect(await value(page, '#teamMessageBody')).toBe('');
});

test('a page whose script and sheet are lost on the line asks for them again', async () => {
  const page = await platform.visit(MEMBER);
  await page.route(/\/assets\/office-.*\.(js|css)$/, (route) => route.abort(), { times: 2 });
  await page.goto('/office');
  await page.getByText(/^Good \w+, Anna$/).waitFor();
  expect(await page.locator('#glassRow').evaluate((row) => getComputedStyle(row).display)).toBe('grid');
});

test('a lost script that reads its settings between its own tags finds them there when it is asked for again', async () => {
  const page = await platform.visit(MEMBER);
  let count = 0;
  const script = { contentType: 'text/javascript', body: 'document.title = document.currentScript.text' };
  await page.route('/exchange/world-markets', (route) => (++count > 1 ? route.fulfill(script) : route.abort()));
  await page.goto('/exchange/market');
  await page.locator('#world').scrollIntoViewIfNeeded();
  await expect.poll(() => page.title()).toContain('"tabs"');
});

test.each(['js', 'css'])('a page starts though the line has swallowed its %s', async (kind) => {
  const page = await platform.visit(MEMBER);
  await page.clock.install();
  let count = 0;
  await page.route(new RegExp(`/assets/office-.*\\.${kind}$`), (route) => (++count > 1 ? route.continue() : undefined));
  await page.goto('/office', { waitUntil: 'commit' });
  await page.locator('body').waitFor({ state: 'attached' });
  // With these clocks nothing tells how fast the line is.
  await page.clock.runFor(121_000);
  await page.getByText(/^Good \w+, Anna$/).waitFor();
});

test('the city and its pictures come once the line is back', async () => {
  const page = await platform.visit(MEMBER);
  await page.route('**/marketplace/api/menu', (route) => route.abort(), { times: 1 });
  await page.route('**/marketplace/pictures/*', (route) => route.abort(), { times: 4 });
  await page.goto('/');
  const broken = () =>
    page.locator('#appHeaderMenuStrip img').evaluateAll((all) => {
      const asked = (all as HTMLImageElement[]).filter(({ complete, currentSrc }) => complete && currentSrc);
      return asked.length > 0 ? asked.filter(({ naturalWidth }) => naturalWidth === 0).length : 'none yet';
    });
  await expect.poll(broken).toBe(0);
});

test('a page that fails in a loop reports ten times', async () => {
  const page = await platform.visit(MEMBER);
  const reports: string[] = [];
  await page.route('/api/client-errors', (route) => {
    reports.push(route.request().postDataJSON().message);
    return route.fulfill({ json: {} });
  });
  await page.goto('/');
  await started(page);
  await page.evaluate(() => {
    for (let count = 1; count <= 12; count++) setTimeout(() => (count % 2 ? Promise.reject(`no ${count}`) : JSON.parse('{')));
    return new Promise((resolve) => setTimeout(resolve, 50));
  });
  await expect.poll(() => reports.length).toBe(10);
  expect(reports).toContain('no 1');
  expect(reports).toContainEqual(expect.stringContaining('JSON'));
});

test.each([
  ['/', '#messageList .message-card'],
  ['/?embed=settings', '[data-panel="settings"]'],
  ['/?embed=message', '#readerEmpty'],
])('%s says why it did not start, and starts when it is asked again', async (address, content) => {
  const page = await platform.visit(MEMBER);
  await platform.next({ path: '/api/mailboxes', status: 500, count: 2 });
  await page.goto(address);
  await page.getByText('Request failed (500)').waitFor();
  const refresh = page.getByRole('button', { name: 'Refresh' });
  await refresh.click();
  await page.getByText('Not connected').waitFor();
  await refresh.click();
  await page.locator(content).first().waitFor();
  expect(await page.getByText('Request failed (500)').isVisible()).toBe(false);
});

test('a page that found no line starts by itself once there is one', async () => {
  const page = await platform.visit(MEMBER);
  await page.route('**/api/mailboxes', (route) => route.abort());
  await page.goto('/');
  await page.getByText('No connection').waitFor();
  await page.unroute('**/api/mailboxes');
  await page.locator('#messageList .message-card').first().waitFor();
});

test('a message stays open in its window while its reader signs in again', async () => {
  const page = await platform.visit(MEMBER);
  const { messages } = await (await page.request.get('/api/mail?profile=member&folder=inbox')).json();
  await page.goto(`/?embed=message&message=${messages[0].id}`);
  const subject = page.getByRole('heading', { name: messages[0].subject });
  await subject.waitFor();
  await page.context().clearCookies();
  await page.getByRole('button', { name: 'Archive' }).click();
  const login = page.frameLocator('iframe[src*="relogin=1"]').getByRole('button', { name: 'Anna Berg' });
  await login.waitFor();
  // Back from where the password is kept
  const refused = page.waitForResponse('**/api/mailboxes');
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  expect((await refused).status()).toBe(401);
  const taken = page.waitForResponse('**/api/mailboxes');
  await login.click();
  expect((await taken).status()).toBe(200);
  await page.locator('iframe[src*="relogin=1"]').waitFor({ state: 'detached' });
  expect(await subject.isVisible()).toBe(true);
});

test('a device that was locked out forgets what it kept', async () => {
  const page = await platform.visit(MEMBER);
  await page.goto('/');
  await started(page);
  await page.evaluate(async () => {
    localStorage.setItem('kept', '1');
    await caches.open('kept');
    await new Promise<void>((resolve) => {
      const opening = indexedDB.open('kept');
      opening.onsuccess = () => {
        opening.result.close();
        resolve();
      };
    });
  });
  await platform.next({ path: '/auth/recognised', status: 401, body: {} });
  await platform.next({ path: '/auth/locked-out', body: { cleared: true } });
  await platform.next({ path: '/api/mail', count: 2, status: 401, body: { error: 'This device was locked.' } });
  const anew = page.waitForEvent('load');
  await page.locator('#refreshButton').click();
  // Nothing that was open stays on the screen either.
  await anew;
  const kept = await page.evaluate(async () => [
    localStorage.getItem('kept'),
    await caches.has('kept'),
    (await indexedDB.databases()).some(({ name }) => name === 'kept'),
  ]);
  expect(kept).toEqual([null, false, false]);
});

test('an installed app opens the chats once, not again when its window is loaded anew', async () => {
  const page = await platform.visit(MEMBER, { userAgent: 'Mozilla/5.0 (Macintosh) ZUNTLandApp' });
  const chats = page.locator('iframe[src*="embed=messages"]');
  await page.goto('/?app=1');
  await chats.waitFor();
  await page.reload();
  await started(page);
  expect(await chats.count()).toBe(0);
});

test.each([
  ['documents', 'DOROVarez', '#documentsClose'],
  ['settings', 'Sign-in and security', '#securityClose'],
  ['mail', 'Email', '#messageList'],
])('the %s window shows its feature alone from its first paint on', async (key, title, inside) => {
  const page = await platform.visit(MEMBER);
  // Without scripts but the bootstrap, the page stands as it is first painted.
  await page.route(/\/assets\/main-.*\.js/, (route) => route.abort());
  await page.goto(`/?embed=${key}`);
  expect(await page.title()).toBe(title);
  expect(await page.locator(inside).isVisible()).toBe(true);
  for (const other of ['.top-bar', '.rail', '#appHeaderMenu']) expect(await page.locator(other).isVisible()).toBe(false);
});
