// A members' conference: pictures a second with the room cut away, and the work of a frame while eleven others are there.
import { callers } from './calls.ts';
import { type Comparison, middle } from './timing.ts';

const COUNTED_MS = 4000;

export async function conference(address: string, password: string): Promise<Comparison[]> {
  const { browser, visit } = await callers(address, password);
  const page = await visit('member@zunt.example', '/?embed=conference');
  await page.locator('#conferenceRoom').fill('bench');
  await page.locator('#conferenceJoin').click();
  await page.locator('.in-conference').waitFor({ timeout: 60_000 });
  const pictures = () =>
    page.evaluate(async (counted) => {
      const video = document.querySelector<HTMLVideoElement>('#videoGrid video')!;
      const before = video.getVideoPlaybackQuality().totalVideoFrames;
      const began = performance.now();
      await new Promise((resolve) => setTimeout(resolve, counted));
      return ((video.getVideoPlaybackQuality().totalVideoFrames - before) * 1000) / (performance.now() - began);
    }, COUNTED_MS);
  const camera = await pictures();
  await page.locator('#conferenceBgToggle').click();
  await page.locator('#conferenceTracking').click();
  await page.waitForTimeout(1000);
  const cut = await pictures();

  const sizing = () =>
    page.evaluate(async () => {
      const grid = document.querySelector<HTMLElement>('#videoGrid')!;
      const times = [];
      for (let round = 0; round < 20; round += 1) {
        await new Promise(requestAnimationFrame);
        const began = performance.now();
        grid.style.right = `${round * 8}px`;
        for (const tile of grid.children) tile.getBoundingClientRect();
        times.push(performance.now() - began);
      }
      return times;
    });
  const alone = middle(await sizing());
  await page.evaluate(() => {
    for (let other = 0; other < 11; other += 1) document.querySelector('#videoGrid')!.prepend(document.createElement('video'));
  });
  const full = middle(await sizing());
  await browser.close();
  return [
    { name: 'pictures of a conference without the room', ours: cut, yardstick: camera, against: 'the camera alone', unit: 'a second' },
    { name: 'sizing a conference of twelve', ours: full, yardstick: alone, against: 'of one' },
  ];
}
