import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { comeBackTo, PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform({ camera: true });

async function openChats(email: string): Promise<Page> {
  const page = await platform.visit(email);
  await page.goto('/?embed=messages');
  await page.locator('.chat-contact').first().waitFor();
  return page;
}
const openChat = (page: Page, key: string) => page.locator(`[data-chat-key="${key}"]`).click();
async function write(page: Page, text: string) {
  await page.locator('#teamMessageBody').fill(text);
  await page.locator('#teamMessageBody').press('Control+End');
  await page.locator('#teamMessageSend').click();
}
const texts = (page: Page, count: number) =>
  page
    .locator('#teamMessageList > article > p')
    .allTextContents()
    .then((all) => all.filter(Boolean).slice(-count));
/** Waits for what somebody else does, as one who looks again and again. */
const soon = <Result>(page: Page, look: () => Promise<Result>) =>
  expect.poll(async () => {
    await comeBackTo(page);
    return look();
  });
/** Every id under which a page tried to send a text. */
function triesOf(page: Page, tries = new Map<string, Set<string>>()): Map<string, Set<string>> {
  page.on('request', (request) => {
    if (request.method() !== 'POST' || !request.url().endsWith('/api/messages')) return;
    const { body, clientMessageId } = request.postDataJSON();
    tries.set(body, (tries.get(body) ?? new Set()).add(clientMessageId));
  });
  return tries;
}

/** Counts the notes that a page plays from now on; the sound of a message has two. */
async function hearNotes(page: Page): Promise<() => Promise<number>> {
  await page.evaluate(() => {
    const play = OscillatorNode.prototype.start;
    const heard = Object.assign(window, { notes: 0 });
    OscillatorNode.prototype.start = function (at) {
      heard.notes += 1;
      play.call(this, at);
    };
  });
  return () => page.evaluate(() => (window as unknown as { notes: number }).notes);
}
/** Presses a message as people do, on its words. */
const choose = (page: Page, text: string) => bubble(page, text).locator('> p').click();
const bubble = (page: Page, text: string) => page.locator('#teamMessageList > article').filter({ hasText: text });

test('a folder that is dropped into a chat brings its files, also where a card lies', async () => {
  const page = await platform.visit('member@zunt.example');
  const { cards } = await (await page.request.get('/api/business-cards?profile=member')).json();
  const message = { profile: 'member', target: 'direct:second', businessCard: cards[0].id };
  await page.request.post('/api/messages', { data: message, headers: { Origin: platform.address } });
  await page.goto('/?embed=messages');
  await openChat(page, 'direct:second');
  const folder = join(platform.dataFolder, 'Plans');
  mkdirSync(join(folder, 'Older'), { recursive: true });
  for (const name of ['Tower.txt', 'Older/Canal.txt', '.DS_Store']) writeFileSync(join(folder, name), name);
  const devtools = await page.context().newCDPSession(page);
  const data = { items: [], files: [folder, join(folder, 'Tower.txt')], dragOperationsMask: 1 };
  const [chat, card] = [page.locator('#teamMessageList'), page.locator('.chat-business-card').last()];
  await card.scrollIntoViewIfNeeded();
  const [from, onto] = [(await chat.boundingBox())!, (await card.boundingBox())!];
  const steps = [
    ['dragEnter', from],
    ['dragOver', from],
    ['dragOver', onto],
    ['drop', onto],
  ] as const;
  for (const [type, { x, y }] of steps) await devtools.send('Input.dispatchDragEvent', { type, x: x + 20, y: y + 20, data });
  const files = page.locator('#teamMessageList > article').last().locator('.message-attachments');
  await expect
    .poll(() => files.innerText().then((names) => names.match(/\w+\.txt/g)?.sort()))
    .toEqual(['Canal.txt', 'Tower.txt', 'Tower.txt']);
});

test('two members write to each other, hear it, and see what became of it', async () => {
  const [anna, jonas] = await Promise.all([openChats('member@zunt.example'), openChats('second@zunt.example')]);
  await openChat(anna, 'direct:second');
  await openChat(jonas, 'direct:member');
  await expect.poll(() => texts(jonas, 1)).toEqual(['He has the keys. Call him before nine.']);
  const notes = await hearNotes(jonas);
  const ownNotes = await hearNotes(anna);

  await write(anna, 'Hello');
  await expect.poll(() => texts(anna, 1)).toEqual(['Hello']);
  const drawn = await bubble(anna, 'Hello').elementHandle();
  await soon(jonas, () => texts(jonas, 1)).toEqual(['Hello']);
  await soon(anna, () => bubble(anna, 'Hello').getByRole('img', { name: 'Read' }).count()).toBe(1);
  expect(await drawn!.evaluate((node) => node.isConnected)).toBe(true);

  await choose(jonas, 'Hello');
  await jonas.getByRole('button', { name: 'React 👍' }).click();
  await soon(anna, () => bubble(anna, 'Hello').getByRole('button', { name: 'Reactions: 👍' }).count()).toBe(1);
  expect([await notes(), await ownNotes()]).toEqual([2, 0]);
  // A message that is still chosen would be left by the next press.
  await jonas.getByRole('button', { name: 'React 👍' }).waitFor({ state: 'hidden' });

  await choose(jonas, 'Hello');
  await jonas.getByRole('button', { name: 'Reply' }).click();
  await write(jonas, 'Hello to yuo');
  await choose(jonas, 'yuo');
  await jonas.getByRole('button', { name: 'Edit' }).click();
  await write(jonas, 'Hello to you');
  await soon(anna, () => bubble(anna, 'Hello to you').innerText()).toMatch(/You\s+Hello\s+Hello to you\s+edited/);

  await choose(anna, 'Hello to you');
  await bubble(anna, 'Hello to you').getByRole('button', { name: 'Forward' }).click();
  await openChat(anna, 'group:tower');
  await anna.getByText('Forwarded to Tower project').waitFor();
  await expect.poll(() => texts(anna, 1)).toEqual(['Hello to you']);
  anna.once('dialog', (question) => {
    expect(question.message()).toBe('Delete this message for everyone?');
    void question.accept();
  });
  await choose(anna, 'Hello to you');
  await anna.getByRole('button', { name: 'Delete', exact: true }).click();
  await bubble(anna, 'You deleted this message').waitFor();

  // What quotes a message follows it.
  await openChat(anna, 'direct:second');
  const quote = (page: Page) => bubble(page, 'Hello to you').locator('.chat-quote > span').textContent();
  expect(await quote(anna)).toBe('Hello');
  await anna.locator('#teamMessageList > article.own > p', { hasText: /^Hello$/ }).click();
  anna.once('dialog', (question) => void question.accept());
  await anna.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(() => quote(anna)).toBe('This message was deleted');
  await soon(jonas, () => quote(jonas)).toBe('This message was deleted');
});

test('texts that were written while the line was down arrive once and in order, also when their tab was closed', async () => {
  let anna = await openChats('member@zunt.example');
  const tries = new Map<string, Set<string>>();
  triesOf(anna, tries);
  await openChat(anna, 'direct:third');
  let isCut = true;
  await anna
    .context()
    .route('**/api/messages', (route) => (isCut && route.request().method() === 'POST' ? route.abort() : route.fallback()));
  for (const text of ['One', 'Two', 'Three']) await write(anna, text);
  await expect
    .poll(() => anna.locator('[data-chat-outbox] p').allTextContents())
    .toEqual(['Waiting to send · One', 'Waiting to send · Two', 'Waiting to send · Three']);
  expect(await anna.locator('#teamMessageBody').inputValue()).toBe('');
  const next = await anna.context().newPage();
  await anna.close({ runBeforeUnload: true });
  anna = next;
  triesOf(anna, tries);
  await anna.goto('/?embed=messages');
  await anna.locator('.chat-contact').first().waitFor();
  // The server takes the first two tries and loses its answers.
  await platform.next({ path: '/api/messages', method: 'POST', drop: true, count: 2 });
  isCut = false;
  await openChat(anna, 'direct:third');
  await expect.poll(() => texts(anna, 4), { timeout: 20_000 }).toEqual(['Take your time.', 'One', 'Two', 'Three']);
  await expect.poll(() => anna.locator('[data-chat-outbox]').count()).toBe(0);
  expect([...tries].map(([text, ids]) => [text, ids.size])).toEqual([
    ['One', 1],
    ['Two', 1],
    ['Three', 1],
  ]);
});

test('a file goes to the chat in which it was sent, and leaves alone what is written in another meanwhile', async () => {
  const anna = await openChats('member@zunt.example');
  await openChat(anna, 'direct:second');
  await anna.locator('#teamMessageBody').fill('The plan');
  await platform.next({ path: '/api/messages/media', delay: 1500 });
  await anna.locator('#teamMessageFiles').setInputFiles({ name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('A plan') });
  await expect.poll(() => anna.locator('#teamMessageAttachmentList').textContent()).toContain('Sending');
  await openChat(anna, 'direct:third');
  await expect.poll(() => texts(anna, 1)).toEqual(['Three']);
  expect(await anna.locator('#teamMessageAttachmentList').textContent()).toBe('');
  await anna.locator('#teamMessageBody').fill('A word for Marta');
  const latest = () =>
    anna.evaluate(async () => (await (await fetch('/api/messages/latest?profile=member')).json()).latest['direct:second'].text);
  await expect.poll(latest, { timeout: 10_000 }).toBe('The plan');
  expect(await anna.locator('#teamMessageBody').inputValue()).toBe('A word for Marta');
  expect(await texts(anna, 1)).toEqual(['Three']);
});

/** Until the device has it, a page asks before it leaves, which nobody answers here. */
const keptFile = (page: Page): Promise<unknown> =>
  page.waitForFunction(async () => {
    if (!(await indexedDB.databases()).some(({ name }) => name === 'zunt-chat-files')) return false;
    const opening = indexedDB.open('zunt-chat-files');
    const device = await new Promise<IDBDatabase>((resolve) => {
      opening.onsuccess = () => resolve(opening.result);
    });
    const counting = device.transaction('files').objectStore('files').count();
    await new Promise((resolve) => {
      counting.onsuccess = resolve;
    });
    device.close();
    return counting.result > 0;
  });

test('a reload takes neither what is written nor a file on its way', async () => {
  const anna = await openChats('member@zunt.example');
  await openChat(anna, 'direct:third');
  await platform.next({ path: '/api/messages/media', delay: 2000 });
  await anna.locator('#teamMessageFiles').setInputFiles({ name: 'lease.txt', mimeType: 'text/plain', buffer: Buffer.from('A lease') });
  await expect.poll(() => anna.locator('#teamMessageAttachmentList').textContent()).toContain('Sending');
  await anna.locator('#teamMessageBody').fill('And half a');
  await keptFile(anna);
  await anna.reload();
  await openChat(anna, 'direct:third');
  expect(await anna.locator('#teamMessageBody').inputValue()).toBe('And half a');
  const leases = () => anna.locator('#teamMessageList .chat-file', { hasText: 'lease.txt' }).count();
  await expect.poll(leases, { timeout: 10_000 }).toBe(1);
  // Enter sends, and a line is broken with Shift; the caret stands where one writes.
  await anna.keyboard.press('Control+End');
  await anna.keyboard.type(' sentence');
  await anna.keyboard.press('Shift+Enter');
  await anna.keyboard.type('in two lines');
  await anna.keyboard.press('Enter');
  await expect.poll(() => texts(anna, 1)).toEqual(['And half a sentence\nin two lines']);
  await anna.reload();
  await openChat(anna, 'direct:third');
  await expect.poll(() => texts(anna, 1)).toEqual(['And half a sentence\nin two lines']);
  expect([await leases(), await anna.locator('#teamMessageBody').inputValue()]).toEqual([1, '']);
});

test('whoever presses a button beside the writing box goes on writing', async () => {
  const anna = await openChats('member@zunt.example');
  await openChat(anna, 'direct:third');
  await anna.locator('#chatCapture').click();
  await anna.locator('.zunt-cam-shutter:focus').waitFor();
  await anna.keyboard.press('Escape');
  await anna.locator('#chatSeal').click();
  await anna.keyboard.type('The code ');
  let goOn = (): void => {};
  const held = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  await anna.route('**/api/messages', (route) => held.then(() => route.continue()));
  await anna.locator('#chatStickers').click();
  await anna.locator('[data-sticker]').first().click();
  // The sticker is still on its way.
  await anna.keyboard.type('is 1');
  goOn();
  await anna.locator('#chatStickerPanel').waitFor({ state: 'hidden' });
  await anna.keyboard.type('234');
  const [box, seal] = [anna.locator('#teamMessageBody'), anna.locator('#chatSeal')];
  expect([await box.inputValue(), await seal.getAttribute('aria-pressed')]).toEqual(['The code is 1234', 'true']);
  // Also after a look into the menu of another chat: a blank would open that one.
  await anna.locator('[data-chat-key="direct:second"]').click({ button: 'right' });
  await anna.keyboard.press('Escape');
  await anna.keyboard.type(' now');
  expect(await box.inputValue()).toBe('The code is 1234 now');
  await box.fill('');
  await anna.locator('#chatStickers').click();
  await box.click();
  await anna.locator('#chatStickerPanel').waitFor({ state: 'hidden' });
  await anna.getByRole('button', { name: 'New chat' }).click();
  // On one of several people, letters look for another: a blank would open that chat.
  const find = anna.locator('.chat-new-find');
  await anna.keyboard.type('a');
  await anna.keyboard.press('Tab');
  await anna.keyboard.type('jon w');
  expect(await find.inputValue()).toBe('jon w');
  // Which of two people of one name is meant, Enter asks there, also in the search of the chats.
  await anna.keyboard.press('Escape');
  for (const search of [anna.locator('#chatContactSearch'), find]) {
    await search.fill('marta keller');
    await search.press('Enter');
    await anna.locator('.chat-new-person:focus', { hasText: 'third@zunt.example' }).waitFor();
  }
  await anna.locator('.chat-new-person', { hasText: 'marta@harbour-estates.example' }).waitFor();
  await find.fill('');
  // Who is ticked for a group is followed by the next one's name.
  await anna.getByRole('button', { name: 'New group' }).click();
  await anna.keyboard.type('jon');
  await anna.getByRole('button', { name: 'Tick Jonas Weber' }).click();
  await anna.keyboard.type('mar');
  expect(await find.inputValue()).toBe('mar');
  // The second one leads on.
  for (const key of ['Tab', 'Tab']) await anna.keyboard.press(key);
  await anna.getByRole('button', { name: 'Tick Marta Keller', pressed: true }).waitFor();
});

test('what could not go comes back to its own chat', async () => {
  const anna = await openChats('member@zunt.example');
  await openChat(anna, 'direct:second');
  await anna.locator('#teamMessageBody').fill('With a file');
  await platform.next({ path: '/api/messages/media', delay: 1000 });
  await platform.next({ path: '/api/messages', method: 'POST', status: 409, body: { error: 'No.' } });
  await anna.locator('#teamMessageFiles').setInputFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
  await openChat(anna, 'direct:third');
  await anna.getByText('No.', { exact: true }).waitFor();
  expect(await anna.locator('#teamMessageBody').inputValue()).toBe('');
  await openChat(anna, 'direct:second');
  expect(await anna.locator('#teamMessageBody').inputValue()).toBe('With a file');
  await anna.locator('#teamMessageSend').click();
  await expect.poll(() => texts(anna, 1)).toEqual(['With a file']);
});

test('a voice message goes to the chat in which it began, over a lost line and a reload', async () => {
  const anna = await openChats('member@zunt.example');
  const voices = anna.locator('.chat-voice time');
  await openChat(anna, 'direct:third');
  // Too short for a word, however slow the machine is.
  await anna.evaluate(
    () =>
      new Promise<void>((done) => {
        const send = document.querySelector<HTMLElement>('#chatRecordSend')!;
        const strip = new MutationObserver(() => {
          if (!send.checkVisibility()) return;
          strip.disconnect();
          send.click();
          done();
        });
        strip.observe(document.querySelector('#chatRecording')!, { attributes: true });
        document.querySelector<HTMLElement>('#chatVoice')!.click();
      }),
  );
  await choose(anna, 'Take your time.');
  await anna.getByRole('button', { name: 'Reply' }).click();
  await anna.locator('#chatVoice').click();
  await anna.locator('#chatRecordMeter > i').first().waitFor();
  // On a dark wallpaper the bin would not be seen.
  expect(await anna.locator('#chatRecordCancel').evaluate((bin) => getComputedStyle(bin).backgroundColor)).toBe('rgb(255, 255, 255)');
  await anna.waitForTimeout(2000);
  await openChat(anna, 'group:tower');
  let isCut = true;
  await anna.route('**/api/messages/media?**', (route) => (isCut ? route.abort() : route.fallback()));
  await anna.locator('#chatRecordSend').click();
  await anna.locator('#chatVoice').waitFor();
  await openChat(anna, 'direct:third');
  await anna.getByText('Sending…').waitFor();
  expect(await anna.locator('#chatReplyBar').isVisible()).toBe(false);
  await anna.reload();
  await anna.locator('.chat-contact').first().waitFor();
  await platform.next({ path: '/api/messages', method: 'POST', drop: true });
  isCut = false;
  await openChat(anna, 'direct:third');
  await expect.poll(() => voices.allTextContents(), { timeout: 20_000 }).toEqual([expect.stringMatching(/^0:0[2-9]$/)]);
  expect(await anna.locator('article', { has: voices }).innerText()).toContain('Take your time.');
  await anna.getByRole('button', { name: 'Play', exact: true }).click();
  await expect.poll(() => anna.locator('.chat-voice audio').evaluate((audio: HTMLAudioElement) => audio.currentTime)).toBeGreaterThan(0);
});

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64');

test('on a phone people see what they and the assistant write, in the size that they have chosen, and Back leads to where they were', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/?embed=messages');
  await openChat(page, 'direct:second');
  await page.getByRole('button', { name: 'IXO' }).tap();
  await page.locator('#chatIxoPanel').waitFor();
  await page.touchscreen.tap(200, 80);
  await page.locator('#chatIxoPanel').waitFor({ state: 'hidden' });
  expect(await page.locator('.is-chosen').count()).toBe(0);
  // A key that is pressed next does its work.
  const speed = page.locator('.chat-voice-speed').first();
  await speed.press('Enter');
  expect(await speed.textContent()).not.toBe('1×');
  await page.getByRole('button', { name: 'IXO' }).tap();
  await page.getByRole('slider', { name: 'Text size' }).press('End');
  const size = (of: string) => page.locator(of).evaluate((element) => getComputedStyle(element).fontSize);
  expect(await size('#teamMessageBody')).toBe(await size('#teamMessageList'));
  await page.locator('#teamMessageBody').fill('We meet at the harbour.\n'.repeat(4));
  const isOverBox = (part: string) =>
    page.evaluate((one) => {
      const [above, box] = [one, '.chat-write'].map((selector) => document.querySelector(selector)!.getBoundingClientRect());
      return above!.bottom < box!.top;
    }, part);
  await expect.poll(() => isOverBox('#chatIxoPanel')).toBe(true);
  await page.getByRole('button', { name: 'Improve my text' }).tap();
  await page.getByText('Improved.').waitFor();
  await expect.poll(() => isOverBox('.chat-ixo-status')).toBe(true);
  await page.goBack();
  await page.locator('#chatIxoPanel').waitFor({ state: 'hidden' });
  await page.goBack();
  await page.locator('[data-chat-key="direct:second"]').waitFor();
  expect(await page.locator('#teamMessageBody').isVisible()).toBe(false);

  await page.locator('#chatMe').tap();
  await page.locator('#chatFaceFile').setInputFiles({ name: 'me.png', mimeType: 'image/png', buffer: picture });
  const photo = page.getByRole('dialog', { name: 'Your picture' });
  await photo.waitFor();
  await page.goBack();
  await photo.waitFor({ state: 'hidden' });
  expect(await page.locator('#chatFacePhoto').isVisible()).toBe(true);
});

