// The place beside the list where a message stands: what it says while none is shown, and its full size.
import { APP_EMBED } from '#page/page-flags.ts';
import { newest } from '#ui/newest.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { bringBackMessageList } from './columns.ts';
import { $ } from './dom.ts';
import { showLeaving } from './leaving.ts';

/** What was opened last has the reader. Clearing it takes a turn as well, so that a late answer does not fill it again. */
export const readerTurns = newest();

/** Shows the empty reader; without words when nothing is open. */
export function showEmptyReader(title = '', text = ''): void {
  $('#readerEmpty h3')!.textContent = title;
  $('#readerEmpty p')!.textContent = text;
  $('#readerEmpty').classList.toggle('wordless', !title);
  $('#readerEmpty').hidden = false;
  $('#messageReader').hidden = true;
}

/** On a narrow screen the reader takes the list's place from now on. */
export function showWaitingReader(): void {
  showEmptyReader('Opening message…', 'Loading the complete message securely.');
  openReaderPane();
}

/** Shows the message that is drawn, from its top. Who went back to the list meanwhile stays there. */
export function showReader(): void {
  showLeaving();
  $('#readerEmpty').hidden = true;
  $('#messageReader').hidden = false;
  $('#readerPanel').scrollTop = 0;
}

const readerStep = stepWhileOpen(backToList, { isBehind: () => $('#messageList').checkVisibility() });

export function openReaderPane(): void {
  const { classList } = $('#mailView');
  classList.add('message-open');
  // A window that shows one message has no list to go back to.
  if (APP_EMBED !== 'message') readerStep(true);
  bringDialogToFront($('#readerPanel'));
}

/** Shows the list again where the message has its place; false when it stands there already. */
export function backToList(): boolean {
  const { classList } = $('#mailView');
  const open = classList.contains('message-open');
  classList.remove('message-open');
  readerStep(false);
  return open;
}

/** The list is all that is seen on a narrow screen again, and no message lies over it. One that was closed opens, or nothing would be seen. */
export function clearReader(): void {
  readerTurns();
  showEmptyReader();
  backToList();
  setReaderFullSize(false);
  bringBackMessageList();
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
