import type { FrameLocator, Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import type { Panel } from '#windows/bridges.ts';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
async function openPanel(page: Page, path: string, title: string): Promise<{ panel: Locator; inside: FrameLocator }> {
  await page.waitForFunction(() => 'zuntDesktopWindow' in window);
  await page.evaluate(([path, title]) => window.zuntDesktopWindow?.(path!, { name: title, title }), [path, title]);
  const panel = page.getByRole('dialog', { name: title, exact: true });
  await panel.and(page.locator(':not(.zunt-loading)')).waitFor();
  return { panel, inside: panel.frameLocator('iframe') };
}

async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  await page.mouse.move(...from);
  await page.mouse.down();
  // In one stride over other windows: what is under the pointer must not take it away.
  await page.mouse.move(...to);
  await page.mouse.move(...to);
  await page.mouse.up();
}

test('a window follows the pointer, is sized at its edge, made full size and closed', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  const { panel: below } = await openPanel(page, '/exchange', 'Exchange');
  const { panel } = await openPanel(page, '/search', 'Search');
  const start = (await panel.boundingBox())!;
  // As beside another app for a moment.
  await page.setViewportSize({ width: 720, height: 600 });
  await expect.poll(() => panel.boundingBox()).toEqual({ x: 0, y: 0, width: 720, height: 600 });
  await page.setViewportSize({ width: 1440, height: 900 });
  await expect.poll(() => panel.boundingBox()).toEqual(start);
  const bar = (await panel.locator('.room-window-bar').boundingBox())!;
  const grip: [number, number] = [bar.x + 18, bar.y + bar.height / 2];
  await drag(page, grip, [grip[0] - 230, grip[1] + 60]);
  expect(await panel.boundingBox()).toEqual({ ...start, x: start.x - 230, y: start.y + 60 });

  const { x, y, width, height } = (await panel.boundingBox())!;
  await drag(page, [x + width - 3, y + 300], [x + width + 97, y + 300]);
  expect(await panel.boundingBox()).toEqual({ x, y, width: width + 100, height });
  await drag(page, [x + 300, y + 9], [x + 300, y - 41]);
  expect(await panel.boundingBox()).toEqual({ x, y: y - 50, width: width + 100, height });

  await panel.getByRole('button', { name: 'Full size' }).click();
  expect(await panel.boundingBox()).toEqual({ x: 0, y: 0, width: 1440, height: 900 });
  await panel.getByRole('button', { name: 'Back to window' }).click();
  await panel.getByRole('button', { name: 'Close', exact: true }).first().click();
  await panel.waitFor({ state: 'detached' });
  await below.getByRole('button', { name: 'Close', exact: true }).first().click();
  await below.waitFor({ state: 'detached' });
});

test('whoever goes back to an earlier window has the keyboard there, also in the eyes of its page', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  const { panel: earlier, inside } = await openPanel(page, '/search', 'Search');
  const { panel: later } = await openPanel(page, '/exchange', 'Exchange');
  const hasKeyboard = (panel: Locator) => panel.evaluate((shown) => shown.contains(document.activeElement));
  const field = inside.getByRole('searchbox').first();
  // By its head, where a press may also move it.
  await earlier.click({ position: { x: 300, y: 9 } });
  expect(await hasKeyboard(earlier)).toBe(true);
  await field.fill('Le');
  // Firefox tells a page's document, too, that it is left.
  await field.evaluate(({ ownerDocument: left }) =>
    left.addEventListener('blur', ({ target }) => target !== left && left.dispatchEvent(new Event('blur')), { capture: true }),
  );
  // Right of the earlier one.
  await later.click({ position: { x: 890, y: 400 } });
  expect(await hasKeyboard(later)).toBe(true);
  // Whoever was writing there goes on.
  await earlier.click({ position: { x: 300, y: 9 } });
  await page.keyboard.type('ase');
  expect(await field.inputValue()).toBe('Lease');
});

test('no page in a window leads the office into it', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  for (const path of ['/exchange', '/exchange/market', '/marketplace/contracts']) {
    const { inside } = await openPanel(page, path, path);
    expect(await inside.locator(':is([href="/office"], [data-page-before]):visible').count()).toBe(0);
  }
  const { inside } = await openPanel(page, '/?app=1', 'ZUVEDizuz');
  await inside.getByRole('button', { name: 'More places' }).click();
  await inside.getByRole('button', { name: 'My hall' }).waitFor();
  await inside.getByRole('button', { name: 'Office', exact: true }).waitFor({ state: 'hidden' });
});