test('on a phone Back ends a forward, and pictures that are marked as one are forwarded and deleted as one', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/?embed=messages');
  await openChat(page, 'direct:second');
  await page.locator('#teamMessageBody').waitFor();
  const album = page.locator('#teamMessageList > article.is-album-message').last();
  for (const count of [1, 2, 3]) {
    await page.locator('#teamMessageFiles').setInputFiles({ name: `${count}.png`, mimeType: 'image/png', buffer: picture });
    await expect.poll(() => album.locator('.chat-picture').count()).toBe(count);
  }
  const forward = async () => {
    // A press on a picture opens it.
    await album.locator('.chat-meta').tap();
    await album.getByRole('button', { name: 'Forward' }).tap();
  };
  await forward();
  await page.getByText('Choose a chat to forward to').waitFor();
  await page.goBack();
  await page.locator('#teamMessageBody').waitFor();
  await page.goBack();
  await openChat(page, 'direct:third');
  await page.locator('#teamMessageBody').waitFor();
  expect(await bubble(page, 'Forwarded').count()).toBe(0);
  await page.goBack();

  await openChat(page, 'direct:second');
  await forward();
  await openChat(page, 'direct:third');
  await expect.poll(() => bubble(page, 'Forwarded').count()).toBe(3);
  await page.goBack();

  await openChat(page, 'direct:second');
  await album.waitFor();
  const deleted = bubble(page, 'You deleted this message');
  const before = await deleted.count();
  page.once('dialog', (question) => {
    expect(question.message()).toBe('Delete these 3 pictures for everyone?');
    void question.accept();
  });
  await album.locator('.chat-meta').tap();
  await page.getByRole('button', { name: 'Delete', exact: true }).tap();
  await expect.poll(() => deleted.count()).toBe(before + 3);
});

