import { beforeEach, expect, test, vi } from 'vitest';
import { installPageDrop } from './page-drop.ts';

installPageDrop();
installPageDrop();

const deep = (html: string, levels: number): string => '<div>'.repeat(levels) + html + '</div>'.repeat(levels);
const photo = new File(['x'], 'photo.JPG', { type: 'image/jpeg' });
const paper = new File(['x'], 'paper.pdf', { type: 'application/pdf' });

beforeEach(() => document.body.replaceChildren());

/** Drops files on `#here`; tells what the fields hold then, and whether the page kept the drop from the browser. */
function drop(html: string, files = [photo]): { taken: Record<string, string[]>; isKept: boolean; changes: number } {
  document.body.innerHTML = `<main>${html}</main>`;
  const changed = vi.fn();
  document.body.addEventListener('change', changed, { once: true });
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  const event = new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer });
  document.querySelector('#here')!.dispatchEvent(event);
  const taken: Record<string, string[]> = {};
  for (const field of document.querySelectorAll<HTMLInputElement>('input[type="file"]'))
    if (field.files!.length > 0) taken[field.name] = [...field.files!].map(({ name }) => name);
  return { taken, isKept: event.defaultPrevented, changes: changed.mock.calls.length };
}

test.each([
  ['a label', '<label id="here">Photo <input type="file" name="a"></label>', { a: ['photo.JPG'] }],
  ['beside a camera', '<div id="here"><input type="file" capture name="c"><input type="file" name="a"></div>', { a: ['photo.JPG'] }],
  ['two fields', '<div id="here"><input type="file" name="a"><input type="file" name="b"></div>', {}],
  ['an ending', '<div id="here"><input type="file" accept=".jpg" name="a"></div>', { a: ['photo.JPG'] }],
  ['another kind', '<div id="here"><input type="file" accept="application/pdf" name="a"></div>', {}],
  ['a disabled one', '<input id="here" type="file" disabled name="a">', {}],
  ['one named elsewhere', '<div data-drop-for="x"><p id="here"></p></div><input id="x" type="file" name="a">', { a: ['photo.JPG'] }],
  ['a closed tab', '<p id="here"></p><section hidden><label>Plan <input type="file" name="a"></label></section>', {}],
  [
    'a tab beside a closed one',
    '<p id="here"></p><i hidden><input type="file" name="a"></i><b><input type="file" name="b" hidden>+</b>',
    { b: ['photo.JPG'] },
  ],
  ['the page beside a window', '<p id="here"></p><div role="dialog">Ask <input type="file" name="a"></div>', {}],
  ['a window', '<div role="dialog"><p id="here"></p><input type="file" name="a"></div>', { a: ['photo.JPG'] }],
  ['a page that goes on below', '<p id="here"></p><p style="height: 200vh"></p><input type="file" name="a">', {}],
  ['too far up', `<div><input type="file" name="a">${deep('<p id="here"></p>', 7)}</div>`, {}],
  ['a text in a form', '<form><input type="file" name="a"><textarea id="here"></textarea></form>', { a: ['photo.JPG'] }],
])('a file dropped on %s', (_, html, taken) => {
  const dropped = drop(html);
  expect(dropped).toMatchObject({ taken, isKept: true, changes: Object.keys(taken).length });
});

test('a part of the page that takes files itself marks its own place', () => {
  document.body.innerHTML = '<main><p id="near"><input type="file"></p><p id="own"></p></main>';
  document.querySelector('#own')!.addEventListener('dragover', (event) => event.preventDefault());
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(photo);
  const marked = (over: string) => {
    document.querySelector(over)!.dispatchEvent(new DragEvent('dragover', { bubbles: true, cancelable: true, dataTransfer }));
    return document.querySelectorAll('[data-drop-outline]').length;
  };
  expect([marked('#near'), marked('#own')]).toEqual([1, 0]);
});

test('one field takes one file, and a text without a field keeps its drop', () => {
  expect(drop('<input id="here" type="file" accept="image/*" name="a">', [paper, photo, photo]).taken).toEqual({ a: ['photo.JPG'] });
  expect(drop('<input id="here" type="file" multiple name="a">', [paper, photo]).taken).toEqual({ a: ['paper.pdf', 'photo.JPG'] });
  expect(drop('<textarea id="here"></textarea>').isKept).toBe(false);
});
