import type { Frame, Page } from 'playwright';
import { expect, test } from 'vitest';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();

async function office(options?: Parameters<typeof platform.visit>[1]): Promise<{ page: Page; column: Frame }> {
  return desk(await platform.visit('member@zunt.example', options));
}

/** The desk with empty pages in its frames, for what it does with any page. */
async function emptyOffice(): Promise<{ page: Page; column: Frame }> {
  const page = await platform.visit('member@zunt.example');
  await page.route(
    (address) => address.pathname !== '/office',
    (route) =>
      route.request().resourceType() === 'document' ? route.fulfill({ contentType: 'text/html', body: '<body>' }) : route.continue(),
  );
  return desk(page);
}

async function desk(page: Page): Promise<{ page: Page; column: Frame }> {
  await page.goto('/office');
  const frame = await page.locator('#columnFrame').elementHandle();
  return { page, column: (await frame!.contentFrame())! };
}

/** What a page in the column's frame posts to the desk around it. */
const post = (column: Frame, message: Record<string, unknown>) =>
  column.evaluate((told) => parent.postMessage(told, location.origin), message);

test('whoever is not signed in does so first and lands in the office', async () => {
  const page = await platform.visit();
  await page.goto('/office');
  await page.getByRole('button', { name: 'Anna Berg' }).click();
  await page.waitForURL('**/office');
  await page.getByRole('heading', { name: /Good \w+, Anna/ }).waitFor();
});

test('a mail that is read on the desk is printed by itself, and so is a PDF that it brought', async () => {
  const visitor = await platform.visit('member@zunt.example');
  await visitor.addInitScript(() => {
    window.print = () => {
      top!.document.title = `Printed ${location.pathname}${location.search}`;
    };
  });
  const { page } = await desk(visitor);
  await page.getByRole('navigation', { name: 'Places' }).getByRole('button', { name: 'Email' }).click();
  const mail = (await (await page.locator('.room-window iframe').elementHandle())!.contentFrame())!;
  await mail.locator('.message-card', { hasText: 'Contract draft for the tower lease' }).first().click();
  await mail.frameLocator('.message-frame').getByText('Could you read paragraph 4').click();
  await page.keyboard.press('Control+p');
  await expect.poll(() => page.title()).toContain('embed=mail');

  await mail.locator('.mail-attachment-preview').click();
  await page.getByRole('img', { name: 'Page 1 of 1' }).waitFor();
  await page.keyboard.press('Control+p');
  await expect.poll(() => page.title()).toBe('Printed /office');
  await mail.evaluate(() => void dispatchEvent(new Event('beforeprint')));
  expect(await page.locator('html.printed .printed-part').getAttribute('class')).toContain('zunt-pdf-pages');
});

test('each of the ten buttons leads to its place', async () => {
  // Nine windows leave the buttons free.
  const { page } = await emptyOffice();
  const row = page.getByRole('navigation', { name: 'Places' });
  const panels = page.locator('.room-window > iframe');
  const places = {
    Email: '/?embed=mail&profile=member&window=1&desk=1',
    Letter: '/?embed=letter&profile=member&window=1&desk=1',
    ZUVEDizuz: '/?app=1&view=mail&window=1&desk=1',
    ZUNTLand: '/marketplace?window=1',
    Bank: '/bank?window=1',
    Shop: '/my-shop?window=1',
    'Robot Trading': '/exchange?window=1#exTradingScreen',
    AiWebsearch: '/search?window=1',
    APPs: '/register?window=1#download',
  };
  for (const [name, address] of Object.entries(places)) {
    await row.getByRole('button', { name, exact: true }).click();
    await expect.poll(() => panels.last().getAttribute('src')).toBe(platform.address + address);
  }
  expect(await panels.count()).toBe(9);

  await row.getByRole('button', { name: 'ChatIXO' }).click();
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('columnFrame');
  const column = page.locator('#column');
  expect(await column.getAttribute('class')).toContain('is-front');
  await page
    .locator('.room-window')
    .last()
    .click({ position: { x: 200, y: 300 } });
  await expect.poll(() => column.getAttribute('class')).not.toContain('is-front');

  await row.getByRole('button', { name: 'ChatIXO' }).click();
  await expect.poll(() => column.getAttribute('class')).toContain('is-front');
  await row.getByRole('button', { name: 'Email' }).click();
  await expect.poll(() => column.getAttribute('class')).not.toContain('is-front');
  expect(await panels.count()).toBe(9);
  expect(
    await row.locator('img').evaluateAll((pictures) => pictures.every((picture) => (picture as HTMLImageElement).naturalWidth > 0)),
  ).toBe(true);
});

