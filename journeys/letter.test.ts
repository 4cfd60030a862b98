import { readFile } from 'node:fs/promises';
import { createCanvas } from '@napi-rs/canvas';
import type { Page } from 'playwright';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const MEMBER = 'member@zunt.example';

/** High enough to photograph a page whole. */
const WHOLE_PAGE = { viewport: { width: 1440, height: 1300 }, deviceScaleFactor: 2, acceptDownloads: true };

async function openLetter(page: Page, choice: string | RegExp = 'Write on Corporate'): Promise<void> {
  await page.goto('/?embed=letter&profile=member');
  await page.getByRole('button', { name: choice, exact: true }).click();
  await page.locator('.letter-page-body').first().waitFor();
}

const tool = (page: Page, name: string) => page.getByRole('toolbar').getByRole('button', { name, exact: true }).click();

const SENTENCE = 'We have read the third draft of the lease with our lawyers and are glad to take the 14th floor for ten years. ';

/** How dark each point of a picture is. */
const ink = async (picture: Buffer, width: number, height: number): Promise<Buffer> =>
  sharp(picture).resize(width, height, { fit: 'fill' }).removeAlpha().greyscale().raw().toBuffer();

/** The share of dark points in one picture that have nothing beside them in the other. */
function missing(from: Buffer, where: Buffer, width: number, height: number): number {
  const NEAR = 3;
  let dark = 0;
  let lost = 0;
  for (let y = NEAR; y < height - NEAR; y += 1) {
    for (let x = NEAR; x < width - NEAR; x += 1) {
      if (from[y * width + x]! > 150) continue;
      dark += 1;
      let found = false;
      for (let down = -NEAR; down <= NEAR && !found; down += 1) {
        const at = (y + down) * width + x;
        for (let across = -NEAR; across <= NEAR; across += 1) found ||= where[at + across]! < 215;
      }
      if (!found) lost += 1;
    }
  }
  expect(dark).toBeGreaterThan(1000);
  return lost / dark;
}

test('the PDF of a letter shows each page as the screen does', async () => {
  const page = await platform.visit(MEMBER, WHOLE_PAGE);
  await openLetter(page);
  const { keyboard } = page;
  await keyboard.type('Lease of the 14th floor');
  await keyboard.press('ArrowDown');
  await keyboard.press('ArrowDown');
  await tool(page, 'Bold');
  await keyboard.type('Dear Ms Keller,');
  await tool(page, 'Bold');
  await keyboard.press('Enter');
  await tool(page, 'Numbered list');
  await keyboard.type('The rent is reviewed after three years.');
  await keyboard.press('Enter');
  await keyboard.type('The terrace is part of the rented space.');
  await keyboard.press('Enter');
  await keyboard.press('Enter');
  await page.locator('#letterFontFamily').selectOption('Georgia');
  await tool(page, 'Underline');
  await keyboard.type(SENTENCE);
  await tool(page, 'Underline');
  await keyboard.insertText(SENTENCE.repeat(60));
  await page.getByText('Page 2 of 2').waitFor();

  await page.getByRole('button', { name: 'PDF' }).click();
  await page.getByText(/^PDF ready/).waitFor();
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download' }).click();
  const file = await readFile(await (await download).path());
  await page.locator('#letterPdfDialog').getByRole('button', { name: 'Close' }).click();

  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const pdf = await getDocument({ data: new Uint8Array(file), verbosity: 0 }).promise;
  const pages = page.locator('.letter-page');
  expect(pdf.numPages).toBe(await pages.count());
  for (let number = 1; number <= pdf.numPages; number += 1) {
    // The assistant may stand before the page.
    const screen = await pages.nth(number - 1).screenshot({ style: '.ixo-character { display: none }' });
    const { width, height } = await sharp(screen).metadata();
    const drawn = await pdf.getPage(number);
    const viewport = drawn.getViewport({ scale: width / drawn.getViewport({ scale: 1 }).width });
    const canvas = createCanvas(width, height);
    await drawn.render({ canvas: canvas as never, canvasContext: canvas.getContext('2d') as never, viewport }).promise;
    const [paper, shown] = [await ink(canvas.toBuffer('image/png'), width, height), await ink(screen, width, height)];
    expect(missing(shown, paper, width, height)).toBeLessThan(0.01);
    expect(missing(paper, shown, width, height)).toBeLessThan(0.01);
  }

  // Whom its mail is for can be typed at once.
  await page.getByRole('button', { name: 'PDF' }).click();
  await page.getByText(/^PDF ready/).waitFor();
  await page.locator('#letterPdfEmail').click();
  await keyboard.type('Marta');
  await expect.poll(() => page.locator('#composeTo').inputValue()).toBe('Marta');

  // Also from the letter itself, which stays as it is. Behind each mail one writes on in it.
  await page.locator('#composeClose').click();
  await page.locator('#letterPdfDialog').getByRole('button', { name: 'Close' }).click();
  await keyboard.type('Yours');
  await page.locator('#letterToEmail').click();
  await keyboard.type('Jonas');
  await expect.poll(() => page.locator('#composeTo').inputValue()).toBe('Jonas');
  await page.locator('#composeClose').click();
  await keyboard.type(' sincerely');
  await expect.poll(() => page.locator('.letter-page-body').last().innerText()).toMatch(/ years\.\sYours sincerely\s*$/);
});

