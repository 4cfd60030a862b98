// `npm run look -- /office` photographs a page at a desk's, a tablet's and a phone's size, signed in as an example member.
// `--as second@zunt.example` (or `nobody`), `--address http://localhost:8081`, `--into folder`, `--text 1.5` and
// `--whole` (the page to its end) change who, where and how.
import { mkdirSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright';
import { requireChromium } from './chromium.ts';

const SIZES = [
  { name: 'desk', width: 1440, height: 900 },
  { name: 'tablet', width: 820, height: 1180, touch: true },
  { name: 'phone', width: 390, height: 844, touch: true },
];

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: 'member@zunt.example' },
    address: { type: 'string', default: `http://localhost:${process.env.PORT || 8080}` },
    into: { type: 'string', default: '.build/look' },
    text: { type: 'string' },
    whole: { type: 'boolean', default: false },
  },
});
const path = positionals[0] ?? '/';
const name = path.replace(/\W+/g, '-').replace(/^-|-$/g, '') || 'main';

mkdirSync(values.into, { recursive: true });
const browser = await chromium.launch({ executablePath: requireChromium() });
for (const { name: size, width, height, touch } of SIZES) {
  const context = await browser.newContext({
    baseURL: values.address,
    viewport: { width, height },
    screen: { width, height },
    hasTouch: touch,
    isMobile: touch,
    locale: 'en-GB',
  });
  const password = process.env.DEMO_PASSWORD || 'lantern harbour 7';
  if (values.as !== 'nobody')
    await context.request.post('/auth/sign-in', { data: { email: values.as, password }, headers: { Origin: values.address } });
  const page = await context.newPage();
  page.on('pageerror', (failure) => console.error(`${size}: ${failure.message}`));
  page.on('console', (message) => message.type() === 'error' && console.error(`${size}: ${message.text()}`));
  if (values.text) await page.addInitScript((text) => localStorage.setItem('zunt-text-size', text), values.text);
  await page.goto(path, { waitUntil: 'load' });
  await page.waitForLoadState('networkidle', { timeout: 5000 }).catch(() => {});
  const file = `${values.into}/${name}-${size}.png`;
  await page.screenshot({ path: file, fullPage: values.whole });
  console.log(file);
  await context.close();
}
await browser.close();
