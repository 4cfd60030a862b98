import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FrameLocator, Page, Route } from 'playwright';
import { expect, test } from 'vitest';
import { examplePdf } from '../platform/server/mail/examples/pdf.ts';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const [ANNA, JONAS] = ['member@zunt.example', 'second@zunt.example'];

async function openMail(email = ANNA, options = {}): Promise<Page> {
  const page = await platform.visit(email, options);
  await page.goto('/');
  await page.locator('.message-card').first().waitFor();
  return page;
}
/** On a computer the composer has a panel of its own. */
const panel = (page: Page): FrameLocator => page.frameLocator('.room-window iframe');
const card = (page: Page, text: string) => page.locator('.message-card', { hasText: text }).first();
const openFolder = (page: Page, folder: string) => page.locator(`[data-folder="${folder}"]`).click();

async function write(place: Page | FrameLocator, { to, subject, text }: { to?: string; subject?: string; text: string }): Promise<void> {
  if (to) {
    await place.locator('#composeTo').fill(to);
    await place.locator('#composeTo').press('Enter');
  }
  if (subject) await place.locator('#composeSubject').fill(subject);
  await place.locator('#composeBodyEditor').click();
  await place.locator('#composeBodyEditor').pressSequentially(text);
}
const PIXEL = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64');
/** The writing tools come where they are asked for. */
const askForTools = (place: Page | FrameLocator): Promise<void> =>
  expect
    .poll(async () => {
      await place.locator('.compose-document').click({ button: 'right', position: { x: 60, y: 12 } });
      return place.locator('#composeToolbar').isVisible();
    })
    .toBe(true);
const drafts = async (page: Page) =>
  page.evaluate(async () => {
    const { messages } = await (await fetch('/api/mail?profile=member&folder=drafts')).json();
    return messages.map(({ subject }: { subject: string }) => subject);
  });

test('an answer written with keys reaches the other person, formatted, with the mail that it answers', async () => {
  const page = await openMail();
  await card(page, 'Friday in Vienna').click();
  await page.locator('#replyButton').click();
  const { keyboard } = page;
  // At once, while the page of its window is on its way.
  await keyboard.type('See you ');
  const composer = panel(page);
  await composer.locator('#composeForwarded').getByText('table at eight').waitFor();
  expect(await composer.locator('#composeToChips').innerText()).toBe(JONAS);
  await askForTools(composer);
  await composer.locator('#composeBodyEditor').click();
  await keyboard.press('Control+b');
  await keyboard.type('on the platform');
  await keyboard.press('Control+b');
  await keyboard.press('Enter');
  await askForTools(composer);
  await composer.locator('[data-format="insertOrderedList"]').click();
  await keyboard.type('Tickets');
  await keyboard.press('Enter');
  await keyboard.type('Gloves');
  await composer.locator('#sendButton').click();
  await page.locator('.toast', { hasText: 'Message sent and recorded' }).waitFor();
  await page.locator('.room-window').waitFor({ state: 'detached' });
  expect(await drafts(page)).not.toContain('Re: Friday in Vienna');

  const other = await openMail(JONAS);
  await card(other, 'See you on the platform').click();
  const body = other.frameLocator('.message-frame').locator('body');
  await body.getByText('table at eight').waitFor();
  expect(await body.locator('b').allInnerTexts()).toEqual(['on the platform']);
  expect(await body.locator('li').allInnerTexts()).toEqual(['Tickets', 'Gloves']);
});

test('Enter that chooses a word while it is composed takes no recipient; Tab leads from those to the subject', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const field = panel(page).locator('#composeTo');
  await field.fill(JONAS);
  const chips = panel(page).locator('#composeToChips');
  // As Safari tells of it, and as the others do.
  for (const how of [{ keyCode: 229 }, { isComposing: true }]) {
    await field.dispatchEvent('keydown', { key: 'Enter', ...how });
    expect(await chips.innerText()).toBe('');
  }
  await field.press('Enter');
  expect(await chips.innerText()).toBe(JONAS);
  // The first is a whole address, though somebody's begins with it.
  for (const [typed, ...keys] of [
    ['seller@zunt.ex', 'Tab'],
    ['elena', 'Tab'],
    ['heinrich', 'ArrowDown', 'Tab'],
  ] as const) {
    await field.pressSequentially(typed);
    await panel(page).locator('#composeToSuggestions').waitFor();
    for (const key of keys) await page.keyboard.press(key);
  }
  await page.keyboard.type('See you there');
  expect(await panel(page).locator('#composeSubject').inputValue()).toBe('See you there');
  expect(await chips.innerText()).toBe([JONAS, 'seller@zunt.ex', 'seller@zunt.example', 'grossmann@grossmann-bau.example'].join('\n'));
  // Nobody takes the name of several people for one of them, and a whole name counts however its writer goes on.
  await field.pressSequentially('marta keller');
  await page.keyboard.press('Tab');
  await panel(page).getByText('There are several people called marta keller.').waitFor();
  await field.fill('');
  // The first two at once, as they come where somebody typed before the window was there.
  await page.keyboard.insertText('pavel novák, aiko tanaka');
  await page.keyboard.type('; samira haddad');
  for (const address of ['admin@zunt.example', 'new@zunt.example']) await chips.getByText(address).waitFor();
  await page.keyboard.press('Shift+Tab');
  await chips.getByText('samira.haddad@lantern.example').waitFor();
});

