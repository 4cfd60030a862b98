// A seller's page is saved as it is made: whatever the server, the line or another window do meanwhile.
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { comeBackTo, PHONE, startPlatform, wholeAnswer } from './platform.ts';

const platform = await startPlatform();
const EDITOR = '/marketplace/shop-editor/elena-rossi';
const API = '/marketplace/api/shop-editor/elena-rossi';

interface Placed {
  id: string;
  type: string;
  text?: string;
  x: number;
  y: number;
  phone?: unknown;
}

async function openEditor(email = 'seller@zunt.example', address = EDITOR): Promise<Page> {
  const page = await platform.visit(email);
  await page.goto(address);
  await page.locator('.pe-block').first().waitFor();
  return page;
}

const draft = async (page: Page): Promise<Placed[]> => (await (await page.request.get(API)).json()).draft.blocks;
const block = (page: Page, words: string): Locator => page.locator('.pe-block').filter({ hasText: words });
const button = (page: Page, name: string): Locator => page.getByRole('button', { name, exact: true });
const status = (page: Page): Locator => page.locator('#peStatus');

async function drag(page: Page, node: Locator, right: number, down: number): Promise<void> {
  const { x, y, width, height } = (await node.boundingBox())!;
  const [left, top] = [x + width / 2, y + Math.min(height / 2, 12)];
  await page.mouse.move(left, top);
  await page.mouse.down();
  await page.mouse.move(left + right, top + down, { steps: 4 });
  await page.mouse.up();
}

test('a block meets the lines of others, and is saved where it was let go', async () => {
  const page = await openEditor();
  const words = block(page, 'Winter table');
  const home = (await words.boundingBox())!;

  await page.mouse.move(home.x + 40, home.y + 10);
  await page.mouse.down();
  await page.mouse.move(home.x + 200, home.y + 60, { steps: 3 });
  // Whatever else draws the page meanwhile, the block stays under the pointer.
  await page.evaluate(() => new BroadcastChannel('zunt-shop-builder').postMessage({ type: 'repository' }));
  await page.waitForResponse((answer) => answer.url().endsWith(API));
  // Five pixels from where its left edge would stand under the others'.
  await page.mouse.move(home.x + 45, home.y + 60, { steps: 3 });
  await expect.poll(() => page.locator('.pe-guide.is-v').evaluate((line) => getComputedStyle(line).opacity)).toBe('1');
  await page.mouse.up();
  expect((await words.boundingBox())!.x).toBeCloseTo(home.x, 0);
  await expect(page.locator('.pe-guide').count()).resolves.toBe(0);

  await drag(page, words, 90, 40);
  await expect.poll(() => status(page).textContent()).toContain('changes not live yet');
  const { x } = (await draft(page)).find(({ text }) => text === 'Winter table')!;
  expect(x).toBeGreaterThan(200);

  // It stays under the pointer also where the wheel scrolls the page on.
  await button(page, 'Text').click();
  const made = page.locator('.pe-block.is-on');
  const { x: left, y: top } = (await made.boundingBox())!;
  await page.mouse.move(left + 40, top + 10);
  await page.mouse.down();
  await page.mouse.move(left + 40, top + 30);
  const scrolled = () => page.locator('#peStage').evaluate(({ scrollTop }) => scrollTop);
  await page.mouse.wheel(0, 1200);
  await expect.poll(scrolled).toBe(1200);
  await page.mouse.move(left + 40, top + 60);
  // But for a line that it may meet there.
  await expect.poll(async () => Math.abs((await made.boundingBox())!.y - top - 50)).toBeLessThan(10);
  await page.mouse.up();
  // And from the page's end, which it takes along.
  await page.locator('#peStage').evaluate((stage) => stage.scrollTo(0, stage.scrollHeight));
  const { y: low } = (await made.boundingBox())!;
  await page.mouse.move(left + 40, low + 10);
  await page.mouse.down();
  for (const up of [20, 40, 60]) await page.mouse.move(left + 40, low + 10 - up);
  await expect.poll(async () => Math.abs((await made.boundingBox())!.y - low + 60)).toBeLessThan(10);
  await page.mouse.up();
  await page.keyboard.press('Delete');
});