test('a running save holds its window, and going back inside keeps it', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  const { panel, inside } = await openPanel(page, '/?embed=mail', 'Email');
  await inside.locator('body').evaluate(() => Object.assign(window, { endSave: window.zuntWindowClose?.begin() }));
  const warned = page.waitForEvent('dialog').then(async (dialog) => {
    await dialog.accept();
    return dialog.message();
  });
  const close = panel.locator('.room-window-bar').getByRole('button', { name: 'Close' });
  await close.click();
  expect(await warned).toContain('A save or upload is still running.');
  expect(await panel.isVisible()).toBe(true);
  await inside.locator('body').evaluate(() => (window as unknown as { endSave(): void }).endSave());

  // Its list is there: the page hears what the desk asks.
  await inside.locator('.message-card').first().waitFor();
  const view = inside.locator('#mailView');
  await view.evaluate((element) => element.classList.add('message-open'));
  const back = () => panel.locator('[data-act="back"]').dispatchEvent('click');
  await back();
  await inside.locator('#mailView:not(.message-open)').waitFor();
  await expect.poll(() => panel.evaluate((shown) => (shown as Panel).stepped)).toBeGreaterThan(0);
  await back();
  await panel.waitFor({ state: 'detached' });
});

test('on a phone a window fills the screen and closes by touch', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/press');
  for (const [path, title] of [
    ['/?embed=mail', 'Email'],
    ['/?embed=documents', 'DOROVarez'],
    ['/office', 'Office'],
    ['/nowhere', 'Not there'],
  ] as const) {
    const { panel } = await openPanel(page, path, title);
    expect(await panel.boundingBox()).toEqual({ x: 0, y: 0, width: 390, height: 844 });
    const controls = panel.locator('.room-window-bar').getByRole('button');
    expect(await controls.evaluateAll((all) => all.map((control) => control.getAttribute('aria-label')))).toEqual(['Close']);
    await controls.tap();
    await panel.waitFor({ state: 'detached' });
  }
});

test('a keyboard over the page moves no window, leaves the field in use in sight, and whoever scrolls away from it there', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  const box = async (selector: string) => (await page.locator(selector).boundingBox())!;
  const keyboard = async (height: number) => {
    await page.evaluate((covered) => {
      Object.defineProperty(visualViewport, 'height', { configurable: true, value: innerHeight - covered });
      visualViewport!.dispatchEvent(new Event('resize'));
    }, height);
    const cut = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--seen-cut'));
    await expect.poll(cut).toBe(height ? `${height}px` : '');
  };
  await page.goto('/');
  await page.locator('#placesButton').tap();
  await page.locator('[data-icon-link="/my-shop"]').tap();
  await page.locator('#landWindow').waitFor();
  await keyboard(384);
  expect((await box('#landWindow')).y).toBe(0);
  await keyboard(0);
  await page.locator('#landWindowClose').tap();

  await page.locator('#contactIncubatorLauncher').tap();
  await page.locator('.contact-row', { hasText: 'Felix' }).getByRole('button').first().tap();
  await page.locator('#contactEditorEmail').tap();
  await keyboard(384);
  expect((await box('#contactIncubatorDialog')).y).toBe(0);
  const { y, height } = await box('#contactEditorEmail');
  expect(y + height / 2).toBeLessThan((await box('.contact-rail')).y);

  const scrolled = (by = 0) => page.locator('.contact-editor').evaluate((editor, way) => (editor.scrollTop += way), by);
  const place = await scrolled(600);
  await keyboard(520);
  expect(await scrolled()).toBe(place);

  // Nothing is left of the open card for Back to undo.
  await page.locator('#contactIncubatorClose').tap();
  await expect.poll(() => page.evaluate(() => history.state?.zuntSteps ?? 0)).toBe(0);
});