test('a letter is there again after a reload, and also when its window was closed unsaved', async () => {
  const page = await platform.visit(MEMBER);
  await page.goto('/');
  const letter = page.frameLocator('iframe[src*="embed=letter"]');
  const open = () => page.getByRole('button', { name: 'Letters' }).click();
  const status = letter.locator('#letterAiStatus');
  const text = letter.locator('#letterDocument');
  await open();
  await letter.getByLabel('Document name').fill('Lease');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+End');
  await page.keyboard.type('Dear Ms Keller,');
  await letter.getByRole('button', { name: 'Save', exact: true }).click();
  await status.getByText(/^Saved in your DOROVarez as Lease/).waitFor();
  // The tools stand in one row here.
  const tools = letter.getByRole('toolbar');
  await tools.hover();
  await page.mouse.wheel(0, 900);
  await expect.poll(() => tools.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(0);
  // One press reaches what stands below the list of contacts, which goes with it.
  const about = letter.getByRole('button', { name: 'Choose a recipient' });
  await about.click();
  await letter.getByRole('listbox', { name: 'Contacts' }).waitFor();
  await letter.locator('#letterChangeTemplate').click();
  await letter.locator('#letterGalleryClose').click();
  // What comes of asking for a signature is said where the panel lay.
  await about.click();
  await letter.getByLabel('Ask for a second signature').selectOption('message');
  await letter.locator('#letterAbout').waitFor({ state: 'hidden' });
  await page.getByRole('dialog', { name: 'Second signature' }).getByRole('button', { name: 'Close' }).click();
  await letter.locator('.letter-whom:focus').waitFor();

  // On a slow line somebody presses before the page knows their mailbox.
  await platform.next({ path: '/api/mailboxes', delay: 1000 });
  await page.reload();
  await open();
  await status.getByText(/^Restored the draft saved /).waitFor();
  expect(await letter.getByLabel('Document name').inputValue()).toBe('Lease');
  await page.keyboard.type(' thank');
  await page.getByRole('button', { name: 'Messages', exact: true }).click();
  await page.frameLocator('iframe[src*="embed=messages"]').locator('[data-chat-key]').first().waitFor();
  await open();
  await page.keyboard.type(' you.');
  // Whoever chooses its recipient in the address book goes on in the letter, too.
  await page.getByRole('button', { name: 'Contacts', exact: true }).click();
  await page.frameLocator('iframe[src*="embed=contacts"]').locator('.contact-row', { hasText: 'Harbour Estates' }).click();
  await text.getByText('Lindengasse 14').waitFor();
  await page.keyboard.type(' Yours');
  await letter.getByRole('button', { name: 'Close' }).first().click();
  await page.locator('iframe[src*="embed=letter"]').waitFor({ state: 'detached' });
  await open();
  await text.getByText('Dear Ms Keller, thank you. Yours').waitFor();
});

test('two windows write a letter each, and a reload in the midst takes none of them', async () => {
  const page = await platform.visit(MEMBER);
  await openLetter(page);
  await page.keyboard.type('The first letter');
  // Kept before the other window looks.
  await expect.poll(() => page.evaluate(() => Object.values(localStorage).join())).toContain('The first letter');
  const other = await page.context().newPage();
  await openLetter(other, /^Go on with/);
  await other.getByText('is open in another window').waitFor();
  await other.keyboard.type('The second letter');
  await page.bringToFront();
  await page.keyboard.type(', and more');
  await Promise.all([page.reload(), other.reload()]);
  await page.locator('#letterDocument', { hasText: 'The first letter, and more' }).waitFor();
  await other.locator('#letterDocument', { hasText: 'The second letter' }).waitFor();

  await other.getByRole('button', { name: 'Letters', exact: true }).click();
  await other.getByRole('button', { name: 'New letter' }).click();
  expect(await other.locator('#letterDocument').innerText()).not.toContain('letter');
  await page.close();
  await other.getByRole('button', { name: 'Letters', exact: true }).click();
  await other.locator('#letterKeptList .row', { hasText: 'The first letter' }).click();
  await other.keyboard.press('Enter');
  await other.keyboard.type('Yours,');
  await other.locator('#letterDocument', { hasText: /The first letter, and more\s*Yours,/ }).waitFor();
});

test('a letterhead that is dropped on another one is added beside it', async () => {
  const page = await platform.visit('third@zunt.example');
  await page.goto('/?embed=letter&profile=third');
  await expect.poll(() => page.evaluate(() => 'zuntDropFiles' in window)).toBe(true);
  const picture = [
    ...(await sharp({ create: { width: 210, height: 297, channels: 3, background: '#eee' } })
      .png()
      .toBuffer()),
  ];
  await page.getByRole('button', { name: 'Write on Corporate', exact: true }).evaluate((card, bytes) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File([new Uint8Array(bytes)], 'Harbour.png', { type: 'image/png' }));
    card.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  }, picture);
  await page.getByRole('button', { name: 'Write on Harbour', exact: true }).waitFor();
  await page.getByText('Built-in template').waitFor();
});