test('on the desk a member chooses a plan, goes on to their shop, and types in the text that they put there', async () => {
  const page = await platform.visit('third@zunt.example');
  await page.goto('/office');
  await button(page, 'Shop').click();
  const shop = page.frameLocator('.room-window iframe');
  await shop.getByRole('link', { name: 'Shop membership' }).click();
  await shop.getByLabel('Plan').selectOption({ label: 'Studio' });
  await shop.getByRole('link', { name: 'Go to your shop' }).click();
  await shop.locator('#peCanvas').waitFor();
  await button(page, 'Full size').click();
  await shop.getByRole('button', { name: 'Text', exact: true }).click();
  await page.keyboard.type('Lamps');
  await expect.poll(() => shop.locator('.pe-block').textContent()).toBe('Lamps');
});

test('who types with a text or button chosen writes in it', async () => {
  const page = await openEditor();
  const count = await page.locator('.pe-block').count();
  // In a hurry people press twice.
  await button(page, 'Text').dblclick();
  expect(await page.locator('.pe-block').count()).toBe(count + 1);
  await page.keyboard.type('Open on Sundays');
  await expect.poll(() => block(page, 'Open on Sundays').last().textContent()).toBe('Open on Sundays');
  await block(page, 'Open on Sundays').last().click();
  await page.keyboard.press('Enter');
  await page.keyboard.type(' from ten');
  await expect.poll(() => block(page, 'Open on Sundays').last().textContent()).toBe('Open on Sundays from ten');
  await button(page, 'Art').click();
  await page.keyboard.type('Sale');
  await expect.poll(() => page.locator('.pe-block.is-on').textContent()).toBe('Sale');
  await block(page, 'Your basket').dblclick();
  await page.keyboard.type('What you chose');
  await expect
    .poll(async () => (await draft(page)).filter((one) => 'label' in one).map((one) => Reflect.get(one, 'label')))
    .toContain('What you chose');
});

test('a save that the line swallows is sent again, and holds up no later one', async () => {
  const page = await openEditor();
  await page.evaluate(() => {
    const { setTimeout: wait } = window;
    window.setTimeout = ((work: () => void, ms = 0) => wait(work, Math.min(ms, 2000))) as typeof wait;
  });
  let saves = 0;
  await page.route(`**${API}`, async (route) => {
    if (route.request().method() !== 'PUT' || ++saves > 1) await route.continue();
  });
  await button(page, 'Text').click();
  await page.keyboard.type('Back on Thursday');
  await expect.poll(async () => (await draft(page)).map(({ text }) => text)).toContain('Back on Thursday');
});

test('what is written while the server is out of reach is saved once it is back', async () => {
  const page = await platform.visit('seller@zunt.example');
  await page.clock.install();
  let isLost = true;
  await page.route(`**${API}`, async (route) => {
    if (isLost && route.request().method() === 'PUT') await route.abort();
    else await route.continue();
  });
  await page.goto(EDITOR);
  await page.locator('.pe-block').first().waitFor();
  await button(page, 'Text').click();
  await page.keyboard.type('Closed for the fair');
  await expect.poll(() => status(page).textContent()).toContain('could not be reached');
  isLost = false;
  await page.clock.fastForward(15_000);
  await expect.poll(async () => (await draft(page)).map(({ text }) => text)).toContain('Closed for the fair');
});

test('two windows work on one page', async () => {
  const [one, other] = [await openEditor(), await openEditor('member@zunt.example')];
  await drag(one, block(one, 'See the whole table'), 150, 0);
  await expect.poll(() => status(one).textContent()).toContain('Draft saved');
  await drag(other, block(other, 'Thrown by hand'), 100, 0);
  await expect.poll(() => status(other).textContent()).toContain('Draft saved');

  const saved = await draft(one);
  expect(saved.find(({ type }) => type === 'button')!.x).toBeGreaterThan(300);
  expect(saved.find(({ text }) => text?.startsWith('Thrown by'))!.x).toBeGreaterThan(200);
  // The window that saved last shows what the first one did.
  const [action, words] = await Promise.all(
    [block(other, 'See the whole table'), block(other, 'Thrown by hand')].map((one) => one.boundingBox()),
  );
  expect(action!.x).toBeGreaterThan(words!.x);

  // The first window goes live with what it shows. It learns of the rest by that, and takes nothing of it back.
  await button(one, 'Go live').click();
  await expect.poll(() => status(one).textContent()).toContain('changes not live yet');
  await button(one, 'Go live').click();
  await expect.poll(() => status(one).textContent()).not.toContain('changes not live yet');
  await drag(one, block(one, 'See the whole table'), 20, 0);
  await expect.poll(() => status(one).textContent()).toContain('changes not live yet');
  expect((await draft(one)).find(({ text }) => text?.startsWith('Thrown by'))!.x).toBeGreaterThan(200);
});