test("on a tablet a finger reaches what the page shows beside its window's buttons and edges", async () => {
  const page = await platform.visit('member@zunt.example', { viewport: { width: 820, height: 1180 }, hasTouch: true });
  await page.goto('/office');
  const { inside } = await openPanel(page, '/?embed=mail', 'Email');
  await inside.locator('.message-card').first().tap();
  for (const control of ['#readerBack', '#listSelectButton']) {
    await inside.locator(control).waitFor();
    const { x, y, width, height } = (await inside.locator(control).boundingBox())!;
    await page.touchscreen.tap(x + width / 2, y + height / 3);
  }
  await inside.locator('.selecting #selectAll').waitFor();
});

const CHAT = `<body class="zunt-chat-parent-close"><section id="chatContacts"><div class="chat-find-tools"></div></section>
  <header id="chatHead" style="height:60px"></header><button id="chatFullscreen" hidden>Full</button><button id="chatClose" hidden>Close</button></body>`;

test("the chat's header takes the window's controls over once it has room for them", async () => {
  const page = await platform.visit('member@zunt.example');
  await page.route(/embed=messages/, (route) => route.fulfill({ contentType: 'text/html', body: CHAT }));
  await page.goto('/press');
  const { panel, inside } = await openPanel(page, '/?embed=messages', 'Chat IXO');
  const bar = panel.locator('.room-window-bar');
  expect(await bar.isVisible()).toBe(true);

  const body = inside.locator('body');
  await body.evaluate((element) => {
    element.append(Object.assign(document.createElement('style'), { textContent: 'body { --cix-inline-window-controls: 1 }' }));
  });
  await inside.locator('.chat-find-tools #chatClose').waitFor();
  expect(await bar.isVisible()).toBe(false);
  await body.evaluate((element) => element.classList.add('chat-open'));
  await inside.locator('#chatHead #chatFullscreen').waitFor();
  // The bar was what one moved it by.
  const start = (await panel.boundingBox())!;
  const head = (await inside.locator('#chatHead').boundingBox())!;
  await drag(page, [head.x + 200, head.y + 30], [head.x + 140, head.y + 60]);
  expect(await panel.boundingBox()).toEqual({ ...start, x: start.x - 60, y: start.y + 30 });
  await inside.locator('#chatHead #chatFullscreen').click();
  await inside.locator('#chatFullscreen[aria-label="Back to window"]').waitFor();
  await inside.locator('#chatClose').click();
  await panel.waitFor({ state: 'detached' });
});

test("a letter's window moves by the letter's heading", async () => {
  const page = await platform.visit('member@zunt.example');
  const letter = `<body style="margin:0"><div id="letterCreatorDialog"><h1 data-letter-drag-handle style="margin:0;height:60px">Letter</h1></div></body>`;
  await page.route(/embed=letter/, (route) => route.fulfill({ contentType: 'text/html', body: letter }));
  await page.goto('/press');
  const { panel } = await openPanel(page, '/?embed=letter', 'Letter Creator');
  const start = (await panel.boundingBox())!;
  await drag(page, [start.x + 200, start.y + 30], [start.x + 80, start.y + 75]);
  expect(await panel.boundingBox()).toEqual({ ...start, x: start.x - 120, y: start.y + 45 });
});

test.each(['compose', 'conference', 'settings'])('the window of %s moves by its title, and takes the keyboard', async (feature) => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  const { panel, inside } = await openPanel(page, `/?embed=${feature}`, feature);
  await inside.locator(`#${feature}Title`).waitFor();
  const { x, y } = (await panel.boundingBox())!;
  await page.getByRole('link').first().focus();
  await drag(page, [x + 60, y + 24], [x + 10, y + 54]);
  expect(await panel.boundingBox()).toMatchObject({ x: x - 50, y: y + 30 });
  expect(await panel.evaluate((shown) => shown.contains(document.activeElement))).toBe(true);
});

