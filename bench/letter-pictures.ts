// Letters with much on them: a long letterhead, a picture that the text makes way for, and ten pictures on the way to a certificate.
import type { Page } from 'playwright';
import { longestFrame, plainBox } from './drag.ts';
import type { Comparison } from './timing.ts';

const PAGES = 100;
const TEN = 10;
const SENTENCE = 'We have read the third draft of the lease and are glad to take the 14th floor. ';

/** How long it takes to fill and encode so many pages of this width. */
const encoding = (page: Page, pages: number, width: number, quality: number): Promise<number> =>
  page.evaluate(
    async (size) => {
      const began = performance.now();
      for (let at = 0; at < size.pages; at += 1) {
        const canvas = Object.assign(document.createElement('canvas'), { width: size.width, height: Math.round(size.width * Math.SQRT2) });
        canvas.getContext('2d', { alpha: false })!.fillText('A page', 100, 100 + at);
        await new Promise((done) => canvas.toBlob(done, 'image/jpeg', size.quality));
      }
      return performance.now() - began;
    },
    { pages, width, quality },
  );

/** From the press on a letterhead until its first page, and then all of them, are there. */
async function longLetterhead(page: Page): Promise<Comparison[]> {
  await page.setContent(
    `<style>@page { size: A4 } p { break-after: page }</style>${'<p>Ostrelund Robotics PLC, Harbour Tower, 1020 Vienna</p>'.repeat(PAGES)}`,
  );
  const buffer = await page.pdf();
  await page.goto('/?embed=letter');
  await page.locator('#letterGalleryTemplateUpload').setInputFiles({ name: 'Long.pdf', mimeType: 'application/pdf', buffer });
  const tile = page.getByRole('button', { name: 'Write on Long', exact: true });
  await tile.waitFor();
  const times = await tile.evaluate(async (letterhead) => {
    const began = performance.now();
    (letterhead as HTMLElement).click();
    while (!document.querySelector('.letterhead-template[src]')) await new Promise((next) => setTimeout(next, 10));
    const first = performance.now() - began;
    while (!document.querySelector('#letterTemplateStatus')!.textContent?.startsWith('PDF template ready'))
      await new Promise((next) => setTimeout(next, 10));
    const whole = performance.now() - began;
    return { first, whole };
  });
  const against = `encoding ${PAGES} such pages`;
  const yardstick = await encoding(page, PAGES, 1190, 0.94);
  return [
    { name: `a letterhead of ${PAGES} pages, its first page`, ours: times.first, yardstick, against },
    { name: 'the whole of it', ours: times.whole, yardstick, against },
  ];
}

async function writePages(page: Page, pages: number): Promise<void> {
  await page.goto('/?embed=letter&room=1');
  await page.getByRole('button', { name: 'Letters', exact: true }).click();
  await page.getByRole('button', { name: 'New letter' }).click();
  await page.locator('#letterDocument').click();
  for (let paragraph = 0; paragraph < pages * 5 - 2; paragraph += 1) {
    await page.keyboard.insertText(SENTENCE.repeat(12));
    await page.keyboard.press('Enter');
  }
}

async function placePictures(page: Page, count: number): Promise<void> {
  const buffer = await page.screenshot();
  const files = Array.from({ length: count }, (_, at) => ({ name: `${at}.png`, mimeType: 'image/png', buffer }));
  await page.locator('#letterPicturePhotos').setInputFiles(files);
  await page
    .locator('.letter-placed-asset')
    .nth(count - 1)
    .waitFor();
}

export async function letterPictures(page: Page): Promise<Comparison[]> {
  const results = await longLetterhead(page);

  const box = await plainBox(page);
  await writePages(page, 1);
  await placePictures(page, 1);
  // Whoever writes keeps the keyboard: its tools come with a press.
  await page.locator('.letter-placed-asset').click();
  await page.locator('#letterPictureWrap').selectOption('square');
  const frame = await longestFrame(page, '.letter-placed-asset', { inMiddle: true });
  results.push({ name: 'longest frame, a picture through a page of text', ours: frame, yardstick: box, against: 'a plain box' });

  await writePages(page, TEN);
  await placePictures(page, TEN);
  const saving = await page.evaluate(async () => {
    const began = performance.now();
    document.querySelector<HTMLElement>('#letterSaveDraft')!.click();
    while (!document.querySelector('#letterAiStatus')!.textContent?.startsWith('Saved in'))
      await new Promise((next) => setTimeout(next, 10));
    return performance.now() - began;
  });
  const yardstick = await encoding(page, TEN, 1190, 0.96);
  results.push({ name: 'ten pages and ten pictures, Save to certificate', ours: saving, yardstick, against: 'encoding ten pages' });
  return results;
}