test('what stood on the page at the press goes live, under its own address, while its seller writes on', async () => {
  const page = await openEditor();
  await button(page, 'Text').click();
  const words = page.getByLabel('Text', { exact: true });
  await platform.next({ path: API, method: 'PUT', delay: 600, count: 2 });
  await words.fill('Closed on Mondays');
  await button(page, 'Go live').click();
  await words.press('End');
  await words.pressSequentially(' in winter', { delay: 120 });
  const written = async (): Promise<(string | undefined)[]> => {
    const { live, draft } = await (await page.request.get(API)).json();
    return [live, draft].map(({ blocks }: { blocks: Placed[] }) => blocks.find(({ text }) => text?.startsWith('Closed on'))?.text);
  };
  await expect.poll(written).toEqual(['Closed on Mondays', 'Closed on Mondays in winter']);
  await expect.poll(() => status(page).textContent()).toMatch(/Live since .* · changes not live yet/);
  expect(await page.getByRole('dialog', { name: 'Changed twice' }).count()).toBe(0);
});

test('words stay under the writer’s hands when somebody else takes their block away, and count when the writer says so', async () => {
  const page = await openEditor();
  const { made } = await (
    await page.request.post(`${API}/pages`, { data: { name: 'Notes' }, headers: { Origin: platform.address } })
  ).json();
  const notes = `${API}?page=${made.slug}`;
  await page.goto(`${EDITOR}?page=${made.slug}`);
  for (const isWrittenOn of [false, true]) {
    await button(page, 'Text').click();
    const words = page.getByLabel('Text', { exact: true });
    await words.fill('Open on');
    await expect.poll(async () => (await (await page.request.get(notes)).json()).draft.blocks[0]?.text).toBe('Open on');
    await page.request.put(notes, { data: { page: { background: '', blocks: [] } }, headers: { Origin: platform.address } });
    await comeBackTo(page);
    await expect.poll(() => status(page).textContent()).toContain('Somebody else took this block away');
    expect(await words.inputValue()).toBe('Open on');
    if (isWrittenOn) await words.pressSequentially(' Sundays');
    await words.blur();
    if (isWrittenOn) await page.getByRole('dialog', { name: 'Changed twice' }).getByRole('button', { name: 'Save' }).click();
    else await expect.poll(() => page.locator('.pe-block').count()).toBe(0);
  }
  await expect.poll(async () => (await (await page.request.get(notes)).json()).draft.blocks[0]?.text).toBe('Open on Sundays');
});

test('whose page is taken away elsewhere goes on with another', async () => {
  const page = await openEditor();
  const { made } = await (
    await page.request.post(`${API}/pages`, { data: { name: 'Fair' }, headers: { Origin: platform.address } })
  ).json();
  await page.goto(`${EDITOR}?page=${made.slug}`);
  await button(page, 'Text').click();
  await expect.poll(() => status(page).textContent()).toContain('Draft saved');
  await page.request.delete(`${API}/pages/${made.slug}`, { headers: { Origin: platform.address } });
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => status(page).textContent()).toBe('This page is not there');
  await page.keyboard.type('Words that are still on their way');
  await button(page, 'Table').click();
  await block(page, 'The table').waitFor();
});

