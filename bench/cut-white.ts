import type { Page } from 'playwright';
import type { Comparison } from './timing.ts';

/** A portrait before a white wall, with the grain of a camera, as a JPEG of 12 megapixels. */
async function photograph(page: Page): Promise<Buffer> {
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 });
    const pen = canvas.getContext('2d')!;
    pen.fillStyle = '#fbfaf8';
    pen.fillRect(0, 0, 4000, 3000);
    for (let index = 0; index < 40_000; index += 1) {
      pen.fillStyle = index % 2 ? '#f4f3f1' : '#fff';
      pen.fillRect((index * 7919) % 4000, (index * 104_729) % 3000, 9, 9);
    }
    pen.fillStyle = '#7a4a2b';
    pen.beginPath();
    pen.ellipse(2000, 1700, 900, 1300, 0, 0, 7);
    pen.fill();
    return canvas.toDataURL('image/jpeg', 0.9);
  });
  return Buffer.from(address.split(',')[1]!, 'base64');
}

/** The longest time in which the page could not move while somebody's picture is freed of its white background. */
export async function cutWhite(page: Page): Promise<Comparison> {
  await page.goto('/?embed=messages');
  await page.locator('.chat-contact').first().waitFor();
  const photo = { name: 'me.jpg', mimeType: 'image/jpeg', buffer: await photograph(page) };
  await page.evaluate(() => {
    const measured = Object.assign(window, { longest: 0, last: performance.now() });
    setInterval(() => {
      measured.longest = Math.max(measured.longest, performance.now() - measured.last);
      measured.last = performance.now();
    });
  });
  const longest = (): Promise<number> =>
    page.evaluate(() => {
      const measured = window as unknown as { longest: number };
      const { longest } = measured;
      measured.longest = 0;
      return longest;
    });
  const times: number[] = [];
  // The first time also loads the tool.
  for (let index = 0; index < 4; index += 1) {
    await page.waitForTimeout(300);
    if (await page.locator('#chatFacePanel').isHidden()) await page.locator('#chatMe').click();
    await longest();
    await page.locator('#chatFaceFile').setInputFiles(photo);
    await page.locator('.chat-picture-tool').waitFor();
    times.push(await longest());
    await page.keyboard.press('Escape');
  }
  const yardstick = await page.evaluate(
    async (source) => {
      const picture = new Image();
      picture.src = source;
      await picture.decode();
      const began = performance.now();
      const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 });
      const pen = canvas.getContext('2d', { willReadFrequently: true })!;
      pen.drawImage(picture, 0, 0);
      const { data } = pen.getImageData(0, 0, 4000, 3000);
      for (let at = 0; at < data.length; at += 4) if (data[at]! > 232 && data[at + 1]! > 232 && data[at + 2]! > 232) data[at + 3] = 0;
      return performance.now() - began;
    },
    `data:image/jpeg;base64,${photo.buffer.toString('base64')}`,
  );
  return {
    name: 'longest stop, cutting the white from 12 Mpx',
    ours: times.slice(1).sort((one, other) => one - other)[1]!,
    yardstick,
    against: 'reading all its points in the page',
  };
}
