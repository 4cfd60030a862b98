// The place beside the list where a message stands: what it says while none is shown, and its full size.
import { $ } from '../core/dom.ts';
import { bringDialogToFront } from '../windows/window-stack.ts';

/** Shows the empty reader; without words when nothing is open. */
export function showEmptyReader(title = '', text = ''): void {
  $('#readerEmpty h3')!.textContent = title;
  $('#readerEmpty p')!.textContent = text;
  $('#readerEmpty').hidden = false;
  $('#messageReader').hidden = true;
}

/** The list is all that is seen on a narrow screen again, and no message lies over it. */
export function clearReader(): void {
  showEmptyReader();
  $('#mailView').classList.remove('message-open');
  setReaderFullSize(false);
}

export function setReaderFullSize(on: boolean): void {
  const panel = $('#readerPanel');
  panel.classList.toggle('is-max', on);
  bringDialogToFront(panel);
  const button = $('#readerFullSize');
  const label = on ? 'Back to the list' : 'Full size';
  button.setAttribute('aria-pressed', String(on));
  button.setAttribute('aria-label', label);
  button.title = label;
}