test('whoever looks at something else beside their message writes on in it afterwards', async () => {
  const page = await openMail();
  await card(page, 'Friday in Vienna').click();
  await page.locator('.new-message').click();
  const message = page.frameLocator('.room-window:first-child iframe').locator('#composeBodyEditor');
  await message.click();
  await page.keyboard.type('See you');
  await page.locator('#replyButton').click();
  const answer = page.frameLocator('.room-window:nth-child(2) iframe');
  await expect.poll(() => answer.locator('#composeBodyEditor').evaluate((field) => field.matches(':focus'))).toBe(true);
  await answer.locator('#composeClose').click();
  await page.locator('.room-window:nth-child(2)').waitFor({ state: 'detached' });
  await page.keyboard.type(' on Friday');
  await expect.poll(() => message.innerText()).toBe('See you on Friday');
});

test('a mail’s tools go by Escape, or by a press in the message that is written beside it, which stays', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const message = panel(page).locator('#composeBodyEditor');
  await message.click();
  await page.keyboard.type('See you');
  await expect.poll(() => page.evaluate(() => '__zuntLiquidWriting' in window)).toBe(true);
  const tools = page.locator('#mailToolsList');
  for (const putAway of [() => page.keyboard.press('Escape'), () => message.click()]) {
    await page.locator('#messageReader').click({ button: 'right', position: { x: 640, y: 200 } });
    await tools.waitFor();
    await putAway();
    await tools.waitFor({ state: 'hidden' });
  }
  expect(await message.innerText()).toBe('See you');
});

test('whoever moves the signature to another place writes on in the message', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { text: 'See' });
  await expect.poll(() => composer.locator('body').evaluate(() => '__zuntLiquidWriting' in window)).toBe(true);
  const { x, y } = (await composer.locator('#composeSignature img').boundingBox())!;
  const { mouse, keyboard } = page;
  await mouse.move(x + 20, y + 20);
  await mouse.down();
  await mouse.move(x + 120, y + 30, { steps: 4 });
  await mouse.up();
  await composer.locator('[data-signature-place]').waitFor();
  await keyboard.type(' you');
  expect(await composer.locator('#composeBodyEditor').innerText()).toBe('See you');
});

test('the search for a document to attach stays in its place, however little it finds', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await askForTools(composer);
  await composer.locator('#composeAttachPick').click();
  await composer.locator('#composeCloudAttachButton').click();
  const dialog = page.getByRole('dialog', { name: 'Attach from DOROVarez' });
  const search = dialog.getByRole('searchbox');
  await dialog.getByRole('button', { name: 'Attach' }).nth(9).waitFor();
  const place = await search.boundingBox();
  await search.fill('nothing of that name');
  await dialog.getByText('No matching DOROVarez documents.').waitFor();
  expect(await search.boundingBox()).toEqual(place);
});

test('a message that is begun in the contacts covers them, also once its signature was laid out beside it', async () => {
  const page = await openMail();
  await page.locator('#contactIncubatorLauncher').click();
  const contacts = panel(page);
  await contacts.locator('.contact-row', { hasText: 'Elena Rossi' }).getByRole('button').first().click();
  await contacts.getByTitle('Write an email').click();
  const composer = contacts.locator('#composeDialog');
  await composer.waitFor();
  const whole = await composer.boundingBox();
  await askForTools(contacts);
  await contacts.locator('#composeSignatureEdit').click();
  await page.getByRole('button', { name: 'Use & Close' }).click();
  await expect.poll(() => composer.boundingBox()).toEqual(whole);
});