test('a page that is not built with the client gets its windows from the fixed address', async () => {
  const page = await platform.visit('member@zunt.example');
  const markup = `<head><script src="/public-app-window"></script></head>
    <a href="/press/media/report.pdf" target="_blank">Report</a> <a href="/dezezir/checkout" target="zunt-payment-desk">Pay</a>`;
  await page.route('**/elsewhere', (route) => route.fulfill({ contentType: 'text/html', body: markup }));
  await page.goto('/elsewhere');
  await page.getByRole('link', { name: 'Report' }).click();
  await page.getByRole('link', { name: 'Pay' }).dispatchEvent('click', { button: 0 });
  const shown = page.locator('.room-window');
  await shown.nth(1).waitFor();
  expect(
    await shown.evaluateAll((panels) => panels.map((panel) => [panel.dataset.embed, panel.querySelector('iframe')?.getAttribute('src')])),
  ).toEqual([
    ['own-document', `${platform.address}/documents/read?file=%2Fpress%2Fmedia%2Freport.pdf&window=1`],
    ['own-dezezir-checkout-industrial-pac', `${platform.address}/dezezir/checkout?window=1`],
  ]);
  expect((await shown.first().boundingBox())?.width).toBe(1180);
  expect(page.context().pages()).toHaveLength(1);
});

test('the assistant brings the open bank forward, and lets a visitor sign in beside the example', async () => {
  for (const [beside, member] of ['member@zunt.example', undefined].entries()) {
    const page = await platform.visit(member);
    await page.goto('/marketplace');
    const { inside } = await openPanel(page, '/marketplace/hall/holvant/bank', 'Bank');
    await inside.locator('[data-bank]').waitFor();
    await page.evaluate(() => window.zuntDesktopWindow?.('/app/bank', { name: 'ixo-preview-bank' }));
    expect(await page.locator('.room-window').count()).toBe(1 + beside);
  }
});

test('the assistant brings the letter forward that is open, whichever button opened it', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/marketplace');
  const { inside } = await openPanel(page, '/?embed=letter&profile=member', 'Letters');
  await inside.locator('#letterCreatorDialog, #letterGalleryDialog').locator('visible=true').waitFor();
  await page.evaluate(() => window.zuntDesktopWindow?.('/ixo/open/letters', { name: 'ixo-preview-authorised-letters' }));
  expect(await page.locator('.room-window').count()).toBe(1);
  // So does the exchange, at whichever tab.
  await openPanel(page, '/exchange#risks', 'Exchange');
  await page.evaluate(() => window.zuntDesktopWindow?.('/exchange', { name: 'ixo-preview-exchange' }));
  expect(await page.locator('.room-window').count()).toBe(2);
});

