import { expect, test, vi } from 'vitest';
import './parts.css';
import { settleCaretInList } from './caret-in-list.ts';
import { drawList } from './draw-list.ts';
import { fill, lasting } from './fill.ts';
import { gesture } from './gesture.ts';
import { h } from './h.ts';
import { longRows } from './long-rows.ts';
import { newest } from './newest.ts';
import { watchPage } from './watch-page.ts';

test('h takes what people wrote as text, never as markup', () => {
  const element = h('p', { title: '"><img src=x onerror=alert(1)>', hidden: false }, '<b>bold</b>', null, [h('i', {}, 1)]);
  expect(element.innerHTML).toBe('&lt;b&gt;bold&lt;/b&gt;<i>1</i>');
  expect([element.title, element.hidden]).toEqual(['"><img src=x onerror=alert(1)>', false]);
});

test('newest tells a late answer from the one that is wanted', () => {
  const reads = newest();
  const first = reads();
  const second = reads();
  expect([first(), second()]).toEqual([false, true]);
});

test('watchPage finds each element once, whether it is there or comes later, on its own or inside another', async () => {
  const found = vi.fn();
  const early = h('input', { class: 'watched' });
  document.body.append(early);
  watchPage('.watched', found);
  const late = h('input', { class: 'watched' });
  document.body.append(h('div', {}, late));
  await vi.waitFor(() => expect(found).toHaveBeenCalledTimes(2));
  document.body.append(early);
  await new Promise(requestAnimationFrame);
  expect(found.mock.calls.flat()).toEqual([early, late]);
});

test('a gesture writes once a frame, brings the last place, and ends when the pointer is gone', async () => {
  const handle = h('div', {});
  document.body.append(handle);
  const move = vi.fn();
  const end = vi.fn();
  handle.setPointerCapture = () => {};
  gesture(handle, { move: ({ x }) => move(x), end: ({ x }) => end(x) });
  const send = (type: string, clientX: number, buttons = 1) =>
    handle.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX, buttons, pointerType: 'mouse' }));
  send('pointerdown', 10);
  send('pointermove', 20);
  send('pointermove', 30);
  await new Promise(requestAnimationFrame);
  expect(move.mock.calls).toEqual([[20]]);
  send('pointermove', 45);
  send('lostpointercapture', 45);
  send('pointermove', 90);
  expect([move.mock.calls, end.mock.calls]).toEqual([[[20], [35]], [[35]]]);
  send('pointerdown', 0);
  send('pointermove', 50, 0);
  expect(end).toHaveBeenCalledTimes(2);

  // A second finger neither moves nor ends the first one's gesture, and leaving the window ends it.
  send('pointerdown', 0);
  handle.dispatchEvent(new PointerEvent('pointerup', { pointerId: 2 }));
  expect(end).toHaveBeenCalledTimes(2);
  window.dispatchEvent(new Event('blur'));
  expect(end).toHaveBeenCalledTimes(3);
});

test('a part that is drawn again keeps what was typed, and presses reach what is drawn now', () => {
  const place = h('form', {});
  document.body.append(place);
  const pressed = vi.fn();
  const draw = (round: number, ...more: HTMLElement[]) =>
    fill(
      place,
      ...more,
      h('input', { name: 'amount', value: round }),
      h('button', { type: 'button', onclick: () => pressed(round) }, `Pay ${round}`),
    );
  draw(1);
  const [field, button] = [place.querySelector('input')!, place.querySelector('button')!];
  field.value = '12.50';
  field.focus();
  draw(2);
  button.click();
  expect([place.querySelector('input') === document.activeElement, field.value, button.textContent]).toEqual([true, '12.50', 'Pay 2']);
  expect(pressed.mock.calls).toEqual([[2]]);
  // Another field in its place begins empty.
  draw(3, h('input', { name: 'text' }));
  expect([...place.querySelectorAll('input')].map(({ value }) => value)).toEqual(['', '3']);
});