test('a phone without a line keeps the message in its window, and the server has it once there is one', async () => {
  const page = await openMail(ANNA, PHONE);
  await page.locator('#listComposeButton').tap();
  const composer = panel(page);
  await write(composer, { subject: 'In the tunnel', text: 'one' });
  await page.context().setOffline(true);
  await composer.locator('#composeClose').tap();
  await composer.getByText('The draft could not be saved just now').waitFor();
  await page.context().setOffline(false);
  await composer.locator('#composeClose').tap();
  await page.locator('.room-window').waitFor({ state: 'detached' });
  expect(await drafts(page)).toContain('In the tunnel');
});

test('“Save draft” and × wait for no save that the line swallowed, and the window is out of sight meanwhile', async () => {
  const page = await openMail();
  const saves: Route[] = [];
  await page.route('**/api/mail/draft', (route) => void saves.push(route));
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { subject: 'Slowly', text: 'one' });
  await expect.poll(() => saves.length).toBeGreaterThan(0);
  await askForTools(composer);
  await composer.locator('#composeSave').click();
  const before = saves.length;
  await composer.locator('#composeClose').click();
  await expect.poll(() => saves.length).toBeGreaterThan(before);
  await page.locator('.room-window').waitFor({ state: 'hidden' });
  await page.unroute('**/api/mail/draft');
  await Promise.allSettled(saves.map((save) => save.continue()));
  await page.locator('.room-window').waitFor({ state: 'detached' });
  expect(await drafts(page)).toContain('Slowly');
});

test('neither a save that the line swallowed nor a forwarded file that is still loading holds up who closes the composer', async () => {
  const page = await openMail();
  let isSwallowed = false;
  await page.route('**/api/mail/draft', (route) => {
    if (isSwallowed) return route.continue();
    isSwallowed = true;
  });
  await page.route('**/attachments/**', () => {});
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { subject: 'Swallowed', text: 'one' });
  await expect.poll(() => isSwallowed, { timeout: 5000 }).toBe(true);
  await composer.locator('#composeBodyEditor').pressSequentially(' two');
  await composer.locator('#composeClose').click();
  await page.locator('.room-window').waitFor({ state: 'detached' });

  await card(page, 'Contract draft').click();
  await page.locator('#forwardButton').click();
  await composer.locator('#composeForwarded').getByText('Lease').first().waitFor();
  await write(composer, { text: 'Please look' });
  await composer.locator('#composeClose').click();
  await page.locator('.room-window').waitFor({ state: 'detached' });
  expect(await drafts(page)).toEqual(expect.arrayContaining(['Swallowed', 'Fwd: Contract draft for the tower lease']));
});

test('a refused send whose composer was closed leaves a draft and says why', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { to: JONAS, subject: 'Refused', text: 'Hello' });
  await platform.next({ path: '/api/mail/send', status: 400, body: { error: 'Full' }, delay: 1500 });
  await composer.locator('#sendButton').click();
  await composer.locator('#composeClose').click();
  await page.locator('.toast.error', { hasText: 'Full' }).waitFor();
  await page.locator('.room-window').waitFor({ state: 'detached' });
  expect(await drafts(page)).toContain('Refused');
});

test('Save draft pressed twice makes one draft, which opens as it was and goes when it is sent', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { to: JONAS, subject: 'Twice', text: 'Kept' });
  await askForTools(composer);
  await composer.locator('#composeSave').dblclick();
  await composer.getByText('Draft saved.').waitFor();
  expect((await drafts(page)).filter((subject: string) => subject === 'Twice')).toHaveLength(1);
  await composer.locator('#composeClose').click();
  await page.locator('.room-window').waitFor({ state: 'detached' });

  await openFolder(page, 'drafts');
  await card(page, 'Twice').click();
  await composer.locator('#composeBodyEditor', { hasText: 'Kept' }).waitFor();
  expect(await composer.locator('#composeToChips').innerText()).toBe(JONAS);
  await page.keyboard.type(', and more');
  await composer.locator('#composeBodyEditor', { hasText: 'Kept, and more' }).waitFor();
  await composer.locator('#sendButton').click();
  await page.locator('.room-window').waitFor({ state: 'detached' });
  await card(page, 'Twice').waitFor({ state: 'detached' });
});