test('in the column a file of the device is chosen, the stickers are reached by the keyboard, and a message waits', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/office');
  const column = page.frameLocator('#columnFrame');
  await column.locator('[data-chat-key="direct:second"]').click();
  // The other ways come with the assistant.
  await column.locator('#chatAttach[aria-haspopup]').waitFor({ state: 'attached' });
  await column.getByRole('button', { name: 'Add', exact: true }).click();
  await column.getByRole('menuitem', { name: 'Photos and files' }).click();
  const chooser = page.waitForEvent('filechooser');
  await column.getByRole('menuitem', { name: 'This device' }).click();
  await chooser;
  await column.getByRole('button', { name: 'Add', exact: true }).press('Enter');
  // A menu that is opened by key takes the focus.
  await column.locator('.chat-plus-menu :focus').waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => column.locator('#chatStickerPanel :focus').count()).toBe(1);
  await page.keyboard.press('Escape');
  await expect.poll(() => column.locator('.chat-plus:focus').count()).toBe(1);

  // Whoever looks up a mail meanwhile writes on.
  const box = column.locator('#teamMessageBody');
  await box.fill('The rent is ');
  await page.getByRole('button', { name: 'Email', exact: true }).click();
  const mail = page.locator('.room-window:not(.zunt-loading)');
  const close = mail.locator('.room-window-bar').getByRole('button', { name: 'Close' });
  await close.click();
  await mail.waitFor({ state: 'detached' });
  await page.keyboard.type('900');
  expect(await box.inputValue()).toBe('The rent is 900');
  // Also in one that was open before.
  await page.getByRole('button', { name: 'Email', exact: true }).click();
  await mail.waitFor();
  await box.press('End');
  await mail.frameLocator('iframe').locator('.message-card').first().click();
  await close.click();
  await mail.waitFor({ state: 'detached' });
  await page.keyboard.type(' a month');
  expect(await box.inputValue()).toBe('The rent is 900 a month');
});

test('the chats and a window whose page is lost on the line come all the same', async () => {
  const page = await platform.visit('member@zunt.example');
  for (const lost of ['messages', 'mail']) await page.route(new RegExp(`embed=${lost}`), (route) => route.abort(), { times: 1 });
  await page.goto('/office');
  await page.frameLocator('#columnFrame').getByText('Jonas Weber').first().waitFor();
  await page.getByRole('button', { name: 'Email', exact: true }).click();
  await page.frameLocator('.room-window > iframe').locator('.message-card').first().waitFor();
});

test('the search stands below the chats from the first sight, also while what moves the column is missing', async () => {
  const page = await platform.visit('member@zunt.example');
  const missing = page.waitForRequest(/\/desk-column-/);
  await page.route(/\/desk-column-/, (route) => route.abort());
  await page.goto('/office');
  await missing;
  const column = page.frameLocator('#columnFrame');
  const top = async (name: string) => (await column.locator(name).first().boundingBox())!.y;
  await column.locator('.chat-contact').first().waitFor();
  expect(await top('#chatContactSearch')).toBeGreaterThan(await top('.chat-contact'));

  // Whoever types a name and goes on writes to them.
  const name = await column.locator('[data-chat-key="direct:second"] .title').textContent();
  await column.locator('#chatContactSearch').click();
  await page.keyboard.type(name!);
  await page.keyboard.press('Tab');
  await page.keyboard.type('Hello');
  expect(await column.locator('#teamMessageBody').inputValue()).toBe('Hello');

  // The writing box keeps its room for the words in the narrower column of a small laptop.
  const button = column.locator('#chatRobot');
  await button.waitFor();
  const { width } = (await button.boundingBox())!;
  await page.setViewportSize({ width: 1280, height: 720 });
  await expect.poll(() => page.locator('#columnFrame').evaluate(({ clientWidth }) => clientWidth)).toBeLessThan(350);
  expect((await button.boundingBox())!.width).toBe(width);
});

