import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { $ } from './dom.ts';

export const SHOWN_MS = 5000;
const NEXT_KEY = 'zunt-call-notice';
let hiding: ReturnType<typeof setTimeout> | undefined;

/** What the line says. A browser that translates the page shows other words there. */
export let noticeSays = '';

/** Shows a line over the call for a moment, or until the next one. */
export function notice(words: string, { stays = false } = {}): void {
  const line = $('#notice');
  clearTimeout(hiding);
  line.textContent = noticeSays = words;
  line.hidden = words === '';
  if (!stays) hiding = setTimeout(() => notice('', { stays: true }), SHOWN_MS);
}

/** For the page that takes this one's place in a moment: why the call has ended stays until somebody has read it. */
export const noticeNext = (words: string): void => rememberForTab(NEXT_KEY, words);

export function showNoticeOfLast(): void {
  const words = recallForTab(NEXT_KEY);
  rememberForTab(NEXT_KEY, undefined);
  if (words) notice(words, { stays: true });
}