test('a letter to somebody without a whole address is written on, on a phone, too, and their card opens at what is missing', async () => {
  const page = await platform.visit(MEMBER, PHONE);
  await openLetter(page);
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByText(/^Saved in your DOROVarez/).waitFor();
  const address = page.getByRole('textbox', { name: 'Letter content, page 1' }).getByText('Harbour Estates');
  const search = page.getByRole('searchbox', { name: 'Search your contacts' });
  await page.getByRole('button', { name: 'Choose a recipient' }).click();
  await search.fill('Marta Keller');
  // Two people are called so.
  await search.press('Enter');
  await page.getByRole('option', { name: 'Harbour Estates' }).click();
  await address.waitFor();
  await page.getByRole('button', { name: 'Marta Keller' }).click();
  await page.getByRole('button', { name: 'Marta Keller Harbour Estates' }).click();
  await search.fill('Oliveira');
  await search.press('Tab');
  await address.waitFor({ state: 'detached' });
  expect(await page.getByRole('group', { name: 'The letter' }).isVisible()).toBe(false);
  await page.keyboard.type('Your offer');
  await page.getByText('Your offer').waitFor();
  await page.getByRole('button', { name: 'Tomás Oliveira' }).click();
  await page.getByRole('button', { name: 'Complete the address' }).click();
  const street = page.getByRole('textbox', { name: 'Street' });
  await street.and(page.locator(':focus')).waitFor();
  await page.getByText("Tomás Oliveira's address isn't fully on file - opened").waitFor();
  await page.keyboard.type('Rua Nova 5');
  await page.getByRole('navigation', { name: 'Contact tools' }).getByRole('button', { name: 'Save' }).click();
  await page.getByText('Rua Nova 5').waitFor();
});

test('whoever addresses a letter on a phone goes on in its text, and the notice leaves the tools below free', async () => {
  const page = await platform.visit(MEMBER, PHONE);
  await openLetter(page, /^(?:Write on Corporate|Go on with)/);
  await page.keyboard.type('The lease');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Thank');
  const search = page.getByRole('searchbox', { name: 'Search your contacts' });
  await page.getByRole('button', { name: 'Choose a recipient' }).click();
  await search.fill('Somebody unknown');
  await page.getByText('No matching contacts.').waitFor();
  await page.keyboard.press('Tab');
  expect(await search.isVisible()).toBe(false);
  await page.keyboard.type(' you');
  await page.getByRole('button', { name: 'Choose a recipient' }).click();
  await search.fill('Marta Keller');
  await page.getByRole('option', { name: 'Harbour Estates' }).click();
  const notice = (await page.getByText("Inserted Marta Keller's address.").boundingBox())!;
  expect(notice.y + notice.height).toBeLessThanOrEqual((await page.getByRole('toolbar', { name: 'Text' }).boundingBox())!.y);
  await page.keyboard.type(' for the plan');
  await page.getByText('Thank you for the plan').waitFor();
  await page.getByRole('button', { name: 'Marta Keller' }).click();
  await page.keyboard.type('Dear Marta');
  expect(await page.getByRole('group', { name: 'The letter' }).isVisible()).toBe(false);
});

