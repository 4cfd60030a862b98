// Measures the places where work grows, each beside a plain yardstick in the same run.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright';
import { build } from 'vite';
import { assistantCost } from '../bench/assistant.ts';
import { bankPress, longAccount, longStatement, transfers } from '../bench/bank.ts';
import { longLedger, manyCustomers, manyJournals, savedDestinations } from '../bench/bank-desk.ts';
import { acceptedCall } from '../bench/calls.ts';
import { carriedColumn } from '../bench/carried-column.ts';
import { certificates } from '../bench/certificates.ts';
import { chatHelper } from '../bench/chat-helper.ts';
import { chatMemory } from '../bench/chat-memory.ts';
import { openBooks } from '../bench/company-books.ts';
import { openOwners } from '../bench/company-owners.ts';
import { conference } from '../bench/conference.ts';
import { contactPage } from '../bench/contact-page.ts';
import { cryptoDashboard } from '../bench/crypto-dashboard.ts';
import { cutWhite } from '../bench/cut-white.ts';
import { dataSheet } from '../bench/data-sheet.ts';
import { deskAnswer } from '../bench/desk-answer.ts';
import { dragWindows, restingWindows } from '../bench/drag.ts';
import { matching, restingMarket } from '../bench/exchange.ts';
import { letterPdf } from '../bench/letter-pdf.ts';
import { letterPictures } from '../bench/letter-pictures.ts';
import { openMessage } from '../bench/open-message.ts';
import { openPages } from '../bench/open-pages.ts';
import { pageAnswer } from '../bench/page-answer.ts';
import { searchTime } from '../bench/search.ts';
import { dragBlock } from '../bench/shop-editor.ts';
import { turntableMemory, vehicle } from '../bench/showcase.ts';
import { slowLine } from '../bench/slow-line.ts';
import { startTime } from '../bench/start.ts';
import { terminalPayment } from '../bench/terminal.ts';
import type { Comparison } from '../bench/timing.ts';
import { uploadMemory } from '../bench/upload.ts';
import { pageWeight } from '../bench/weight.ts';
import { longLetter } from '../bench/write-letter.ts';
import { sendingMemory, typing } from '../bench/write-mail.ts';
import { typingWithAids } from '../bench/writing-aids.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import { startPlatform } from '../platform/server/start.ts';
import { buildWhenChanged } from './build.ts';
import { requireChromium } from './chromium.ts';

const WEB = '.build/bench';

await buildWhenChanged(WEB);
console.log('\nThe main page until it shows its mail list, as sent (Brotli)');
for (const { kind, weight, budget } of pageWeight(WEB, 'main')) {
  console.log(`  ${kind.padEnd(44)} ${weight.toFixed(1).padStart(8)} kB  of ${budget} kB${weight > budget ? '  TOO HEAVY' : ''}`);
}

const dataFolder = mkdtempSync(join(tmpdir(), 'zunt-bench-'));
const settings = readSettings({ PORT: '0', DATA_DIR: dataFolder, WEB_DIR: WEB });
const server = await startPlatform(settings);
const address = `http://localhost:${(server.address() as AddressInfo).port}`;
const browser = await chromium.launch({ executablePath: requireChromium() });
const newContext = async (signedIn?: BrowserContext): Promise<BrowserContext> => {
  const storageState = await signedIn?.storageState();
  const made = await browser.newContext({ baseURL: address, viewport: { width: 1440, height: 900 }, storageState });
  // On a busy machine everything takes longer, and is measured all the same.
  made.setDefaultTimeout(120_000);
  return made;
};
const context = await newContext();
await context.request.post('/auth/sign-in', {
  data: { email: 'member@zunt.example', password: settings.demoPassword },
  headers: { Origin: address },
});

console.log('\nTimes, each beside its yardstick');
const show = ({ name, ours, yardstick, against, unit = 'ms' }: Comparison): void =>
  console.log(
    `  ${name.padEnd(44)} ${ours.toFixed(1).padStart(8)} ${unit}  ${against}: ${yardstick.toFixed(1)} ${unit}  ratio ${(ours / yardstick).toFixed(2)}`,
  );

