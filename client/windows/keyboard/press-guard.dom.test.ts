import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setLoading } from '#page/drawing/set-loading.ts';
import { h } from '#ui/h.ts';
import { guardPresses } from './press-guard.ts';

beforeAll(guardPresses);

const acts = vi.fn();
/** The time at the mouse. The test's own clock, for a busy machine presses more slowly than a thumb. */
let clock = 0;
const QUICK_MS = 150;
const place = h('div', { style: 'position: fixed; top: 40px; left: 40px; width: 200px' });

beforeEach(() => {
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => clock);
  // Whoever pressed in the test before has rested.
  window.zuntLastPress = undefined;
  if (window.top) window.top.zuntLastPress = undefined;
  acts.mockClear();
  place.replaceChildren();
  document.body.append(place);
});

const button = (name: string, act: (button: HTMLButtonElement) => void): HTMLButtonElement =>
  h(
    'button',
    {
      type: 'button',
      style: 'display: block; width: 120px; height: 40px',
      onclick: ({ currentTarget }: MouseEvent) => {
        acts(name);
        act(currentTarget as HTMLButtonElement);
      },
    },
    name,
  );

const press = (after = QUICK_MS): Promise<void> => {
  clock += after;
  return userEvent.click(place, { position: { x: 30, y: 20 } });
};

const cases: [string, string[], () => HTMLElement[]][] = [
  [
    'the next row comes under the pointer',
    ['Cancel'],
    () => [button('Cancel', (own) => own.remove()), button('Cancel the next', () => {})],
  ],
  ['the button is drawn anew', ['Buy'], () => [button('Buy', (own) => own.replaceWith(button('Buy', () => {})))]],
  [
    'the answer wakes the button',
    ['Pay'],
    () => [
      button('Pay', (own) => {
        setLoading(own, true);
        queueMicrotask(() => setLoading(own, false));
      }),
    ],
  ],
  [
    'the button asks whether it is meant',
    ['Reverse'],
    () => [
      button('Reverse', (own) => {
        own.textContent = 'Confirm reverse';
      }),
    ],
  ],
  [
    'the button opens something',
    ['More'],
    () => {
      const own = button('More', () => {});
      own.ariaExpanded = 'false';
      return [own];
    },
  ],
  ['a key of a number pad', ['7', '7', '7'], () => [button('7', () => {})]],
  [
    'an arrow that is drawn at each press',
    ['›', '›', '›'],
    () => {
      const arrow = (): HTMLButtonElement => {
        const own = button('›', () => own.replaceWith(arrow()));
        own.dataset.quick = '';
        return own;
      };
      return [arrow()];
    },
  ],
];

test.each(cases)('three quick presses: %s', async (_, expected, draw) => {
  place.append(...draw());
  for (let turn = 0; turn < 3; turn += 1) await press();
  expect(acts.mock.calls.flat()).toEqual(expected);
});

test.each(['textarea', 'iframe'] as const)('after a double press, what its first half opened still has the keyboard: %s', async (kind) => {
  const opened = h(kind);
  const own = button('Reply', () => (opened instanceof HTMLIFrameElement ? opened.contentWindow! : opened).focus());
  own.ariaHasPopup = 'dialog';
  place.append(own, opened);
  for (let turn = 0; turn < 2; turn += 1) await press();
  expect([acts.mock.calls.length, document.activeElement]).toEqual([1, opened]);
});

const form = h('form', {}, h('input', { value: 'New folder' }));
form.addEventListener('submit', (event) => {
  event.preventDefault();
  acts();
});

test.each<[string, act: (own: HTMLButtonElement) => void, heard: number]>([
  [
    'asks whether it is meant',
    (own) => {
      own.textContent = 'Confirm reverse';
    },
    1,
  ],
  [
    'has sent',
    (own) => {
      own.disabled = true;
      own.disabled = false;
    },
    1,
  ],
  [
    'brings a field that is filled in',
    (own) => {
      own.after(form);
      form.querySelector('input')!.focus();
    },
    1,
  ],
  [
    'opened a window that is closed again',
    (own) => {
      const frame = h('iframe');
      place.append(frame);
      frame.contentWindow!.focus();
      own.focus();
    },
    1,
  ],
  [
    'makes the text beside it larger',
    (own) => {
      own.style.marginLeft = `${Number.parseInt(own.style.marginLeft || '0', 10) + 10}px`;
    },
    4,
  ],
])('of an Enter that is held, a button that %s', async (_, act, heard) => {
  const own = button('+', act);
  place.append(own);
  own.focus();
  await userEvent.keyboard('{Enter>4/}');
  expect(acts).toHaveBeenCalledTimes(heard);
});

test('a field sends once, however long Enter is held', async () => {
  place.append(form);
  form.querySelector('input')!.focus();
  await userEvent.keyboard('{Enter>4/}');
  expect(acts).toHaveBeenCalledTimes(1);
});

test('half a second later it is a decision', async () => {
  place.append(
    button('Block', (own) => {
      own.textContent = 'Give back';
    }),
  );
  await press();
  await press(520);
  expect(acts).toHaveBeenCalledTimes(2);
});

test.each([
  [100, ['Block']],
  [400, ['Block', 'Unblock']],
  // Who waits for the next page wants the one after it.
  [100, ['Next', 'Next']],
])('%i ms after a slow answer its reader has pressed %j', async (after, expected) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  const own = button(expected[0]!, () => setLoading(own, true));
  place.append(own);
  await press(performance.now() - clock);
  vi.advanceTimersByTime(3000);
  setLoading(own, false);
  if (expected[0] === 'Block') own.replaceWith(button('Unblock', () => {}));
  // The page sees it at once.
  await Promise.resolve();
  vi.advanceTimersByTime(after);
  await press(performance.now() - clock);
  vi.useRealTimers();
  expect(acts.mock.calls.flat()).toEqual(expected);
});

test.each<[KeyboardEventInit, heard: number]>([
  [{ key: 'Enter' }, 1],
  [{ key: 'Enter', isComposing: true }, 0],
  [{ key: 'Enter', keyCode: 229 }, 0],
  [{ key: 'k', keyCode: 229 }, 1],
])('a key that sets a word does nothing else: %j', (init, heard) => {
  const field = h('input', { onkeydown: acts });
  place.append(field);
  field.dispatchEvent(new KeyboardEvent('keydown', { ...init, bubbles: true }));
  expect(acts).toHaveBeenCalledTimes(heard);
});

test('a key that sets a word sends nothing when it is held', () => {
  const field = h('textarea', { onkeydown: acts });
  place.append(field);
  for (const init of [{}, { isComposing: true }, { repeat: true }])
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ...init, bubbles: true }));
  expect(acts).toHaveBeenCalledTimes(1);
});

test('lines go on over the pages of a text while Enter is held', () => {
  const pages = [{}, { repeat: true }].map((init) => [h('div', { contenteditable: 'true', onkeydown: acts }), init] as const);
  place.append(h('div', { 'data-pages': '' }, ...pages.map(([page]) => page)));
  for (const [page, init] of pages) page.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ...init, bubbles: true }));
  expect(acts).toHaveBeenCalledTimes(2);
});