test('a message with a picture and a file survives its page, to the last word, and one that is being sent leaves no draft', async () => {
  const page = await openMail();
  page.on('dialog', (dialog) => dialog.accept());
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { to: JONAS, subject: 'Reloaded', text: 'Here' });
  const noise = Buffer.from(Array.from({ length: 400_000 }, (_, index) => (index * 7919) % 251));
  await composer.locator('#composeAttachments').setInputFiles([
    { name: 'a.png', mimeType: 'image/png', buffer: Buffer.concat([PIXEL, noise]) },
    { name: 'b.csv', mimeType: 'text/csv', buffer: noise },
  ]);
  // The words alone may have been saved before the files.
  const latest = () => page.evaluate(async () => (await (await fetch('/api/mail?profile=member&folder=drafts')).json()).messages[0]);
  await expect.poll(latest).toMatchObject({ subject: 'Reloaded', hasAttachments: true });
  await write(composer, { text: ' and now' });
  await page.reload();
  await expect.poll(() => drafts(page)).toContain('Reloaded');
  await openFolder(page, 'drafts');
  await card(page, 'Reloaded').click();
  await composer.locator('#composeBodyEditor', { hasText: 'and now' }).waitFor();
  await composer.locator('.compose-attachment-card', { hasText: 'b.csv' }).waitFor();
  expect(await composer.locator('.compose-inline-image img').count()).toBe(1);

  await platform.next({ path: '/api/mail/send', delay: 1000 });
  const sending = page.waitForRequest('**/api/mail/send');
  await composer.locator('#sendButton').click();
  await sending;
  await page.reload();
  await openFolder(page, 'sent');
  await expect
    .poll(() => page.evaluate(async () => (await (await fetch('/api/mail?profile=member&folder=sent')).json()).messages[0].subject))
    .toBe('Reloaded');
  expect(await drafts(page)).not.toContain('Reloaded');
});

test('the last words of a page are in Drafts though the server refused them when it ended', async () => {
  const page = await openMail();
  page.on('dialog', (dialog) => dialog.accept());
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { subject: 'Refused at the end', text: 'First' });
  await expect.poll(() => drafts(page)).toContain('Refused at the end');
  await platform.next({ path: '/api/mail/draft', method: 'POST', status: 503, count: 4 });
  await write(composer, { text: ' and last' });
  await page.reload();
  await openFolder(page, 'drafts');
  await expect
    .poll(async () => {
      await page.evaluate(() => dispatchEvent(new Event('online')));
      return page.locator('.toast', { hasText: 'Refused at the end' }).count();
    })
    .toBe(1);
  await card(page, 'First and last').waitFor();
});

test('who has no pointer attaches a file by keys, and writes on', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { text: 'The plan' });
  const { keyboard } = page;
  const text = composer.locator('#composeBodyEditor');
  // The tools come when the page is quiet.
  await expect.poll(() => text.evaluate(() => '__zuntLiquidWriting' in window)).toBe(true);
  await text.press('Shift+F10');
  await composer.locator('#composeToolbar :focus').waitFor();
  // Asked for beforehand: the browser hears of that a moment later.
  const choosing = page.waitForEvent('filechooser');
  await composer.locator('#composeAttachPick').press('Enter');
  await composer.locator('#composeFilesPick:focus').waitFor();
  await keyboard.press('Enter');
  const chooser = await choosing;
  await chooser.setFiles([{ name: 'Plan.csv', mimeType: 'text/csv', buffer: Buffer.from('a,b') }]);
  await composer.getByRole('status').filter({ hasText: 'Attached: Plan.csv' }).waitFor({ state: 'attached' });
  await keyboard.type(' is here');
  expect(await text.innerText()).toContain('The plan is here');
});

test('on an enlarged page the tools change what was chosen, and a press in the words puts them away', async () => {
  const page = await platform.visit(ANNA, { viewport: { width: 720, height: 450 } });
  await page.goto('/?embed=compose');
  await write(page, { text: 'The plan' });
  await askForTools(page);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Shift+Home');
  await page.locator('#composeBodyEditor').click({ button: 'right', position: { x: 300, y: 12 } });
  await page.locator('#composeToolbar').getByRole('button', { name: 'Bold' }).click();
  expect(await page.locator('#composeBodyEditor b').innerText()).toBe('The plan');
  await page.locator('#composeBodyEditor').click({ position: { x: 30, y: 12 } });
  await page.locator('#composeToolbar').waitFor({ state: 'hidden' });
});

