import { setLoading } from '#page/drawing/set-loading.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown } from '../message.ts';

/** Shows how far a message is, if the composer shows it. What is being sent is not written on, and what waits for a file not sent. */
export function showSending(message: ComposeMessage): void {
  if (!isShown(message)) return;
  const busy = message.sending === 'running' || message.sending === 'waiting';
  setLoading($('#sendButton'), busy, 'Sending…');
  $('#sendButton').disabled = busy || message.comingFiles.size > 0;
  $('#composeForm').inert = busy;
}