test('whoever writes on after a press on another page keeps their words', async () => {
  const page = await openEditor();
  await platform.next({ path: API, method: 'PUT', delay: 2500 });
  const answer = page.waitForResponse((one) => one.request().method() === 'PUT');
  await button(page, 'Text').click();
  await button(page, 'Table').click();
  await button(page, 'Text').click();
  await page.keyboard.type('Closed');
  await answer;
  await page.keyboard.type(' for the fair', { delay: 50 });
  await expect.poll(async () => (await draft(page)).map(({ text }) => text)).toContain('Closed for the fair');
});

test('whoever goes on while a page is being taken away stays on the next one', async () => {
  const page = await openEditor();
  const { made } = await (
    await page.request.post(`${API}/pages`, { data: { name: 'Old fair' }, headers: { Origin: platform.address } })
  ).json();
  await page.goto(`${EDITOR}?page=${made.slug}`);
  await button(page, 'Take Old fair away').press('Enter');
  const question = button(page, 'Take this page away?');
  await expect.poll(() => question.evaluate((asked) => asked === document.activeElement)).toBe(true);
  let answer = (): void => {};
  await page.route(`${API}/pages/${made.slug}`, async (route) => {
    const response = await route.fetch();
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    await route.fulfill({ response });
  });
  const gone = page.waitForRequest((request) => request.method() === 'DELETE');
  await page.keyboard.press('Enter');
  await gone;
  expect(await status(page).textContent()).toBe('Taking “Old fair” away…');
  await button(page, 'Table').click();
  await expect.poll(() => page.url()).toContain('page=table');
  answer();
  await expect.poll(() => button(page, 'Old fair').count()).toBe(0);
  expect(page.url()).toContain('page=table');
});

test('a window that nobody works in shows what another saves', async () => {
  const one = await openEditor();
  const other = await one.context().newPage();
  await other.goto(EDITOR);
  const words = block(other, 'Thrown by hand');
  await words.waitFor();
  const before = (await words.boundingBox())!.x;
  await drag(one, block(one, 'Thrown by hand'), 60, 0);
  await expect.poll(async () => (await words.boundingBox())!.x).toBeGreaterThan(before + 40);

  // A field that was left with the cursor in it does not bring its old words back.
  const text = (page: Page): Locator => page.getByLabel('Text', { exact: true });
  await words.click();
  await text(other).fill('Thrown by hand, slowly');
  await block(one, 'Thrown by hand, slowly').click();
  await text(one).fill('Thrown by hand, and fired twice');
  await expect.poll(() => text(other).inputValue()).toBe('Thrown by hand, and fired twice');
  await block(other, 'See the whole table').click();
  await expect.poll(() => status(other).textContent()).toContain('Draft saved');
  expect((await draft(one)).some((one) => one.text === 'Thrown by hand, and fired twice')).toBe(true);
});

test('a reload, a lost answer and a refusal lose and double nothing', async () => {
  const page = await openEditor();
  const count = (await draft(page)).length;
  const tool = button(page, 'Checkout');

  await tool.click();
  await page.reload();
  await expect.poll(async () => (await draft(page)).length).toBe(count + 1);
  await expect.poll(() => page.locator('.pe-block').count()).toBe(count + 1);

  await platform.next({ path: API, method: 'PUT', drop: true });
  await tool.click();
  await expect.poll(() => status(page).textContent()).toBe('Saving…');
  await expect.poll(() => status(page).textContent()).toContain('Draft saved');
  await platform.next({ path: API, method: 'PUT', status: 409, body: { error: 'The shop is closed for a moment' } });
  await tool.click();
  await expect.poll(() => status(page).textContent()).toBe('The shop is closed for a moment');
  await tool.click();
  await expect.poll(async () => (await draft(page)).length).toBe(count + 4);
  await expect.poll(() => page.locator('.pe-block').count()).toBe(count + 4);

  await page.context().setOffline(true);
  await tool.click();
  await expect.poll(() => status(page).getAttribute('class')).toContain('pe-error');
  await page.context().setOffline(false);
  await expect.poll(async () => (await draft(page)).length).toBe(count + 5);
  await expect.poll(() => status(page).textContent()).toContain('Draft saved');
});