test.each([
  ['a desk', {}],
  ['a phone', PHONE],
])('on %s a window closes from the corner that its page keeps free', async (_, options) => {
  const { page } = await office(options);
  const bar = page.locator('.room-window-bar');
  const close = async () => {
    await bar.getByRole('button', { name: 'Close' }).click();
    await page.locator('.room-window').waitFor({ state: 'detached' });
  };
  const row = page.getByRole('navigation', { name: 'Places' });
  for (const name of ['Email', 'ZUVEDizuz']) {
    await row.getByRole('button', { name, exact: true }).click();
    const frame = await page.locator('.room-window > iframe').elementHandle();
    const inside = (await frame!.contentFrame())!;
    const covered = async () => {
      const [window, corner] = [(await frame!.boundingBox())!, (await bar.boundingBox())!];
      return inside.locator('button:visible, a:visible, input:visible').evaluateAll(
        (controls, { left, bottom }) =>
          controls
            .filter((control) => {
              const box = control.getBoundingClientRect();
              return box.right > left && box.top < bottom && box.left < innerWidth;
            })
            .map((control) => control.getAttribute('aria-label') || control.textContent),
        { left: corner.x - window.x, bottom: corner.y + corner.height - window.y },
      );
    };
    const message = inside.locator('.message-card').first();
    await message.waitFor();
    expect(await covered()).toEqual([]);
    await message.click();
    await inside.getByRole('heading', { name: 'Contract draft for the tower lease' }).waitFor();
    expect(await covered()).toEqual([]);
    await close();
  }
  // A letter closes itself, but this one never comes.
  await page.route('**/api/mailboxes', (route) =>
    route.request().frame().url().includes('embed=letter') ? route.fulfill({ status: 500 }) : route.continue(),
  );
  await row.getByRole('button', { name: 'Letter' }).click();
  await close();
});

test('a page in a frame gets its windows and notices, and nobody else does', async () => {
  const { page, column } = await emptyOffice();
  const panels = page.locator('.room-window');
  const chat = { source: 'zunt-window', type: 'open-window', key: 'contacts-3hmpw', title: 'Vadozud Evereravo', url: '/bank?window=1&a=1' };
  await post(column, chat);
  await post(column, chat);
  await post(column, { ...chat, key: 'messages-3hmpw', url: '/search', bare: true });
  await expect.poll(() => panels.count()).toBe(2);
  expect(await panels.evaluateAll((all) => all.map((panel) => panel.classList.contains('is-bare')))).toEqual([false, true]);

  const elsewhere = await page.evaluateHandle(() => {
    const frame = document.createElement('iframe');
    frame.sandbox.add('allow-scripts');
    frame.srcdoc = '<p>Another origin</p>';
    document.body.append(frame);
    return new Promise<HTMLIFrameElement>((resolve) => frame.addEventListener('load', () => resolve(frame)));
  });
  const stranger = (await elsewhere.asElement()!.contentFrame())!;
  await stranger.evaluate(() => parent.postMessage({ source: 'zunt-window', type: 'notice', message: 'From a stranger' }, '*'));
  await post(column, { source: 'zunt-window', type: 'notice', message: '<b>Sent</b>', duration: 0 });
  const notices = page.locator('#toastRegion');
  await expect.poll(() => notices.textContent()).toBe('<b>Sent</b>');
});

test('the hand carries the chat column, which learns where the desk’s picture lies behind it', async () => {
  const { page, column } = await emptyOffice();
  await column.evaluate(() => {
    const told: unknown[] = [];
    Object.assign(window, { told });
    addEventListener('message', ({ data }) => data?.source === 'zunt-cockpit' && told.push(data));
    parent.postMessage({ source: 'zunt-cockpit', type: 'ready' }, location.origin);
  });
  const photo = () => column.evaluate(() => (window as unknown as { told: { value: Record<string, unknown> }[] }).told.at(-1)?.value);
  await expect.poll(async () => String((await photo())?.photo)).toMatch(/^blob:/);
  const before = (await photo())!;
  const box = (await page.locator('#column').boundingBox())!;

  await post(column, { source: 'zunt-cockpit', type: 'grab', key: 'start', value: { x: 1200, y: 300 } });
  await post(column, { source: 'zunt-cockpit', type: 'grab', key: 'move', value: { x: 900, y: 300 } });
  await post(column, { source: 'zunt-cockpit', type: 'grab', key: 'end', value: { x: 0, y: 0 } });
  await expect.poll(async () => (await page.locator('#column').boundingBox())!.x).toBe(box.x - 300);
  await expect.poll(async () => (await photo())?.x).toBeCloseTo((before.x as number) + 300);
});

test('the chat starts and ends a meeting on the desk, and gets the files that are dropped there', async () => {
  const { page, column } = await emptyOffice();
  await column.evaluate(() => {
    const told: unknown[] = [];
    Object.assign(window, { told });
    addEventListener('message', ({ data }) => {
      if (data?.type === 'call') told.push(data.key);
      if (data?.type === 'files') told.push(data.value.map((file: File) => file.name));
    });
  });
  const told = () => column.evaluate(() => (window as unknown as { told: unknown[] }).told);
  const drop = () =>
    page.evaluate(() => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File(['a'], 'plan.pdf'));
      document.body.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
    });

  await post(column, { source: 'zunt-window', type: 'open-meeting', url: '/c/0123456789', name: 'Anna Berg' });
  const meeting = page.locator('.room-window > iframe[src*="/c/0123456789?answered=1&name=Anna+Berg&messages=1&window=1"]');
  await meeting.waitFor();
  await post(column, { source: 'zunt-cockpit', type: 'hang-up' });
  await meeting.waitFor({ state: 'detached' });

  await drop();
  await page.getByText('Open a chat first').waitFor();
  await post(column, { source: 'zunt-cockpit', type: 'chosen', key: 'direct:second' });
  // Messages arrive in their order.
  await post(column, { source: 'zunt-window', type: 'notice', message: 'A chat is open' });
  await page.getByText('A chat is open').waitFor();
  await drop();
  await expect.poll(told).toEqual(['0123456789', '', ['plan.pdf']]);
});