test("a phone's Back leads from a menu to its mail, to the list, out of the window, and only then away", async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/marketplace');
  await page.goto('/office');
  const { panel, inside } = await openPanel(page, '/?embed=mail', 'Email');
  // An entry of the same page changes no address: there is no navigation to wait for.
  const back = () => page.evaluate(() => history.back());
  await inside.locator('.message-card').first().tap();
  await inside.locator('#mailView.message-open').waitFor();
  await inside.locator('[popovertarget="readerMore"][title="More"]').tap();
  await inside.locator('#readerMore').waitFor();
  await expect.poll(() => page.evaluate(() => history.state?.zuntSteps)).toBe(3);
  await back();
  await inside.locator('#readerMore').waitFor({ state: 'hidden' });
  expect(await inside.locator('#mailView.message-open').count()).toBe(1);
  await back();
  await inside.locator('#mailView:not(.message-open)').waitFor();
  await inside.locator('.message-card').nth(1).tap();
  await inside.locator('#mailView.message-open').waitFor();
  // What closes otherwise leaves no step behind.
  await inside.locator('#readerBack').tap();
  await expect.poll(() => page.evaluate(() => history.state?.zuntSteps)).toBe(1);
  await back();
  await panel.waitFor({ state: 'detached' });
  expect(new URL(page.url()).pathname).toBe('/office');
  await back();
  await page.waitForURL('**/marketplace');

  // One Back is enough for a window whose own × is out of sight in a panel.
  await page.goto('/office');
  const contacts = await openPanel(page, '/?embed=contacts&window=1&desk=1', 'Contacts');
  await contacts.inside.locator('.contact-row').first().waitFor();
  await back();
  await contacts.panel.waitFor({ state: 'detached' });

  // A window that comes forward is left first, and before it what is open in it.
  const mail = await openPanel(page, '/?embed=mail', 'Email');
  await mail.inside.locator('.message-card').first().tap();
  await mail.inside.locator('#mailView.message-open').waitFor();
  const later = await openPanel(page, '/?embed=contacts&window=1&desk=1', 'Contacts');
  await openPanel(page, '/?embed=mail', 'Email');
  await back();
  await mail.inside.locator('#mailView:not(.message-open)').waitFor();
  // So is one that the page of another brings forward.
  await later.panel.evaluate((panel) => window.zuntWindows!.front(panel as Panel));
  await back();
  await later.panel.waitFor({ state: 'detached' });
  await back();
  await mail.panel.waitFor({ state: 'detached' });

  // A contact whose address a letter lacks opens in a window of its own, and is left with it.
  const letter = await openPanel(page, '/?embed=letter&window=1&desk=1', 'Letter');
  await letter.inside.getByRole('button', { name: 'Choose a recipient' }).first().tap();
  await letter.inside.getByRole('searchbox', { name: 'Search your contacts' }).fill('Oliveira');
  await letter.inside.getByRole('option', { name: 'Tomás Oliveira' }).tap();
  await letter.inside.getByRole('button', { name: 'Tomás Oliveira' }).tap();
  await letter.inside.getByRole('button', { name: 'Complete the address' }).tap();
  const street = page.frameLocator('iframe[src*="embed=contacts"]').getByRole('textbox', { name: 'Street' });
  await street.waitFor();
  await back();
  await street.waitFor({ state: 'hidden' });
  await back();
  await page.locator('iframe[src*="embed=contacts"]').waitFor({ state: 'detached' });
  await back();
  await letter.panel.waitFor({ state: 'detached' });

  // From a page to which a window went with a sheet open, Back leads to the page before, and then out of the window.
  const chats = await openPanel(page, '/?embed=messages&window=1&desk=1', 'Chats');
  await chats.inside.getByRole('button', { name: 'New chat' }).tap();
  await chats.inside.getByRole('button', { name: 'Invite by link' }).tap();
  await chats.inside.locator('#join').waitFor();
  await back();
  await chats.inside.getByRole('button', { name: 'New chat' }).waitFor();
  await back();
  await chats.panel.waitFor({ state: 'detached' });

  // A menu that closes because its choice leads elsewhere doesn't call the page back.
  await page.goto('/');
  await page.locator('#placesButton').tap();
  await page.locator('#ownHallLauncher').tap();
  await page.waitForURL('**/my-hall');

  // What fills a tab of its own is left with it, and no further Back leads there again.
  await page.goto('/?embed=contacts&window=1');
  await page.locator('.contact-row').first().waitFor();
  await back();
  await page.waitForURL('**/my-hall');
  await back();
  await page.waitForURL(({ pathname, search }) => pathname === '/' && !search);
  // A conference has a step of its own, which asks whether to leave it.
  await page.goto('/?embed=conference&window=1');
  await expect.poll(() => page.evaluate(() => history.state?.zuntSteps)).toBe(1);
  // No further Back leads to what was closed by its ×.
  await page.locator('#conferenceDialogClose').tap();
  await page.waitForURL(({ pathname, search }) => pathname === '/' && !search);
  await back();
  await page.waitForURL('**/office');
});

test("a tablet's Back leaves what is in front, and no window that is closed by hand takes back what another has gone on to", async () => {
  const page = await platform.visit('member@zunt.example', { viewport: { width: 820, height: 1180 }, hasTouch: true, isMobile: true });
  await page.goto('/marketplace');
  await page.goto('/office');
  const back = () => page.evaluate(() => history.back());
  const mail = await openPanel(page, '/?embed=mail', 'Email');
  const exchange = await openPanel(page, '/exchange', 'Exchange');
  const search = await openPanel(page, '/search?window=1', 'AI Search');
  await search.inside.locator('#bsQuery').fill('harbour');
  await search.inside.locator('#bsQuery').press('Enter');
  await search.inside.locator('#bsBack:enabled').waitFor();
  await exchange.panel.getByRole('button', { name: 'Close', exact: true }).first().dispatchEvent('click');
  await exchange.panel.waitFor({ state: 'detached' });
  expect(await search.inside.locator('#bsQuery').inputValue()).toBe('harbour');
  await back();
  await search.inside.locator('#bsBack:disabled').waitFor();
  await back();
  await search.panel.waitFor({ state: 'detached' });

  // Held upright, the chats hide the windows.
  await mail.inside.locator('.message-card').first().tap();
  await mail.inside.locator('#mailView.message-open').waitFor();
  await page.locator('.glass-ten[data-area="messages"]').tap();
  const chats = page.frameLocator('#columnFrame');
  await chats.locator('.chat-contact', { hasText: 'Jonas Weber' }).tap();
  await chats.locator('body.chat-open').waitFor();
  // Pressed again at once, it breaks the page's own step forward off.
  await page.evaluate(() => {
    history.forward = () => Reflect.deleteProperty(history, 'forward');
    history.back();
  });
  await chats.locator('body:not(.chat-open)').waitFor();
  await expect.poll(() => page.evaluate(() => history.state?.zuntSteps)).toBe(1);
  await back();
  await page.locator('#column:not(.is-front)').waitFor();
  await back();
  await mail.inside.locator('#mailView:not(.message-open)').waitFor();
  await back();
  await mail.panel.waitFor({ state: 'detached' });
  await back();
  await page.waitForURL('**/marketplace');
});