const OFFERED: Record<string, (list: HTMLSelectElement, names: readonly string[]) => void> = {
  fill: (list, names) =>
    void fill(
      list.parentElement!,
      h(
        'select',
        {},
        names.map((name) => h('option', { value: name, dataset: { key: name } }, name)),
      ),
    ),
  'fill by place': (list, names) =>
    void fill(
      list,
      names.map((name) => h('option', { value: name }, name)),
    ),
  drawList: (list, names) =>
    drawList(list, names, { key: (name) => name, mark: () => String(names.length), draw: (name) => h('option', { value: name }, name) }),
};
test.each(Object.entries(OFFERED))(
  'what was chosen stays when others come in above it, and leaves no other in its place: %s',
  (_, offer) => {
    const list = h('select');
    document.createElement('form').append(list);
    const shown = (...names: string[]): [string, boolean] => {
      offer(list, names);
      return [list.value, list.checkValidity()];
    };
    // Nobody has chosen yet, and yet the first is what they see.
    expect([shown('Lena', 'Otto'), shown('Marta', 'Lena', 'Otto')]).toEqual([
      ['Lena', true],
      ['Lena', true],
    ]);
    list.value = 'Otto';
    expect([shown('Jonas', 'Marta', 'Lena', 'Otto'), shown('Marta', 'Lena'), shown('Jonas', 'Marta')]).toEqual([
      ['Otto', true],
      ['', false],
      ['', false],
    ]);
    list.value = 'Marta';
    expect(shown('Jonas', 'Lena', 'Marta')).toEqual(['Marta', true]);
    // Nor does anybody take that place once all have gone for a while.
    shown();
    expect(shown('Jonas', 'Marta')).toEqual(['Marta', true]);
    shown();
    expect(shown('Jonas')).toEqual(['', false]);
  },
);

test('a list that nobody has touched follows what its drawing begins with', () => {
  const place = h('div');
  const begin = (with_: string): string => {
    const options = ['EUR', 'USD'].map((name) => h('option', { value: name, selected: name === with_ }, name));
    return fill(place, h('select', {}, options)).querySelector('select')!.value;
  };
  expect([begin('EUR'), begin('USD')]).toEqual(['EUR', 'USD']);
  place.querySelector('select')!.value = 'EUR';
  expect(begin('USD')).toBe('EUR');
});

test('a part that lasts keeps what is written in it, is told what to show, and begins anew with another basis', () => {
  const place = h('div', {});
  document.body.append(place);
  const build = () => {
    const [word, node] = [h('b'), h('label', {}, h('input'))];
    node.prepend(word);
    return {
      node,
      show(text: string) {
        word.textContent = text;
      },
    };
  };
  const draw = (text: string, basis = 1) => fill(place, h('p', {}, text), h('section', {}, lasting('name', [basis], build, text)));
  draw('one');
  const field = place.querySelector('input')!;
  field.value = 'typed';
  field.focus();
  draw('two');
  expect([document.activeElement, field.value, place.querySelector('b')!.textContent]).toEqual([field, 'typed', 'two']);
  draw('three', 2);
  expect([field.isConnected, place.querySelector('input')!.value, place.textContent]).toEqual([false, '', 'threethree']);
});

test('of a long list only the rows in sight exist, and those that are not known are read when somebody comes there', async () => {
  const read = vi.fn(async (from: number) => Array.from({ length: 50 }, (_, place) => from + place));
  const { node, show } = longRows<number>({
    label: 'Numbers',
    page: 50,
    read,
    key: String,
    mark: String,
    draw: (number) => h('div', { style: 'height: 30px' }, String(number)),
  });
  document.body.append(node);
  show(
    20_000,
    Array.from({ length: 50 }, (_, place) => place),
  );
  const rows = () => [...node.querySelectorAll('[data-at]')].map(({ textContent }) => textContent);
  expect([rows()[0], rows().length < 40]).toEqual(['0', true]);
  node.scrollTop = node.scrollHeight;
  await vi.waitFor(() => expect(rows().at(-1)).toBe('19999'));
  expect([rows().length < 40, read.mock.calls.length <= 2]).toEqual([true, true]);
  // A list that is known whole has all its rows.
  show(3, [7, 8, 9]);
  expect(rows()).toEqual(['7', '8', '9']);
});

test.each([
  ['<li>a</li><li>c</li>', 1, 'aK|c'],
  ['<li>a</li>', 1, 'aK'],
  ['<li>a<b>b</b></li>', 1, 'abK'],
  ['<li>c</li>', 0, 'Kc'],
])('what is typed where a line of %s was deleted stands in the line before', (lines, at, written) => {
  const list = h('ul');
  list.innerHTML = lines;
  const editor = h('div', { contenteditable: 'true' }, h('p', {}, 'x'), list);
  document.body.append(editor);
  editor.focus();
  getSelection()!.collapse(list, at);
  settleCaretInList();
  document.execCommand('insertText', false, 'K');
  expect([...list.children].map(({ textContent }) => textContent).join('|')).toBe(written);
  editor.remove();
});
