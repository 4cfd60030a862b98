import type { FrameLocator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { PHONE, startPlatform, wholeAnswer } from './platform.ts';

const platform = await startPlatform();
const ANNA = 'member@zunt.example';

const figure = (page: Page | FrameLocator) => page.getByRole('button', { name: 'Talk to IXO' });

async function say(page: Page, text: string): Promise<void> {
  if (!(await page.locator('#ixoInput').isVisible())) await figure(page).click();
  await page.locator('#ixoInput').fill(text);
  await page.keyboard.press('Enter');
}

test('asked to open the bank he opens it beside the mail, without a question to the server', async () => {
  const page = await platform.visit(ANNA);
  const questions: string[] = [];
  page.on('request', (request) => request.url().includes('/api/ixo/command') && questions.push(request.url()));
  await page.goto('/');
  await say(page, 'Please open the bank');
  await page.frameLocator('.room-window iframe').getByText('EUR').first().waitFor();
  expect(questions).toEqual([]);
  // What they were typing goes along to the next page.
  await page.locator('#ixoInput').fill('where do I');
  await page.goto('/press');
  await figure(page).click();
  expect(await page.locator('#ixoInput').inputValue()).toBe('where do I');
});

test('what he proposes opens at a yes; a draft changes where it is written, and is given back', async () => {
  const page = await platform.visit(ANNA);
  await page.goto('/?embed=compose');
  await page.locator('#composeSubject').fill('Lease');
  await page.locator('#composeBodyEditor').fill("Hi Marta, I can't come.");
  await say(page, 'where is the news?');
  await page.getByRole('button', { name: 'Open ZUNT Press' }).waitFor();
  expect(await page.locator('.room-window').count()).toBe(0);
  // What the card says stands in his panel once.
  await page.locator('.is-on-card', { hasText: 'ZUNT Press holds' }).waitFor({ state: 'attached' });
  await page.getByRole('button', { name: 'Platform help' }).click();
  await say(page, 'make it more formal');
  await expect.poll(() => page.locator('#composeBodyEditor').innerText()).toContain('Dear Marta, I cannot come.');
  await page.getByRole('dialog', { name: 'Talk to IXO' }).getByRole('button', { name: 'Close' }).click();
  await page.locator('#composeUndoAi').click();
  await expect.poll(() => page.locator('#composeBodyEditor').innerText()).toContain("Hi Marta, I can't come.");
});

test('a message that is written in a panel of the main page is the one he helps with', async () => {
  const page = await platform.visit(ANNA);
  await page.goto('/');
  await page.getByRole('button', { name: 'New message' }).locator('visible=true').click();
  const body = page.frameLocator('.room-window iframe').locator('#composeBodyEditor');
  await body.click();
  await page.keyboard.type('Hi Marta, ');
  // Put aside meanwhile, he leaves them the keyboard.
  await figure(page).hover();
  const { x, y } = (await figure(page).boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(x + 60, y + 20, { steps: 3 });
  await page.mouse.up();
  await page.keyboard.type("I can't come.");
  await figure(page).click();
  await page.getByRole('button', { name: 'Platform help' }).click();
  await page.keyboard.type('make it more formal\n');
  await expect.poll(() => body.innerText()).toContain('Dear Marta, I cannot come.');
  // With his panel closed they write on there.
  await page.keyboard.press('Escape');
  await page.keyboard.type(' See you soon.');
  await expect.poll(() => body.innerText()).toContain('I cannot come. See you soon.');
  // Also where they have written last, with his panel open.
  await figure(page).click();
  const subject = page.frameLocator('.room-window iframe').locator('#composeSubject');
  await subject.click();
  await page.keyboard.type('Dinner');
  await page.locator('#ixoInput').click();
  await page.keyboard.press('Escape');
  await page.keyboard.type(' on Friday');
  await expect.poll(() => subject.inputValue()).toBe('Dinner on Friday');
});

test('what he put into a chat message is seen beside his panel, and sent', async () => {
  const page = await platform.visit(ANNA);
  await page.goto('/office');
  const chats = page.frameLocator('#columnFrame');
  await chats.locator('.chat-contact', { hasText: 'Jonas Weber' }).click();
  await chats.getByRole('textbox', { name: 'Message' }).click();
  await figure(page).click();
  await page.getByRole('button', { name: 'Platform help' }).click();
  await say(page, 'add that I come at noon');
  await page.locator('.ixo-bubble', { hasText: 'I put it into your message.' }).waitFor();
  await chats.getByRole('button', { name: 'Send', exact: true }).click();
  await chats.getByText('I come at noon.').last().waitFor();
});

test('a double press turns him around where he stands, also once he was carried', async () => {
  const page = await platform.visit(ANNA, { canDoublePress: true });
  await page.goto('/marketplace');
  const character = page.locator('.ixo-character');
  const look = () => character.getAttribute('class');
  await expect.poll(look, { timeout: 10_000 }).toBe('ixo-character');
  const middle = async () => {
    const { x, y, width, height } = (await figure(page).boundingBox())!;
    return [x + width / 2, y + height / 2] as const;
  };
  await page.mouse.dblclick(...(await middle()));
  await expect.poll(look).toContain('is-turned');
  const [x, y] = await middle();
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 200, y - 60, { steps: 5 });
  await page.mouse.up();
  await page.mouse.dblclick(...(await middle()));
  await expect.poll(look).not.toMatch(/is-turned|is-walking|is-panel-open/);
});

test('one figure on the screen: a page in a frame leaves him to the page around, and his own page always has him', async () => {
  const page = await platform.visit(ANNA);
  const frame = async (path: string, mount: string): Promise<FrameLocator> => {
    await page.goto('/marketplace');
    await figure(page).waitFor();
    await page.evaluate(
      ([address, mark]) => {
        document.body.dataset.ixoMount = mark;
        document.body.replaceChildren(Object.assign(document.createElement('iframe'), { src: address, width: 900, height: 700 }));
      },
      [path, mount] as const,
    );
    return page.frameLocator('iframe');
  };
  const seen = page.waitForResponse((response) => response.url().includes('/ixo/widget') && response.frame() !== page.mainFrame());
  const inside = await frame('/press', '');
  await wholeAnswer(seen);
  await inside.locator('main').evaluate(() => new Promise((idle) => requestIdleCallback(idle)));
  expect(await figure(inside).count()).toBe(0);
  await figure(await frame('/press', '0')).waitFor();
  const own = await frame('/ixo/helper', '');
  await own.locator('#ixoInput').fill('where are my letters?');
  await own.getByRole('button', { name: 'Send' }).click();
  await own.locator('#ixoWorkspaceAnswer', { hasText: 'Letter Creator' }).waitFor();
});

/** What he lies on: controls, and on a phone words too. */
const coveredBy = (page: Page, what: 'controls' | 'words') =>
  figure(page).evaluate((own, wanted) => {
    const his = own.getBoundingClientRect();
    const isUnder = ({ left, right, top, bottom }: DOMRect, element: Element): boolean =>
      Math.min(right, his.right) - Math.max(left, his.left) > 8 &&
      Math.min(bottom, his.bottom) - Math.max(top, his.top) > 8 &&
      document.elementsFromPoint(Math.max(left, his.left) + 4, Math.max(top, his.top) + 4).includes(element);
    const covered = [...document.querySelectorAll('button, input, textarea')].filter((control) =>
      isUnder(control.getBoundingClientRect(), control),
    );
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (wanted === 'words' && texts.nextNode()) {
      range.selectNode(texts.currentNode);
      const around = texts.currentNode.parentElement!;
      if ([...range.getClientRects()].some((line) => isUnder(line, around))) covered.push(around);
    }
    return covered.filter((element) => !element.closest('.ixo-character, .ixo-panel')).map(({ outerHTML }) => outerHTML.slice(0, 90));
  }, what);

test('he covers nothing that can be pressed', async () => {
  for (const path of ['/', '/office']) {
    const page = await platform.visit(ANNA);
    await page.goto(path);
    await figure(page).waitFor();
    expect([path, await coveredBy(page, 'controls')]).toEqual([path, []]);
  }
});

test('on a phone he covers no words either, and can be called wherever one is; Back puts his panel away', async () => {
  for (const path of ['/', '/?embed=compose', '/bank']) {
    const page = await platform.visit(ANNA, PHONE);
    await page.goto(path);
    await figure(page).waitFor();
    expect([path, await coveredBy(page, 'words')]).toEqual([path, []]);
    // An open microphone shows, and can be closed, where he is only a head.
    await page.locator('#ixoMicBadge').evaluate((badge) => (badge as HTMLButtonElement).click());
    await page.getByRole('button', { name: 'Mute IXO', pressed: false }).tap();
    await figure(page).tap();
    await page.locator('#ixoInput').waitFor();
    // As the page knows its history: the browser around hears of a new entry a moment later.
    await page.evaluate(() => history.back());
    await page.locator('#ixoInput').waitFor({ state: 'hidden' });
    expect(new URL(page.url()).pathname).toBe(path.split('?')[0]);
    // As by a call that is accepted.
    await page.evaluate(() => void dispatchEvent(new Event('ixo:open')));
    await page.locator('#ixoInput').waitFor();
    await page.evaluate(() => void window.zuntDesktopWindow!('/press'));
    await page.locator('#ixoInput').waitFor({ state: 'hidden' });
  }
});

test('on a phone a window or an attachment is shown without his panel over its buttons', async () => {
  const page = await platform.visit(ANNA, PHONE);
  await page.goto('/');
  await figure(page).tap();
  await page.locator('#accountButton').tap();
  await page.locator('#ixoInput').waitFor({ state: 'hidden' });
  await page.locator('.signature-close').tap();
  await figure(page).tap();
  await page.getByText('Contract draft for the tower lease').first().tap();
  await page.getByText('Tower lease, third draft.pdf').locator('visible=true').tap();
  await page.getByRole('link', { name: 'Download' }).tap({ trial: true });
  expect(await page.locator('#ixoInput').isVisible()).toBe(false);
});
