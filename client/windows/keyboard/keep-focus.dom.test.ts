import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { goOnAt, keepFocus } from './keep-focus.ts';

keepFocus();

const row = (name: string): HTMLElement =>
  h('li', { 'data-key': name }, h('button', { 'aria-label': 'Remove' }, 'x'), h('button', {}, 'Save'));
const at = (name: string, control: string): HTMLButtonElement =>
  [...document.querySelectorAll<HTMLButtonElement>(`[data-key="${name}"] button`)].find((one) =>
    [one.ariaLabel, one.textContent].includes(control),
  )!;
const focused = () => vi.waitFor(() => expect(document.activeElement).not.toBe(document.body));

beforeEach(() => {
  document.body.replaceChildren(
    h('button', {}, 'First of the page'),
    h('section', {}, h('h3', {}, 'Notes'), h('ul', {}, row('one'), row('two'))),
  );
});

async function press(control: HTMLElement, does: () => void): Promise<void> {
  control.onclick = does;
  control.focus();
  await userEvent.keyboard('{Enter}');
}

test('the same button takes the focus when its row is drawn anew, or when it wakes', async () => {
  await press(at('one', 'Save'), () => at('one', 'Save').parentElement!.replaceWith(row('one')));
  await focused();
  expect(document.activeElement).toBe(at('one', 'Save'));

  const save = at('two', 'Save');
  await press(save, () => {
    save.disabled = true;
    save.textContent = 'Saving…';
    setTimeout(() => {
      save.disabled = false;
    }, 600);
  });
  await vi.waitFor(() => expect([save.disabled, document.activeElement]).toEqual([false, save]));
});

test('what goes with its row leaves the focus at the heading there, and never at another row’s button', async () => {
  await press(at('one', 'Remove'), () => document.querySelector('[data-key="one"]')!.remove());
  await focused();
  expect(document.activeElement).toBe(document.querySelector('h3'));
});

test('where the whole form gives way to what it made, the focus goes to the heading of that', async () => {
  const place = document.querySelector('section')!;
  document.body.prepend(h('h1', {}, 'The page'));
  await press(at('two', 'Save'), () => place.replaceChildren(h('div', {}, h('h2', {}, 'Made'), h('button', {}, 'Next'))));
  await focused();
  expect(document.activeElement?.textContent).toBe('Made');
});

test('a window that closes leads back to the button that opened it, also when that slept meanwhile', async () => {
  const save = at('one', 'Save');
  const win = document.body.appendChild(h('dialog', {}, h('button', {}, 'Close')));
  await press(save, () => {
    save.disabled = true;
    setTimeout(() => {
      win.show();
      save.disabled = false;
    });
  });
  await vi.waitFor(() => expect(win.contains(document.activeElement)).toBe(true));
  await press(win.querySelector('button')!, () => win.close());
  await vi.waitFor(() => expect(document.activeElement).toBe(save));
  // By the mouse, in Safari, also when something was pressed in the window since.
  save.onclick = () => win.show();
  save.onmousedown = (event) => {
    event.preventDefault();
    save.blur();
  };
  await userEvent.click(save);
  await userEvent.click(win, { position: { x: 2, y: 2 } });
  await press(win.querySelector('button')!, () => win.close());
  await vi.waitFor(() => expect(document.activeElement).toBe(save));
});

test('whoever has gone on stays there', async () => {
  const [first] = document.querySelectorAll('button');
  await press(at('one', 'Remove'), () => {
    document.querySelector('[data-key="one"]')!.remove();
    first!.focus();
  });
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(document.activeElement).toBe(first);
});

test('a window that opens in the page around keeps the focus', async () => {
  const outside = parent.document.body.appendChild(parent.document.createElement('button'));
  await press(at('one', 'Save'), () => outside.focus());
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(parent.document.activeElement).toBe(outside);

  // Also right after something was put away.
  at('one', 'Save').focus();
  await userEvent.keyboard('{Escape}');
  at('one', 'Save').blur();
  outside.focus();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(parent.document.activeElement).toBe(outside);
  outside.remove();
});

test('a window that fills a phone’s screen is left in front of the page', async () => {
  await press(at('one', 'Remove'), () => {
    document.querySelector('[data-key="one"]')!.remove();
    document.body.append(h('div', { class: 'room-windows is-phone is-used-last' }));
  });
  await new Promise((passed) => setTimeout(passed, 600));
  expect(document.activeElement).toBe(document.body);
});

test.each([
  ['goes', () => at('one', 'Save').parentElement!.remove()],
  ['sleeps on', () => at('one', 'Save').toggleAttribute('disabled')],
])('what was saved leads to its own row where the button %s', async (_, saved) => {
  await press(at('one', 'Save'), () => {
    saved();
    goOnAt(() => at('two', 'Save'));
  });
  await focused();
  expect(document.activeElement).toBe(at('two', 'Save'));
  expect(at('two', 'Save').tabIndex).toBe(0);
});

test('a file that is chosen by a press leads to nothing that was done by keys before', async () => {
  await press(at('one', 'Save'), () => {});
  at('one', 'Save').blur();
  document.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  const files = document.body.appendChild(h('input', { type: 'file' }));
  files.dispatchEvent(new Event('change', { bubbles: true }));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(document.activeElement).toBe(document.body);
});
