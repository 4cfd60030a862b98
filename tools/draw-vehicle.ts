// Photographs the car of the motor show, for those who wait for it and for browsers that cannot draw it. Run it after a change to the car,
// beside a started system: `node --import tsx tools/draw-vehicle.ts`.
import { chromium } from 'playwright';
import sharp from 'sharp';
import { requireChromium } from './chromium.ts';

const ADDRESS = `http://localhost:${process.env.PORT || 8080}/marketplace/hall/motor-show`;
const FOLDER = 'pages/motor-show';
/** Taken at twice the size, so that edges come out soft. */
const STILLS = [
  { name: 'still', width: 1760, height: 800 },
  { name: 'still-upright', width: 620, height: 1240 },
];

const args = ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'];
const browser = await chromium.launch({ executablePath: requireChromium(), args });
for (const { name, width, height } of STILLS) {
  const page = await browser.newPage({
    viewport: { width: 2 * width, height: 2 * height },
    reducedMotion: 'reduce',
  });
  // Without a graphics card the page would draw fewer pixels; a photograph may take its time.
  await page.addInitScript(`WebGL2RenderingContext.prototype.getExtension = new Proxy(WebGL2RenderingContext.prototype.getExtension, {
    apply: (ask, context, [name]) => (name === 'WEBGL_debug_renderer_info' ? null : Reflect.apply(ask, context, [name])),
  })`);
  await page.route('**/ixo/**', (asked) => asked.abort());
  await page.goto(ADDRESS);
  await page.addStyleTag({ content: 'main > :not(.zs-stage), .zs-stage > picture { display: none; }' });
  await page.locator('.zs-stage.is-ready').waitFor({ timeout: 120_000 });
  const canvas = page.locator('.zs-stage > canvas');
  await canvas.evaluate(async (element) => {
    element.style.transition = 'none';
    await new Promise((resolve) => setTimeout(resolve, 3000));
  });
  const taken = await canvas.screenshot({ timeout: 120_000 });
  await sharp(taken).resize(width, height).webp({ quality: 74 }).toFile(`${FOLDER}/${name}.webp`);
  await page.close();
}
await browser.close();