test('a change just before another page is opened belongs to its own page, however slow the server is', async () => {
  const page = await openEditor();
  const before = (await draft(page)).find(({ text }) => text?.startsWith('Elena'))!;
  await block(page, 'Elena').dispatchEvent('pointerdown', { button: 0, isPrimary: true });
  await platform.next({ path: API, method: 'PUT', delay: 1500 });
  await page.keyboard.press('Shift+ArrowRight');
  await button(page, 'Table').click();
  await block(page, 'The table').waitFor();
  expect((await draft(page)).find(({ id }) => id === before.id)!.x).toBe(before.x + 10);
  const table = (await (await page.request.get(`${API}?page=table`)).json()).draft.blocks as Placed[];
  expect(table.some(({ text }) => text?.startsWith('Elena'))).toBe(false);
});

test('who writes on while a slow save is on its way is asked nothing', async () => {
  const page = await openEditor();
  await platform.next({ path: API, method: 'PUT', delay: 2500 });
  await button(page, 'Text').click();
  const sent = page.waitForRequest((request) => request.method() === 'PUT');
  await page.keyboard.type('Tea');
  await sent;
  await page.keyboard.type(' and cake');
  await expect.poll(async () => (await draft(page)).map(({ text }) => text), { timeout: 10_000 }).toContain('Tea and cake');
  await expect(page.getByText('Changed twice').count()).resolves.toBe(0);
});

test('a late answer to Go live takes nothing that was written since, and shows nothing on another page', async () => {
  const page = await openEditor();
  const goLive = async (): Promise<void> => {
    await platform.next({ path: `${API}/live`, method: 'POST', delay: 2500 });
    const asked = page.waitForRequest((request) => request.url().endsWith('/live'));
    await button(page, 'Go live').click();
    await asked;
  };
  const isHeard = () => expect.poll(() => button(page, 'Go live').isEnabled(), { timeout: 10_000 }).toBe(true);
  await goLive();
  await button(page, 'Text').click();
  await page.keyboard.type('Since then');
  await page.keyboard.press('Escape');
  await isHeard();
  expect(await block(page, 'Since then').count()).toBe(1);
  await goLive();
  await button(page, 'Table').click();
  await block(page, 'The table').waitFor();
  const shown = await page.locator('.pe-block').count();
  await isHeard();
  expect(await page.locator('.pe-block').count()).toBe(shown);
});

test('nothing is saved over a page that could not be read', async () => {
  const page = await platform.visit('seller@zunt.example');
  const before = await draft(page);
  await platform.next({ path: API, method: 'GET', status: 503, count: 2 });
  await page.goto(EDITOR);
  await expect.poll(() => status(page).textContent()).toBe('The page is not available · trying again…');
  await page.locator('#peAiText').fill('Calm and bright');
  await page.locator('.pe-block').nth(3).waitFor();
  await expect.poll(async () => (await (await page.request.get(API)).json()).draft.instruction).toBe('Calm and bright');
  expect(await draft(page)).toEqual(before);
});

test('a page that could not be read takes nothing away when it goes, whatever other windows save meanwhile', async () => {
  const one = await openEditor();
  const unread = await one.context().newPage();
  await unread.route(API, (route) => route.fulfill({ status: 503, json: {} }));
  await unread.goto(EDITOR);
  await expect.poll(() => status(unread).textContent()).toContain('The page is not available');
  const heard = unread.waitForResponse((answer) => answer.url().endsWith('?only=page'));
  await drag(one, block(one, 'Thrown by hand'), 20, 0);
  await wholeAnswer(heard);
  const before = await draft(one);
  // Nor does it lead on to other pages, over which its own would come late.
  expect(await unread.locator('#pePages').textContent()).toBe('');
  await unread.unroute(API);
  await unread.reload();
  await unread.locator('.pe-block').first().waitFor();
  expect(before.length).toBeGreaterThan(10);
  expect(await draft(one)).toEqual(before);
});

test('a tab with words that could not be saved asks before it closes', async () => {
  const page = await openEditor();
  await page.context().setOffline(true);
  await button(page, 'Text').click();
  await page.keyboard.type('Open on Sundays');
  await expect.poll(() => status(page).textContent()).toContain('could not be reached');
  const asked = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  const question = await asked;
  expect(question.type()).toBe('beforeunload');
  await question.accept();
});