test('a row slides aside under a finger, and what it changes is seen in another window', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/?embed=messages');
  const row = page.locator('li', { has: page.locator('[data-chat-key="direct:third"]') });
  let y = 0;
  await expect
    .poll(async () => {
      y = (await row.boundingBox())?.y ?? 0;
      return y;
    })
    .toBeGreaterThan(0);
  await page.locator('.is-pinned').waitFor();
  const fingers = await page.context().newCDPSession(page);
  const swipe = async (across: number, down: number): Promise<void> => {
    // The finger rests before it lifts: a tap that follows a throw only ends that.
    for (const part of [0, 0.2, 0.4, 0.6, 0.8, 1, 1, 1, 1, 1]) {
      const touchPoints = [{ x: 250 + part * across, y: y + 30 + part * down }];
      await fingers.send('Input.dispatchTouchEvent', { type: part ? 'touchMove' : 'touchStart', touchPoints });
      await page.waitForTimeout(20);
    }
    await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  };
  const block = row.getByRole('button', { name: 'Block' });
  const isOpen = () => row.evaluate((item) => Number.parseFloat(item.style.getPropertyValue('--slide') || '0') !== 0);
  await swipe(5, -150);
  expect(await isOpen()).toBe(false);
  await swipe(-150, 5);
  await expect.poll(isOpen).toBe(true);
  await page.touchscreen.tap(200, y - 20);
  await expect.poll(isOpen).toBe(false);
  expect(await page.locator('#teamMessageBody').isVisible()).toBe(false);
  await swipe(-150, 5);
  await block.tap();

  await row.getByRole('button', { name: 'Unblock' }).waitFor({ state: 'attached' });

  const other = await page.context().newPage();
  await other.goto('/?embed=messages');
  await other.locator('.is-pinned').waitFor();
  await row.getByRole('button', { name: 'Pin Marta Keller' }).evaluate((button: HTMLElement) => button.click());
  await other.locator('.is-pinned [data-chat-key="direct:third"]').waitFor();

  // Another device hears of it too.
  const elsewhere = await openChats('member@zunt.example');
  await elsewhere.locator('.is-pinned [data-chat-key="direct:third"]').waitFor();
  await row.locator('.chat-row-pin').evaluate((button: HTMLElement) => button.click());
  await soon(elsewhere, () => elsewhere.locator('.is-pinned [data-chat-key="direct:third"]').count()).toBe(0);

  await page.getByRole('button', { name: 'Archived' }).tap();
  await page.locator('.chat-archived-row[aria-expanded="true"]').waitFor();
  await page.goBack();
  await page.locator('.chat-archived-row[aria-expanded="false"]').waitFor();
});

