import { expect, test, vi } from 'vitest';
import { showNotice } from './notice.ts';

test('notices go after their time or at a press; one without a duration waits for the press', () => {
  vi.useFakeTimers();
  const region = document.createElement('div');
  const shown = () => [...region.children].map(({ textContent, className }) => [textContent, className]);
  showNotice(region, 'Saved');
  showNotice(region, '<b>Not sent</b>', 'error', 0);
  expect(shown()).toEqual([
    ['Saved', 'toast'],
    ['<b>Not sent</b>', 'toast error'],
  ]);
  vi.advanceTimersByTime(3800);
  expect(shown()).toEqual([['<b>Not sent</b>', 'toast error']]);
  region.querySelector('button')!.click();
  expect(shown()).toEqual([]);
  vi.useRealTimers();
});
