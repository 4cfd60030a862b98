// The one way in which the page itself changes what stands in the writing box. No event tells of that.
import { $ } from '../dom.ts';

const followers: (() => void)[] = [];

/** Calls back whenever other words were put into the box: they were sent, an edit began, another chat is open. */
export function followPutWords(follower: () => void): void {
  followers.push(follower);
}

export function putWords(text: string): void {
  $('#teamMessageBody').value = text;
  for (const follower of followers) follower();
}

/** The same for words that are to be looked at and sent: says so like a key would. */
export function writeWords(text: string): void {
  putWords(text);
  $('#teamMessageBody').dispatchEvent(new Event('input', { bubbles: true }));
}

/** The same where nothing else brings back what stood there: it goes in as if it were typed, so that the browser's own undo does. */
export function typeWords(text: string): void {
  const box = $('#teamMessageBody');
  const at = document.activeElement as HTMLElement | null;
  box.focus({ preventScroll: true });
  box.select();
  if (!document.execCommand('insertText', false, text)) writeWords(text);
  if (at !== box) at?.focus({ preventScroll: true });
}