test('a voice message plays on, and what is read stays where it is, while others write', async () => {
  const [anna, jonas] = await Promise.all([openChats('member@zunt.example'), openChats('second@zunt.example')]);
  await openChat(anna, 'direct:second');
  await openChat(jonas, 'direct:member');
  const sound = anna.locator('.chat-voice audio');
  await sound.evaluate((audio: HTMLAudioElement) => Object.assign(audio, { loop: true }));
  await anna.getByRole('button', { name: 'Play', exact: true }).click();
  await expect.poll(() => sound.evaluate((audio: HTMLAudioElement) => audio.currentTime)).toBeGreaterThan(0);
  await anna.locator('#teamMessageList').evaluate((list) => list.scrollBy(0, -300));
  const read = bubble(anna, 'North, east and south.');
  const before = (await read.boundingBox())!.y;
  await write(jonas, 'Are you listening?');
  await soon(anna, () => bubble(anna, 'Are you listening?').count()).toBe(1);
  expect(Math.abs((await read.boundingBox())!.y - before)).toBeLessThan(1);
  expect(await sound.evaluate((audio: HTMLAudioElement) => audio.paused)).toBe(false);
});

test.each([
  ['a computer', '1', {}],
  ['a phone with large letters', '1.5', PHONE],
])('the chats are accessible and fit on %s', async (_, textSize, options) => {
  const page = await platform.visit('member@zunt.example', { ...options, reducedMotion: 'reduce' });
  await page.goto('/?embed=messages');
  await page.evaluate((size) => document.documentElement.style.setProperty('--zunt-text', size), textSize);
  await page.locator('.chat-contact').first().waitFor();
  expect(await accessibilityFindings(page, { iframes: false })).toEqual([]);
  await openChat(page, 'group:tower');
  await choose(page, 'I like the stairs now.');
  expect(await accessibilityFindings(page, { iframes: false })).toEqual([]);
  expect(await page.locator('#messagesView').evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  await page.context().close();
});
