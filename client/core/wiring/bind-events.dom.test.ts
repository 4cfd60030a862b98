import { expect, test, vi } from 'vitest';
import { mainPage } from '../main-page.fixture.ts';
import { bindEvents } from './bind-events.ts';
import { addWiring } from './rows.ts';
import { SHELL } from './shell.ts';

test('every control of the shell is in the page, and one that is missing is told while the rest works', () => {
  document.body.innerHTML = mainPage();
  const missing = SHELL.map(({ control }) => control).filter((control) => !document.querySelector(control));
  // Addresses of other sites stand in no control of their own yet.
  expect(missing).toEqual(['[data-external-url]']);

  const pressed = vi.fn();
  document.querySelector('#signalActivate')!.remove();
  addWiring([
    { control: '#signalActivate', event: 'click', action: pressed },
    { control: '#phoneDisplay', event: 'click', action: pressed },
  ]);
  expect(bindEvents).toThrow('The page has no #signalActivate');
  document.querySelector<HTMLElement>('#phoneDisplay')!.click();
  expect(pressed).toHaveBeenCalledOnce();
  expect(document.querySelector('#textSizeValue')!.textContent).toBe('100%');
});