test('a page that ends while a large message is sent leaves its words, which say so', async () => {
  const page = await openMail();
  page.on('dialog', (dialog) => dialog.accept());
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { to: JONAS, subject: 'Too large', text: 'Please read' });
  await page.route('**/api/mail/send/pieces/**', () => {});
  const plan = { name: 'Plan.zip', mimeType: 'application/zip', buffer: Buffer.alloc(3_000_000, 'plan') };
  const uploading = page.waitForRequest('**/api/mail/send/pieces/**');
  await composer.locator('#composeAttachments').setInputFiles([plan]);
  await uploading;
  await composer.locator('#sendButton').click();
  await composer.getByText('Sending…').first().waitFor();
  await page.reload();
  await openFolder(page, 'drafts');
  await card(page, 'Not sent yet').click();
  await composer.locator('#composeBodyEditor', { hasText: 'Please read' }).waitFor();
  expect(await composer.locator('#composeNotice').textContent()).toMatch(/not sent yet.*“Plan.zip”/);
});

test('a PDF in the text is drawn there, keeps its place in a draft, and opens from its picture at the other end', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { to: JONAS, text: 'The offer for the fourteenth floor stands beside these words.' });
  const pdf = examplePdf({ texts: [{ text: 'Offer', x: 60, y: 60, size: 24 }] });
  await composer.locator('#composeAttachments').setInputFiles([
    { name: 'Offer.pdf', mimeType: 'application/pdf', buffer: pdf },
    { name: 'Rent.csv', mimeType: 'text/csv', buffer: Buffer.from('a,b') },
  ]);
  await composer.locator('.compose-attachment-card', { hasText: 'Rent.csv' }).waitFor();
  expect(await composer.locator('#composeSubject').inputValue()).toBe('Offer');
  const box = composer.locator('.compose-inline-image');
  // A card in its place would be wider than high.
  expect(await box.locator('img').evaluate((picture: HTMLImageElement) => picture.naturalHeight / picture.naturalWidth)).toBeGreaterThan(1);
  await box.click({ button: 'right', position: { x: 40, y: 40 } });
  await composer.getByRole('menuitemradio', { name: 'Square' }).click();
  await composer.locator('#composePictureSide').click();
  await composer.locator('#composeClose').click();
  await page.locator('.room-window').waitFor({ state: 'detached' });

  await openFolder(page, 'drafts');
  await card(page, 'Offer').click();
  await composer.locator('#composeBodyEditor', { hasText: 'fourteenth floor' }).waitFor();
  expect(await box.evaluate(({ dataset }) => [dataset.wrap, dataset.side])).toEqual(['square', 'right']);
  await composer.locator('#sendButton').click();
  await page.locator('.toast', { hasText: 'Message sent and recorded' }).waitFor();

  const other = await openMail(JONAS);
  await card(other, 'Offer').click();
  await other.locator('.mail-preview-caption', { hasText: 'Rent.csv' }).waitFor();
  expect(await other.locator('.mail-attachment-preview').count()).toBe(1);
  const picture = other.frameLocator('.message-frame').getByRole('button', { name: 'Open Offer.pdf' });
  expect(await picture.evaluate(({ style }) => style.float)).toBe('right');
  await picture.click();
  await other.locator('.zunt-attachment-viewer').getByRole('img', { name: 'Page 1 of 1' }).waitFor();
});

test('a finger on a picture brings its tools, and chooses none of them where they come up under it', async () => {
  const page = await openMail(ANNA, PHONE);
  await page.locator('#listComposeButton').tap();
  const composer = panel(page);
  await write(composer, { text: 'The offer' });
  const buffer = examplePdf({ texts: [{ text: 'Offer', x: 60, y: 60, size: 24 }] });
  await composer.locator('#composeAttachments').setInputFiles([{ name: 'Offer.pdf', mimeType: 'application/pdf', buffer }]);
  const picture = composer.locator('.compose-inline-image');
  await picture.locator('img').waitFor();
  const remove = composer.locator('#composePictureRemove');
  // The tools come with the page's quiet.
  await composer.locator('.liquid-tools-away').waitFor({ state: 'attached' });
  // The picture fills the phone, and the message scrolls under a finger that sweeps over it.
  const finger = await page.context().newCDPSession(page);
  const sweep = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...at: number[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: at.map((y) => ({ x: 200, y })) });
  await sweep('touchStart', 600);
  for (const y of [580, 560, 540]) await sweep('touchMove', y);
  await sweep('touchEnd');
  await expect.poll(() => composer.locator('.compose-document').evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0);
  expect(await remove.isVisible()).toBe(false);
  await picture.tap();
  await remove.waitFor();
  const { x, y, height } = (await remove.boundingBox())!;
  await composer.locator('.liquid-tools-away').tap();
  await composer.locator('#composeSubject').tap();
  const box = (await picture.boundingBox())!;
  expect(y).toBeGreaterThan(box.y);
  await page.touchscreen.tap(x + 20, y + height / 2);
  await remove.waitFor();
  expect(await picture.count()).toBe(1);
  // They make way for what is attached. The finger that brought them chooses nothing for a moment.
  const files = composer.locator('#composeFilesPick');
  const attach = async (): Promise<boolean> => {
    await composer.locator('#composeAttachPick').tap();
    return files.isVisible();
  };
  await expect.poll(attach, { interval: 500 }).toBe(true);
  const choosing = page.waitForEvent('filechooser');
  await files.tap();
  await choosing;
  await remove.waitFor({ state: 'hidden' });
});