test('whoever asks for a text without a word about it is led to the field for that', async () => {
  const page = await platform.visit(MEMBER, PHONE);
  await openLetter(page, /^(?:Write on Corporate|Go on with)/);
  await page.getByRole('button', { name: 'Insert' }).click();
  const words = page.getByRole('textbox', { name: 'What should it say?' });
  await page.keyboard.type('Thank her');
  expect(await words.inputValue()).toBe('Thank her');
  await words.fill('');
  await page.getByRole('button', { name: 'Greeting card' }).click();
  await page.getByText('Write who the card is for').waitFor();
  expect(await words.isVisible()).toBe(true);

  await words.fill('Happy New Year to Marta');
  // Whoever closes the letter before he has written it finds their words again.
  await page.reload();
  await page.getByRole('button', { name: 'Insert' }).click();
  await page.getByRole('button', { name: 'Greeting card' }).click();
  await page.getByText('Your greeting card is ready.').waitFor();
  // One step back takes the whole card.
  await page.getByRole('button', { name: 'Undo', exact: true }).click();
  await page.getByText('Dear Marta').waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Redo' }).click();
  await page.getByRole('button', { name: 'Insert' }).click();
  await page.getByRole('combobox', { name: 'Rework' }).selectOption('Formalize');
  await words.waitFor({ state: 'hidden' });
});

test('a second person signs a letter, also where the answers to both are lost', async () => {
  const page = await platform.visit(MEMBER);
  let bringContacts = (): void => {};
  const brought = new Promise<void>((resolve) => {
    bringContacts = resolve;
  });
  await page.route('**/api/contacts?*', (route) => brought.then(() => route.continue()));
  await openLetter(page, /^(?:Write on Corporate|Go on with)/);
  const found = page.getByRole('listbox', { name: 'Contacts' }).getByRole('option');
  const inUse = page.locator(':focus');
  await page.getByRole('button', { name: 'Choose a recipient' }).click();
  await page.getByText('Loading contacts…').waitFor();
  await page.keyboard.type('tomás oliveira');
  await page.keyboard.press('Tab');
  await page.keyboard.type('Your offer');
  await page.getByText('Your offer').waitFor();
  bringContacts();
  await page.getByRole('button', { name: 'Tomás Oliveira' }).click();
  await page.keyboard.type('harbour estates');
  await page.keyboard.press('Tab');
  await page.keyboard.type('Dear Marta');
  await page.getByText('Dear Marta').waitFor();
  await page.getByRole('button', { name: 'Marta Keller' }).click();
  await page.keyboard.type('katharina hohenwarter-lindenmayer');
  await page.getByText('Dear Marta').click();
  await page.getByText('Kärntner Straße 10').waitFor();
  // Whoever only looks into the list again chooses nobody, and neither does a blank behind a word.
  await page.getByRole('button', { name: 'Katharina' }).click();
  await page.keyboard.press('Tab');
  await found.and(inUse).waitFor();
  await page.keyboard.type('Dear Jonas');
  await page.getByText('No matching contacts.').waitFor();
  // Nor does Enter choose one of two people of one name, whatever is written on there.
  const search = page.getByRole('searchbox', { name: 'Search your contacts' });
  await search.click();
  await search.fill('Marta Keller');
  await page.keyboard.press('Enter');
  await found.and(inUse).waitFor();
  await page.keyboard.type('s');
  await page.getByText('No matching contacts.').waitFor();
  // Whoever goes on without a choice hears that it is for none of them.
  await page.keyboard.press('Backspace');
  await page.getByText('Dear Marta').click();
  await page.getByText('There are several people called Marta Keller.').waitFor();
  await page.locator('#letterSecondSignatureChannel').selectOption('message');
  await page.getByLabel('Director').selectOption({ label: 'Jonas Weber — second@zunt.example' });
  let goOn = (): void => {};
  const held = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  await page.route('**/api/letter-qr', (route) => held.then(() => route.continue()));
  await page.getByRole('button', { name: 'Ask to sign' }).click();
  // Whoever writes something else meanwhile still sees what is under way.
  await page.getByRole('textbox', { name: 'What should it say?' }).fill('Thank her');
  await page.getByText('Creating the PDF...').waitFor();
  await platform.next({ path: '/api/messages', method: 'POST', drop: true });
  goOn();
  await page.getByText('Jonas Weber can now open the letter').waitFor();
  await page.route('**/api/zunt/draft', () => {});
  await page.getByRole('button', { name: 'Write with Z.U.N.T' }).click();
  await page.keyboard.type('self');
  expect(await page.getByRole('textbox', { name: 'What should it say?' }).inputValue()).toBe('Thank herself');

  const jonas = await platform.visit('second@zunt.example');
  const { pendingCountersignatures: waiting } = await (await jonas.request.get('/api/documents?pending=1')).json();
  expect(waiting).toEqual([expect.objectContaining({ ownerName: 'Anna Berg' })]);
  await jonas.goto(`/verify/${waiting[0].id}`);
  await platform.next({ path: `/api/documents/${waiting[0].id}/countersign`, drop: true });
  await jonas.getByRole('button', { name: 'Countersign' }).click();
  await jonas.getByText('Countersigned by Jonas Weber').waitFor();
});
