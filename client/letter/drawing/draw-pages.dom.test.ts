import { beforeEach, expect, test, vi } from 'vitest';
import '#ui/look.css';
import '../letter.css';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { letterPagePicture } from '../pages/page-picture.ts';
import { ensureLetterPageBody, letterPageBodies, letterPages } from '../pages/pages.ts';
import { setLetterZoom } from '../pages/zoom.ts';
import { renderLetterBodyCanvases, renderLetterCanvases } from './draw-pages.ts';

type Drawn = [words: string, x: number, y: number];
const fillText = vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText');
const drawn = (): Drawn[] => fillText.mock.calls as Drawn[];
const words = (): string[] => drawn().map(([text]) => text);

beforeEach(() => {
  document.body.innerHTML = mainPage();
  $('#letterCreatorDialog').show();
  Object.assign(state, { letterReservedPages: 1, letterFilingKey: '' });
  fillText.mockClear();
});

const darkest = (canvas: HTMLCanvasElement, ...place: [x: number, y: number, width: number, height: number]): number =>
  Math.min(...canvas.getContext('2d')!.getImageData(...place).data);

const write = (...pages: string[]): void => {
  for (const [index, html] of pages.entries()) ensureLetterPageBody(index).innerHTML = html;
};

test('empty pages at the end are not drawn, unless they belong to the document; more than six are drawn smaller', async () => {
  write('<p>One</p>', '<p><br></p>', '<p><br></p>');
  expect(await renderLetterCanvases()).toMatchObject([{ width: 2380, height: 3368 }]);
  expect(words()).toEqual(['One', 'Page 1 of 1']);
  state.letterReservedPages = 3;
  write('<p>One</p>', '<p><br></p>', '<p><br></p>');
  expect(await renderLetterBodyCanvases()).toHaveLength(3);
  write('<p>Line</p>'.repeat(190));
  const widths = (await renderLetterBodyCanvases()).map(({ width }) => width);
  expect(widths).toEqual(Array(7).fill(1190));
});

test('a letter is drawn alike at every zoom', async () => {
  write(`<p>${'Thank you for the third draft of the lease. '.repeat(20)}</p><ul><li>One</li></ul><p dir="rtl">שלום עולם</p>`);
  const places: Drawn[][] = [];
  for (const zoom of [0.5, 1.5]) {
    setLetterZoom(zoom);
    await renderLetterBodyCanvases();
    places.push([...drawn()]);
    fillText.mockClear();
  }
  const [small, large] = places as [Drawn[], Drawn[]];
  expect(small.length).toBeGreaterThan(160);
  expect(small.map(([text]) => text)).toEqual(large.map(([text]) => text));
  const apart = small.map(([, x, y], at) => Math.max(Math.abs(x - large[at]![1]), Math.abs(y - large[at]![2])));
  expect(Math.max(...apart)).toBeLessThan(1);
});

test.each([
  ['<ol start="3"><li>a</li><li>b</li></ol>', ['3.', '4.', 'a', 'b']],
  ['<ul style="list-style: square"><li>a</li><li style="list-style: none">b</li></ul>', ['•', 'a', 'b']],
  ['<p><u>two words</u> more</p>', ['two', 'words', 'more']],
])('%s is drawn as %j', async (html, expected) => {
  write(html);
  await renderLetterBodyCanvases();
  expect(words()).toEqual(expected);
});

test('a word longer than a line is drawn line by line', async () => {
  const word = 'long'.repeat(60);
  write(`<p>${word}</p>`);
  await renderLetterBodyCanvases();
  expect([words().length, words().join('')]).toEqual([3, word]);
});

test('words that are read from the right stand in their places, in their order', async () => {
  write('<p dir="rtl">שלום, עולם</p>');
  const [canvas] = await renderLetterBodyCanvases();
  const [first, second] = drawn() as [Drawn, Drawn];
  const text = letterPageBodies()[0]!.querySelector('p')!.firstChild!;
  const range = document.createRange();
  const left = (start: number, end: number): number => {
    range.setStart(text, start);
    range.setEnd(text, end);
    return (range.getBoundingClientRect().left - letterPages()[0]!.getBoundingClientRect().left) * (2380 / 720);
  };
  expect([first[1], second[1]]).toEqual([expect.closeTo(left(0, 5), 0), expect.closeTo(left(6, 10), 0)]);
  expect(first[1]).toBeGreaterThan(second[1]);
  expect(darkest(canvas!, first[1], first[2] - 30, 60, 30)).toBeLessThan(100);
});

test('a number between two ways of reading is drawn where it stands', async () => {
  write('<p dir="rtl">שלום floor 123.</p>');
  await renderLetterBodyCanvases();
  const places = Object.fromEntries(drawn().map(([text, x]) => [text, x]));
  expect(places['.']).toBeLessThan(places.floor!);
  expect(places['123']).toBeGreaterThan(places.floor!);
});

test('the numbers of a long list are drawn whole', async () => {
  write('<ol start="100"><li style="font-size: 14pt">a</li></ol>');
  const [canvas] = await renderLetterBodyCanvases();
  const margin = 0.077 * 2380;
  expect(darkest(canvas!, margin - 60, drawn()[0]![2] - 30, 50, 30)).toBeLessThan(100);
});

const picture = (colour: string): string => {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  context.fillStyle = colour;
  context.fillRect(0, 0, 300, 150);
  return canvas.toDataURL();
};

test('text covers the picture behind it, and is covered by the one before it', async () => {
  const placed = (wrap: string, top: number): string =>
    `<div class="letter-placed-asset" data-wrap="${wrap}" style="position: absolute; left: 50px; top: ${top}px"><img src="${picture('#00ff00')}" style="display: block; width: 300px; height: 40px"></div>`;
  write('<p style="font-size: 36pt; margin: 0">████</p><p style="font-size: 36pt; margin: 0">████</p>');
  letterPages()[0]!.insertAdjacentHTML('beforeend', placed('behind', 60) + placed('front', 115));
  await Promise.all([...letterPages()[0]!.querySelectorAll('.letter-placed-asset img')].map((img) => (img as HTMLImageElement).decode()));
  const [canvas] = await renderLetterBodyCanvases();
  const colourAt = (top: number): number[] => [
    ...canvas!
      .getContext('2d')!
      .getImageData((80 * 2380) / 720, (top * 2380) / 720, 1, 1)
      .data.subarray(0, 3),
  ];
  expect([colourAt(80), colourAt(135)]).toEqual([
    [39, 35, 38],
    [0, 255, 0],
  ]);
});

test('a page stands in a mail as a picture of its attachment', async () => {
  write('<p>One</p>');
  const [page] = await renderLetterCanvases();
  const picture = letterPagePicture(page!, 'Lease', 'file-1').querySelector('img')!;
  await picture.decode();
  expect(picture).toMatchObject({ alt: 'Lease', naturalWidth: 1190, naturalHeight: 1684 });
  expect(picture.parentElement!.matches('.compose-inline-image.compose-embedded-file[data-attachment-id=file-1]')).toBe(true);
});