test('a text that is cut and pasted keeps the file that stands in it, and another message says that it is missing there', async () => {
  const page = await openMail();
  const begin = async (): Promise<void> => {
    await page.goto('/?embed=compose');
    await page.locator('#composeBodyEditor').click();
  };
  await begin();
  await page.keyboard.type('The offer');
  const buffer = examplePdf({ texts: [{ text: 'Offer', x: 60, y: 60, size: 24 }] });
  await page.locator('#composeAttachments').setInputFiles([{ name: 'Offer.pdf', mimeType: 'application/pdf', buffer }]);
  const picture = page.locator('#composeBodyEditor .compose-inline-image');
  await picture.waitFor();
  await page.locator('#composeBodyEditor').focus();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.press('ControlOrMeta+x');
  await picture.waitFor({ state: 'detached' });
  await page.keyboard.press('ControlOrMeta+v');
  await picture.waitFor();
  await page.keyboard.press('Control+z');
  await picture.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+y');
  await picture.waitFor();
  await askForTools(page);
  await page.locator('#composeSave').click();
  await page.getByText('Draft saved.').waitFor();
  const [draft] = await page.evaluate(async () => (await (await fetch('/api/mail?profile=member&folder=drafts')).json()).messages);
  expect(draft).toMatchObject({ subject: 'Offer', hasAttachments: true });

  await begin();
  await page.keyboard.press('ControlOrMeta+v');
  await page.getByText('Only the picture of Offer.pdf was pasted.').waitFor();
  expect(await picture.count()).toBe(1);
});

test('a picture that was dragged is back in its place once that is taken back', async () => {
  const page = await openMail();
  await page.goto('/?embed=compose');
  await write(page, { text: 'The offer' });
  await page.keyboard.press('Enter');
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 300, height: 160 } });
  await page.locator('#composeAttachments').setInputFiles([{ name: 'Offer.png', mimeType: 'image/png', buffer }]);
  const picture = page.locator('#composeBodyEditor .compose-inline-image');
  const wordsBeside = () => picture.evaluate((box) => box.parentElement!.textContent);
  const { x, y } = (await picture.boundingBox())!;
  const words = (await page.getByText('The offer').boundingBox())!;
  await page.mouse.move(x + 60, y + 60);
  await page.mouse.down();
  await page.mouse.move(words.x + 30, words.y + words.height / 2, { steps: 3 });
  await page.mouse.up();
  expect(await wordsBeside()).toMatch(/^The/);
  await page.keyboard.press('Control+z');
  expect(await wordsBeside()).toBe('');
  expect(await picture.evaluate((box) => getComputedStyle(box).translate)).toBe('none');
});

test('a folder that is dropped on a message brings its files', async () => {
  const page = await openMail();
  await page.locator('.new-message').click();
  const composer = panel(page);
  await write(composer, { text: 'The plans' });
  const folder = join(platform.dataFolder, 'Plans');
  mkdirSync(join(folder, 'Older'), { recursive: true });
  for (const name of ['North.csv', 'Older/South.csv', '.DS_Store']) writeFileSync(join(folder, name), name);
  const devtools = await page.context().newCDPSession(page);
  const { x, y } = (await composer.locator('#composeBodyEditor').boundingBox())!;
  const data = { items: [], files: [folder], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, x: x + 20, y: y + 10, data });
  const cards = composer.locator('.compose-attachment-card strong');
  await expect.poll(async () => (await cards.allInnerTexts()).toSorted()).toEqual(['North.csv', 'South.csv']);
});
