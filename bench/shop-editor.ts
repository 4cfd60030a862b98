import type { Page } from 'playwright';
import { type Comparison, middle } from './timing.ts';

const BLOCKS = 300;
const DRAGGED = 1000;
const ROUNDS = 5;
const API = '/marketplace/api/shop-editor/elena-rossi';
/** As a seller's older computer has it. */
const SLOWER = 4;

/** A page as full as the fullest: pictures, words and products. */
async function fillPage(page: Page): Promise<void> {
  await page.evaluate(
    async ({ api, count }) => {
      const { pictures, repository } = await (await fetch(api)).json();
      const blocks = Array.from({ length: count }, (_, index) => {
        const kind = index % 3;
        return {
          id: index.toString(16).padStart(12, '0'),
          type: ['picture', 'text', 'product'][kind],
          x: (index % 6) * 236,
          y: Math.floor(index / 6) * 220,
          w: 220,
          h: 200,
          z: index + 1,
          full: false,
          background: '',
          link: '',
          ...(kind === 0 && { src: pictures[index % pictures.length].path, fit: 'cover' }),
          ...(kind === 1 && { text: `Thrown by hand in small numbers, piece ${index}`, size: 22, color: '', align: 'left', bold: false }),
          ...(kind === 2 && { product: repository[index % repository.length].slug, fit: 'cover' }),
        };
      });
      const headers = { 'Content-Type': 'application/json' };
      await fetch(`${api}/pages`, { method: 'POST', headers, body: JSON.stringify({ name: 'Everything' }) });
      const body = JSON.stringify({ page: { background: '#fbf8f5', blocks } });
      await fetch(`${api}?page=everything`, { method: 'PUT', headers, body });
    },
    { api: API, count: BLOCKS },
  );
}

/** From the beginning of a frame until all that it changed is laid out and painted: the longest while the pointer drags, from `x`, `y`. */
async function longestWork(page: Page, x: number, y: number): Promise<number> {
  await page.mouse.move(x, y);
  await page.mouse.down();
  // The press chooses the block; the drag is what is measured.
  await page.mouse.move(x + 4, y + 4);
  const longest = page.evaluate(async (time) => {
    const { port1, port2 } = new MessageChannel();
    const end = performance.now() + time;
    let longest = 0;
    while (performance.now() < end) {
      const began = await new Promise<number>((resolve) => requestAnimationFrame(() => resolve(performance.now())));
      await new Promise((resolve) => {
        port1.onmessage = resolve;
        port2.postMessage('');
      });
      longest = Math.max(longest, performance.now() - began);
    }
    return longest;
  }, DRAGGED);
  let isDone = false;
  void longest.then(() => {
    isDone = true;
  });
  for (let step = 0; !isDone; step += 1) await page.mouse.move(x + 150 * Math.sin(step / 15), y + 90 * (1 - Math.cos(step / 11)));
  // Back to where it was taken, for the next round.
  await page.mouse.move(x, y);
  await page.mouse.up();
  return longest;
}

async function usualLongest(page: Page, x: number, y: number): Promise<number> {
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round++) rounds.push(await longestWork(page, x, y));
  return middle(rounds);
}

/** One block among three hundred is dragged, beside a box on an empty page that follows the pointer, both at a quarter of this machine's speed. */
export async function dragBlock(page: Page): Promise<Comparison> {
  await page.goto('/demo/parts');
  await fillPage(page);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  await page.evaluate(() => {
    const box = document.createElement('div');
    box.style.cssText = 'position:fixed;left:300px;top:200px;width:220px;height:200px;background:#7f172a';
    document.body.replaceChildren(box);
    addEventListener('pointermove', ({ clientX, clientY }) => Object.assign(box.style, { left: `${clientX}px`, top: `${clientY}px` }));
  });
  const yardstick = await usualLongest(page, 400, 300);
  await page.goto('/marketplace/shop-editor/elena-rossi?page=everything');
  await page
    .locator('.pe-block')
    .nth(BLOCKS - 1)
    .waitFor();
  await page.waitForLoadState('networkidle');
  const { x, y, width, height } = (await page.locator('.pe-block').nth(8).boundingBox())!;
  const ours = await usualLongest(page, x + width / 2, y + height / 2);
  await session.detach();
  return { name: `longest frame of a drag among ${BLOCKS} blocks`, ours, yardstick, against: 'of a plain box' };
}
