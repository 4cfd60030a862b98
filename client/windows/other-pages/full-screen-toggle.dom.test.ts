import { afterEach, expect, test, vi } from 'vitest';
import { startFullscreenToggle } from './full-screen-toggle.ts';

const root = document.documentElement;
const ask = vi.spyOn(root, 'requestFullscreen');
const button = (): HTMLElement => document.querySelector('[data-fullscreen]')!;
const pressEscape = (): boolean => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));

function start(markup = '<button data-fullscreen></button>', view?: string): void {
  document.body.innerHTML = markup;
  if (view) root.dataset.fullscreenView = view;
  startFullscreenToggle();
}

afterEach(() => {
  pressEscape();
  delete root.dataset.fullscreenView;
  root.className = '';
});

test('where the whole screen is refused the page fills its window, once, until Escape', async () => {
  ask.mockRejectedValue(new TypeError('refused'));
  start();
  expect(root.style.getPropertyValue('--screen-h')).toBe(`${innerHeight}px`);
  button().click();
  button().click();
  expect(root.classList.contains('room-full')).toBe(false);
  await vi.waitFor(() => expect(root.className).toBe('room-full zunt-fullscreen-fallback'));
  expect([button().ariaLabel, button().ariaPressed]).toEqual(['Leave full screen', 'true']);
  pressEscape();
  expect([root.className, button().ariaLabel]).toEqual(['', 'Full screen']);
});

test('a hall goes between its two views and tells its page before and after', () => {
  start(undefined, 'expanded');
  const said: string[] = [];
  for (const change of ['viewwillchange', 'viewchange'])
    addEventListener(`zunt-fullscreen-${change}`, () => said.push(`${change} ${root.dataset.fullscreenView}`));
  expect(button().ariaLabel).toBe('Restore view');
  button().click();
  expect([button().ariaLabel, ...said]).toEqual(['Expand view', 'viewwillchange expanded', 'viewchange restored']);
});

test('a page that never fills its window says so where there is no full screen', () => {
  ask.mockRestore();
  const ways = ['requestFullscreen', 'webkitRequestFullscreen'];
  for (const way of ways) Object.defineProperty(root, way, { value: undefined, configurable: true });
  start('<button data-fullscreen data-fullscreen-fallback="hide" hidden></button>');
  button().click();
  expect([button().hidden, button().getAttribute('aria-disabled'), root.className]).toEqual([false, 'true', '']);
  for (const way of ways) Reflect.deleteProperty(root, way);
});