test('what a page kept when it ended without the server is there again, also by way of another page', async () => {
  const page = await openEditor();
  await button(page, 'Table').click();
  await block(page, 'The table').waitFor();
  await platform.restart(async () => {
    await button(page, 'Text').click();
    await page.keyboard.type('Closed in August');
    await expect(page.goto(EDITOR)).rejects.toThrow();
  });
  await page.goto(EDITOR);
  await block(page, 'Thrown by hand').waitFor();
  await button(page, 'Table').click();
  await block(page, 'Closed in August').waitFor();
  await expect
    .poll(async () => JSON.stringify((await (await page.request.get(`${API}?page=table`)).json()).draft))
    .toContain('Closed in August');
});

test('a block of somebody else that is taken away during a slow save stays away', async () => {
  const page = await openEditor();
  const answers: (() => void)[] = [];
  await page.route(API, async (route) => {
    if (route.request().method() !== 'PUT' || answers.length === 2) return route.fallback();
    const response = await route.fetch();
    await new Promise<void>((answer) => answers.push(answer));
    return route.fulfill({ response });
  });
  const theirs = { ...(await draft(page)).find(({ type }) => type === 'text')!, id: 'theirs', text: 'From somebody else', y: 1000, z: 99 };
  const changes = [{ path: ['blocks', 'theirs'], to: theirs }];
  await page.request.put(API, { data: { changes }, headers: { Origin: platform.address } });
  await button(page, 'Checkout').click();
  await expect.poll(() => answers.length).toBe(1);
  // Made before the window hears of the new block, and sent after.
  await button(page, 'Basket').click();
  await page.locator('.pe-save').first().click();
  answers[0]!();
  await expect.poll(() => answers.length).toBe(2);
  await block(page, 'From somebody else').click();
  await page.keyboard.press('Delete');
  answers[1]!();
  await expect.poll(() => status(page).textContent()).toContain('Draft saved');
  await expect.poll(async () => (await draft(page)).some(({ id }) => id === 'theirs')).toBe(false);
  expect(await block(page, 'From somebody else').count()).toBe(0);
});

test('a phone’s page is the seller’s own once something is moved there', async () => {
  const page = await openEditor();
  const screen = (name: string): Locator => page.getByRole('button', { name, exact: true });
  await screen('Phone').click();
  await screen('Computer').click();
  await page.getByRole('button', { name: 'Basket', exact: true }).click();
  await expect.poll(() => status(page).textContent()).toContain('Draft saved');
  expect((await draft(page)).some(({ phone }) => phone)).toBe(false);

  await screen('Phone').click();
  await drag(page, block(page, 'See the whole table'), 20, 30);
  await expect.poll(async () => (await draft(page)).every(({ phone }) => phone)).toBe(true);
});

