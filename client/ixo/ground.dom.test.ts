import { beforeAll, expect, test, vi } from 'vitest';
import { elementsUnderHim, readGround } from './ground.ts';
import { addParts, parts } from './parts.ts';
import { isFree, isFreeForHead } from './rules/standing.ts';

beforeAll(() => {
  addParts();
  // As his sheet has him.
  parts.character.style.cssText = 'position: fixed; width: 96px';
});

const box = (left: number, top: number, width: number, height: number, style = '') =>
  `position: absolute; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px; ${style}`;
const rows = '<table style="width: 100%"><tr style="height: 50px"><td>Price<td align="right">84.20</tr></table>'.repeat(12);

/** Is there room for him, and for his head, at 600 to 700 pixels from the left and 640 from the top on? */
test.each([
  ['wide ground', `<p style="${box(20, 20, 400, 40)}">Words</p>`, true, true],
  ['a word', `<b style="${box(610, 680, 80, 40)}">Words</b>`, false, false],
  [
    'a word in a pane without a box',
    `<div style="display: contents; overflow: auto"><b style="${box(610, 680, 80, 40)}">Words</b></div>`,
    false,
    false,
  ],
  ['the empty middle of rows', `<div style="${box(100, 300, 1200, 600)}">${rows}</div>`, false, false],
  ['rows in a frame', `<iframe style="${box(100, 300, 1200, 600)}" srcdoc='${rows}'></iframe>`, false, false],
  ['a tile with a word', `<div style="${box(400, 600, 400, 260, 'background: #fff')}">Card</div>`, false, false],
  ['a pane with a heading', `<div style="${box(400, 100, 700, 790, 'background: #fff')}"><h2>Inbox</h2></div>`, true, true],
  ['rows that are scrolled away', `<div style="${box(100, 100, 1200, 300, 'overflow: auto')}">${rows.repeat(2)}</div>`, true, true],
  ['a picture', `<svg style="${box(300, 300, 900, 600)}"></svg>`, false, false],
  ['a picture behind the whole page', '<svg style="position: fixed; width: 100%; height: 100%"></svg>', true, true],
  [
    'a window over rows',
    `<div style="${box(100, 300, 1200, 600)}">${rows}</div><div style="${box(50, 100, 1300, 795, 'background: #fff')}"><h2>Files</h2></div>`,
    true,
    true,
  ],
  [
    'a card that a window covers in part',
    `<div style="${box(400, 600, 700, 260, 'background: #fff')}">Card</div><div style="${box(720, 580, 400, 300, 'background: #fff')}">IXO</div>`,
    false,
    false,
  ],
  ['a bar between its buttons', `<footer style="${box(0, 630, 1440, 100)}"><button>Back</button></footer>`, false, true],
])('%s', async (_, markup, isForHim, isForHead) => {
  const page = document.createElement('main');
  page.innerHTML = markup;
  document.querySelector('main')?.remove();
  document.body.append(page);
  const frame = page.querySelector('iframe');
  if (frame) await vi.waitFor(() => expect(frame.contentDocument?.querySelector('td')).toBeTruthy());
  const ground = readGround();
  expect([isFree({ x: 600, bottom: 46 }, ground), isFreeForHead({ x: 620, bottom: 200 }, ground)]).toEqual([isForHim, isForHead]);
});

test('of a long list he reads only what is near, wherever it is scrolled to and whatever of it is hidden', () => {
  const page = document.createElement('main');
  const row = (place: number): string => `<li ${place % 3 ? '' : 'hidden'} style="height: 50px; overflow: hidden">Row ${place}</li>`;
  page.innerHTML = `<ol style="${box(100, 300, 1200, 500, 'overflow: auto; margin: 0')}">${Array.from({ length: 5000 }, (_, place) => row(place)).join('')}</ol>`;
  document.querySelector('main')?.remove();
  document.body.append(page);
  const list = page.firstElementChild!;
  const read = vi.spyOn(Element.prototype, 'getBoundingClientRect');
  for (const part of [0, 0.37, 1]) {
    list.scrollTop = part * list.scrollHeight;
    read.mockClear();
    const { taken } = readGround();
    expect(read.mock.calls.length).toBeLessThan(250);
    const lines = taken.filter(({ by }) => by === 'thing').map(({ top }) => top);
    expect([Math.min(...lines) < 350, Math.max(...lines) > 720]).toEqual([true, true]);
  }
  read.mockRestore();
});

test('a window that comes to the front under him is noticed', () => {
  const page = document.createElement('main');
  page.innerHTML = `<section style="${box(0, 0, 900, 900)}"></section>`.repeat(2);
  document.querySelector('main')?.remove();
  document.body.append(page);
  const before = elementsUnderHim();
  expect(elementsUnderHim()).toEqual(before);
  (page.firstElementChild as HTMLElement).style.zIndex = '1';
  expect(elementsUnderHim()).not.toEqual(before);
});

test('where many windows lie on each other he asks once for each what lies over it, and finds what of them is in sight', () => {
  const page = document.createElement('main');
  const window = (place: number): string =>
    `<section style="${box(100 + 20 * place, 60 + 20 * place, 900, 660, `z-index: ${20 - place}; background: #fff`)}">${rows}</section>`;
  page.innerHTML = Array.from({ length: 12 }, (_, place) => window(place)).join('');
  document.querySelector('main')?.remove();
  document.body.append(page);
  const ask = vi.spyOn(document, 'elementFromPoint');
  const { taken } = readGround();
  expect(ask.mock.calls.length).toBeLessThan(150);
  ask.mockRestore();
  // The first lies highest. Of the last the right side shows, with the ends of its rows.
  const isTaken = (x: number, y: number): boolean => taken.some((one) => one.left < x && one.right > x && one.top < y && one.bottom > y);
  expect([isTaken(110, 90), isTaken(1215, 500), isTaken(1215, 100), isTaken(250, 870)]).toEqual([true, true, false, false]);
});

test("a window's button at its corner is found while the bar that holds it lies under another window", async () => {
  const page = document.createElement('main');
  const bar =
    '<header style="width: 200px">Chats<button style="position: fixed; top: 4px; right: 4px; width: 36px; height: 36px">X</button></header>';
  page.innerHTML = `<iframe style="${box(100, 300, 1000, 500, 'border: 0')}" srcdoc='${bar}'></iframe><div style="${box(60, 200, 700, 700, 'background: #fff')}"></div>`;
  document.querySelector('main')?.remove();
  document.body.append(page);
  await vi.waitFor(() => expect(page.querySelector('iframe')!.contentDocument?.querySelector('button')).toBeTruthy());
  const isOnButton = ({ left, right, top, bottom }: { left: number; right: number; top: number; bottom: number }): boolean =>
    left < 1078 && right > 1078 && top < 322 && bottom > 322;
  expect(readGround().taken.some((one) => one.by === 'thing' && isOnButton(one))).toBe(true);
});