test('a way back leads to the page of the site before, else to its own address', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  await page.evaluate(() => location.assign('/privacy'));
  await page.waitForURL('**/privacy');
  // Whoever is asked whether to leave unsaved work, and stays, can go back later.
  await page.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault(), { once: true }));
  const stayed = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await page.getByRole('link', { name: 'Back', exact: true }).click();
  await stayed;
  await page.getByRole('link', { name: 'Back', exact: true }).click();
  await page.waitForURL('**/press');
  await page.getByRole('link', { name: 'Back', exact: true }).click();
  await page.waitForURL('**/office');
});

test('a window that floats in the page is moved, sized and made full size, also on the desk around its page', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/office');
  const { panel, inside } = await openPanel(page, '/?embed=mail', 'Email');
  await inside.locator('.message-card').first().waitFor();
  await inside.locator('body').evaluate(() => {
    const dialog = document.querySelector<HTMLDialogElement>('#composeCloudAttachDialog')!;
    window.zuntWindowFrame?.mountDialog(dialog, new Map());
    dialog.show();
    window.zuntWindowFrame?.attach(dialog);
  });
  const dialog = page.locator('#composeCloudAttachDialog');
  const { x, y, width, height } = (await dialog.boundingBox())!;
  await drag(page, [x + width - 8, y + height - 8], [x + width + 32, y + height + 52]);
  expect(await dialog.boundingBox()).toEqual({ x, y, width: width + 40, height: height + 60 });
  // The dialog goes home with its page.
  await panel.getByRole('button', { name: 'Close', exact: true }).first().click();
  await dialog.waitFor({ state: 'detached' });
});

test("a save under way holds the settings' own ×", async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/press');
  const { panel, inside } = await openPanel(page, '/?embed=settings', 'Settings');
  const close = inside.getByRole('button', { name: 'Close settings' });
  await close.evaluate(() => Object.assign(window, { endSave: window.zuntWindowClose?.begin(document) }));
  const warned = page.waitForEvent('dialog').then((dialog) => dialog.accept());
  await close.click();
  await warned;
  expect(await panel.isVisible()).toBe(true);
  await close.evaluate(() => (window as unknown as { endSave(): void }).endSave());
  await close.click();
  await panel.waitFor({ state: 'detached' });
});

test('a link to a public PDF opens it in a window of the site, and nothing else of the site is read there', async () => {
  const page = await platform.visit('seller@zunt.example');
  await page.goto('/press');
  const file = '/marketplace/shop/asset/elena-rossi/documents/caring-for-stoneware.pdf';
  await page.evaluate((file) => document.body.insertAdjacentHTML('afterbegin', `<a href="${file}" target="_blank">Leaflet</a>`), file);
  await page.getByRole('link', { name: 'Leaflet' }).click();
  const inside = page.getByRole('dialog', { name: 'Leaflet', exact: true }).frameLocator('iframe');
  await inside.getByText('PDF · 1 page').waitFor();
  const answers = await Promise.all(
    ['/auth/session', `${file}?read=1`, `//elsewhere.example${file}`].map((other) =>
      page.request.get(`/documents/read?${new URLSearchParams({ file: other })}`),
    ),
  );
  expect(answers.map((answer) => answer.status())).toEqual([404, 404, 404]);
});