test('a finger scrolls the page and moves the block that a tap has chosen, over which two scroll', async () => {
  const page = await platform.visit('seller@zunt.example', { ...PHONE, viewport: { width: 820, height: 1180 } });
  await page.goto(`${EDITOR}?page=table`);
  const words = block(page, 'The table');
  await words.waitFor();
  const home = (await words.boundingBox())!;
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: [number, number][]): Promise<unknown> =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) });
  // The repository is scrolled, and stays open.
  await button(page, 'Repository').tap();
  await page.setViewportSize({ width: 820, height: 600 });
  await touch('touchStart', [150, 500]);
  for (let step = 1; step <= 5; step += 1) await touch('touchMove', [150, 500 - step * 40]);
  await touch('touchEnd');
  await expect.poll(() => page.locator('#pePictureGrid').evaluate((grid) => grid.scrollTop)).toBeGreaterThan(50);
  await page.keyboard.press('Escape');
  await page.setViewportSize({ width: 820, height: 1180 });

  const [x, y] = [home.x + 30, home.y + 12];
  const stage = page.locator('#peStage');
  await touch('touchStart', [x, y + 300]);
  for (let step = 1; step <= 8; step += 1) await touch('touchMove', [x, y + 300 - step * 20]);
  await touch('touchEnd');
  await expect.poll(() => stage.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(50);
  expect(await page.locator('.pe-block.is-on').count()).toBe(0);
  // It may roll on for a moment.
  const backToTop = (element: Element): Promise<number> => {
    element.scrollTo({ top: 0 });
    return new Promise((resolve) => setTimeout(() => resolve(element.scrollTop), 150));
  };
  await expect.poll(() => stage.evaluate(backToTop)).toBe(0);
  await words.tap({ position: { x: 30, y: 12 } });
  await page.locator('.pe-block.is-on').waitFor();
  await touch('touchStart', [x, y]);
  for (let step = 1; step <= 5; step += 1) await touch('touchMove', [x + step * 12, y + step * 8]);
  await touch('touchEnd');
  await expect.poll(async () => (await words.boundingBox())!.y - home.y).toBeGreaterThan(30);

  const count = await page.locator('.pe-block').count();
  const tool = (await button(page, 'Text').boundingBox())!;
  await touch('touchStart', [tool.x + 12, tool.y + 12]);
  for (let step = 1; step <= 5; step += 1) await touch('touchMove', [tool.x + 12 - step * 10, tool.y + 12 + step * 150]);
  await touch('touchEnd');
  await expect.poll(() => page.locator('.pe-block').count()).toBe(count + 1);
  expect((await page.locator('.pe-block.is-on').boundingBox())!.y).toBeGreaterThan(tool.y + 500);

  await page.touchscreen.tap(x + 60, y + 45);
  const moved = (await words.boundingBox())!;
  await touch('touchStart', [x + 60, y + 45]);
  await touch('touchStart', [x + 60, y + 45], [x + 120, y + 45]);
  for (let step = 1; step <= 5; step += 1) await touch('touchMove', [x + 60, y + 45 - step * 20], [x + 120, y + 45 - step * 20]);
  await touch('touchEnd');
  await expect.poll(() => page.locator('#peStage').evaluate((stage) => stage.scrollTop)).toBeGreaterThan(50);
  const scrolled = await page.locator('#peStage').evaluate((stage) => stage.scrollTop);
  expect((await words.boundingBox())!.y + scrolled).toBeCloseTo(moved.y, 0);
});

test('whoever takes a page offline right after Go live has it offline, however slow the save before', async () => {
  const page = await openEditor();
  await button(page, 'Text').click();
  await page.keyboard.type('Not for everybody yet');
  await platform.next({ path: API, method: 'PUT', delay: 1500 });
  await button(page, 'Go live').click();
  await button(page, 'Take offline').click();
  await expect.poll(() => status(page).textContent()).toMatch(/Not live$/);
  await expect.poll(() => button(page, 'Go live').isEnabled()).toBe(true);
  expect((await (await page.request.get(API)).json()).live).toBe(null);
});

test('a tap on the chosen text of a phone’s page writes in it', async () => {
  const page = await platform.visit('seller@zunt.example', PHONE);
  await page.goto(EDITOR);
  await page.locator('.pe-block').first().waitFor();
  await button(page, 'Text').tap();
  const words = page.locator('.pe-block.is-on');
  await words.tap();
  await page.keyboard.type('Open on Sundays');
  await expect.poll(async () => (await draft(page)).findLast(({ type }) => type === 'text')!.text).toBe('Open on Sundays');

  // Put aside, it can be had back there.
  await button(page, 'To the scratchpad').tap();
  await expect.poll(() => words.count()).toBe(0);
  await button(page, 'Properties').tap();
  await page.locator('#peScratch').getByText('Text · Open on Sundays').tap();
  await expect.poll(() => words.textContent()).toContain('Open on Sundays');
});

test('a double tap on it writes in it too, and in no field of the panel that comes under the finger', async () => {
  const page = await platform.visit('seller@zunt.example', PHONE);
  await page.goto(EDITOR);
  const words = page.locator('.pe-block', { hasText: 'Thrown by hand' });
  await words.tap();
  const { x, y, width, height } = (await words.boundingBox())!;
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd') =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchStart' ? [{ x: x + width / 2, y: y + height / 2 }] : [] });
  await Promise.all([touch('touchStart'), touch('touchEnd'), touch('touchStart'), touch('touchEnd')]);
  await expect.poll(() => page.evaluate(() => document.activeElement!.closest('label')?.textContent)).toBe('Text');
});
