import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { addToPage } from '#page/add-to-page.ts';
import { ApiError } from '#page/asking/api.ts';
import { mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import '../install.ts';
import { SHELL } from '../shell/controls.ts';
import { bindEvents } from './bind-events.ts';

test('every control of the shell is in the page, and one that is missing is told while the rest works', async () => {
  document.body.innerHTML = mainPage();
  const missing = SHELL.map(({ control }) => control).filter((control) => !document.querySelector(control));
  // Addresses of other sites stand in no control of their own yet.
  expect(missing).toEqual(['[data-external-url]']);

  const pressed = vi.fn();
  document.querySelector('#signalActivate')!.remove();
  addToPage({
    controls: [
      { control: '#signalActivate', event: 'click', action: pressed },
      { control: '#phoneDisplay', event: 'click', action: pressed },
      { control: '#whatsappSend', event: 'click', action: () => Promise.reject(new ApiError(409, { error: 'The line is busy.' })) },
    ],
  });
  services.composer = { isOpen: () => true } as typeof services.composer;
  expect(bindEvents).toThrow('The page has no #signalActivate');
  document.querySelector<HTMLElement>('#phoneDisplay')!.click();
  expect(pressed).toHaveBeenCalledOnce();
  expect(document.querySelector('#textSizeValue')!.textContent).toBe('100%');
  // Whoever presses "Z.U.N.T" goes on with their question.
  await userEvent.click(document.querySelector('.rail-item[data-view="zunt"]')!);
  expect(document.activeElement!.id).toBe('zuntCommand');
  // What needs a subsystem shows only where that is there.
  const hidden = (id: string) => document.querySelector<HTMLElement>(id)!.hidden;
  expect(['#replyButton', '#composeUndoAi'].map(hidden)).toEqual([false, true]);

  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reported = vi.fn((event: PromiseRejectionEvent) => event.preventDefault());
  window.addEventListener('unhandledrejection', reported);
  document.querySelector<HTMLElement>('#whatsappSend')!.click();
  await vi.waitFor(() => expect(reported).toHaveBeenCalledOnce());
  expect(document.querySelector('#toastRegion')!.textContent).toBe('The line is busy.');
});