const page = await context.newPage();
/** For what sets the clock: that holds for every page of a context, and hides there how long an answer took. */
const pageApart = async (): Promise<Page> => (await newContext(context)).newPage();
const measures: Record<string, () => Comparison | Comparison[] | Promise<Comparison | Comparison[]>> = {
  startTime: () => startTime(page),
  openMessage: () => openMessage(page),
  dragWindows: () => dragWindows(page),
  restingWindows: () => restingWindows(page),
  slowLine: async () => slowLine(await context.newPage()),
  assistantCost: () => assistantCost(context),
  chatHelper: () => chatHelper(context),
  searchTime,
  pageAnswer: () => pageAnswer(address),
  chatMemory: async () => chatMemory(await pageApart()),
  cutWhite: async () => cutWhite(await context.newPage()),
  typing: () => typing(page),
  typingWithAids: async () => typingWithAids(await context.newPage()),
  longLetter: () => longLetter(page),
  sendingMemory: async () => sendingMemory(await context.newPage()),
  letterPdf: async () => letterPdf(await context.newPage()),
  letterPictures: async () => letterPictures(await context.newPage()),
  transfers: () => transfers(page),
  bankPress: async () => bankPress(await context.newPage()),
  longStatement: async () => longStatement(await context.newPage()),
  longAccount: async () => longAccount(await context.newPage(), dataFolder),
  cryptoDashboard: async () => cryptoDashboard(await context.newPage()),
  savedDestinations: async () => savedDestinations(await context.newPage()),
  manyCustomers: () => manyCustomers(browser, address, settings.demoPassword),
  longLedger: () => longLedger(browser, address, settings.demoPassword, dataFolder),
  manyJournals: () => manyJournals(browser, address, settings.demoPassword, dataFolder),
  openBooks: () => openBooks(page, dataFolder),
  openOwners: async () => openOwners(await context.newPage(), dataFolder),
  contactPage: async () => contactPage(await context.newPage()),
  matching,
  openPages,
  deskAnswer,
  certificates,
  dataSheet: async () => dataSheet(await context.newPage()),
  terminalPayment: async () => terminalPayment(await context.newPage()),
  restingMarket: async () => restingMarket(await pageApart()),
  dragBlock: async () => dragBlock(await context.newPage()),
  vehicle: () => vehicle(context),
  turntableMemory: () => turntableMemory(context),
  acceptedCall: () => acceptedCall(address, settings.demoPassword),
  conference: () => conference(address, settings.demoPassword),
  carriedColumn: () => carriedColumn(address, settings.demoPassword),
  uploadMemory: () => uploadMemory(address, settings.demoPassword),
};
/** `npm run bench -- dataSheet` takes only what it names. */
const wanted = process.argv.slice(2);
const isWanted = (name: string): boolean => wanted.length === 0 || wanted.includes(name);
for (const [name, measure] of Object.entries(measures)) {
  if (!isWanted(name)) continue;
  // Nothing else works meanwhile, or reads the chats for all windows.
  for (const opened of browser.contexts().flatMap((one) => one.pages())) if (opened !== page) await opened.close();
  await page.goto('/demo/parts');
  try {
    [await measure()].flat().forEach(show);
  } catch (failure) {
    // The others are still worth knowing.
    console.log(`  ${name} broke off: ${(failure as Error).stack}`);
    process.exitCode = 1;
  }
}

await build({
  configFile: false,
  logLevel: 'warn',
  publicDir: false,
  build: {
    outDir: join(WEB, 'in-page'),
    lib: { entry: 'bench/in-page.ts', formats: ['iife'], name: 'bench', fileName: () => 'in-page.js' },
  },
});
await page.goto('/demo/parts');
await page.evaluate(readFileSync(join(WEB, 'in-page', 'in-page.js'), 'utf8').replace('var bench', 'window.bench'));
const names = await page.evaluate(() => Object.keys((window as unknown as { bench: { comparisons: object } }).bench.comparisons));
for (const name of names.filter(isWanted)) {
  show(
    await page.evaluate(
      (one) =>
        (window as unknown as { bench: { comparisons: Record<string, () => Comparison | Promise<Comparison>> } }).bench.comparisons[one]!(),
      name,
    ),
  );
}

await browser.close();
server.close();
rmSync(dataFolder, { recursive: true, force: true });
process.exit();