test('the column is carried by any of its rows without opening it, and shows one thing at a time', async () => {
  const { page, column } = await office();
  const row = column.locator('.chat-contact', { hasText: 'Marta Keller' });
  await column.locator('html.has-desk').waitFor();
  const place = async () => (await page.locator('#column').boundingBox())!.x;
  const before = await place();
  const { x, y } = (await row.boundingBox())!;
  const drag = async (way: number) => {
    await page.mouse.move(x + 150, y + 20);
    await page.mouse.down();
    await page.mouse.move(x + 150 - way, y + 20, { steps: 4 });
    await page.mouse.up();
  };
  await drag(200);
  await expect.poll(place).toBe(before - 200);
  // As beside another app for a moment.
  await page.setViewportSize({ width: 1000, height: 600 });
  await expect.poll(place).toBeLessThan(before - 200);
  await page.setViewportSize({ width: 1440, height: 900 });
  await expect.poll(place).toBe(before - 200);
  expect(await column.locator('body').getAttribute('class')).not.toContain('chat-open');
  await row.click();
  await column.locator('#teamMessageList > article').first().waitFor();
  expect(await column.locator('#chatContacts').isVisible()).toBe(false);

  await page.evaluate(() => {
    const people = [{ id: 'second', name: 'Jonas Weber' }];
    addEventListener('message', ({ data }) => data?.type === 'kick' && Object.assign(document.body.dataset, { kicked: data.key }));
    const frame = document.querySelector<HTMLIFrameElement>('#columnFrame')!;
    frame.contentWindow!.postMessage({ source: 'zunt-cockpit', type: 'people', key: people }, location.origin);
  });
  await column.getByRole('button', { name: 'Kick off Jonas Weber' }).click();
  await expect.poll(() => page.evaluate(() => document.body.dataset.kicked)).toBe('second');
  await column.locator('#chatBack').click();
  await row.waitFor();

  // What is chosen where the messages fade is seen with the buttons beside it.
  await page.setViewportSize({ width: 1440, height: 600 });
  await column.locator('.chat-contact', { hasText: 'Tower project' }).click();
  await column.locator('#teamMessageList > article > p', { hasText: 'I do, on Monday.' }).click();
  const chosen = column.locator('.is-chosen.is-fading');
  expect(await chosen.evaluate((message) => getComputedStyle(message).maskImage)).toBe('none');
});

test('whoever goes back in the search of the web reads on, and its button leads to the next search', async () => {
  const { page } = await office();
  const button = page.getByRole('button', { name: 'AiWebsearch' });
  await button.click();
  const search = page.frameLocator('.room-window > iframe');
  const words = search.getByRole('searchbox');
  await words.fill('bonds');
  await words.press('Enter');
  await search.locator('.bs-row').first().click();
  await search.locator('.bs-page').waitFor();
  await search.getByRole('button', { name: 'Back' }).click();
  await search.locator('.bs-row').first().waitFor();
  // On the button a blank would lead away from what was found.
  expect(await search.locator('#bsMain:focus').count()).toBe(1);

  await button.click();
  await page.keyboard.type('tower');
  // Also after a look elsewhere.
  await page.getByRole('button', { name: 'ChatIXO' }).click();
  await button.click();
  await page.keyboard.type(' lease');
  expect(await words.inputValue()).toBe('tower lease');

  await search.getByRole('button', { name: 'Back' }).click();
  await search.locator('.bs-welcome').waitFor();
  await page.keyboard.type('rent');
  expect(await words.inputValue()).toBe('rent');
});

test('an invitation by a link takes the place of the chats, and gives it back', async () => {
  const { page } = await office();
  const column = page.frameLocator('#columnFrame');
  const invite = async () => {
    await column.getByRole('button', { name: 'New chat' }).click();
    await column.getByRole('button', { name: 'Invite by link' }).click();
    await column.locator('#ownClose').waitFor();
  };
  await invite();
  await column.locator('#ownClose').click();
  await column.locator('.chat-contact').first().waitFor();
  await invite();
  await page.getByRole('button', { name: 'ChatIXO', exact: true }).click();
  await column.locator('.chat-contact').first().waitFor();
});
