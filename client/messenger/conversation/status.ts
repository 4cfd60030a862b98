// The line under the open conversation's name.
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import { showOpenCalls } from '../office-calls/call-card.ts';
import { phone } from '../phone.ts';
import type { ChatPage } from '../rules/records.ts';
import { memberNames, type Status, statusLine } from '../rules/status-line.ts';
import { state } from '../state.ts';
import { takeReceipts } from './ticks.ts';

let status: Status = {};

/** Another conversation is drawn: nothing is known of it yet. */
export function forgetStatus(): void {
  status = {};
  takeReceipts({});
}

export function showStatus(page?: ChatPage): void {
  if (page?.openCalls) showOpenCalls(page.openCalls);
  if (page?.receipts) {
    status = page;
    takeReceipts(page.receipts);
  }
  const line = $('#chatHeadStatus');
  const former = state.chatEntry?.kind === 'former' ? state.chatEntry.detail : '';
  const words = former || (state.messageTarget ? statusLine(state.messageTarget, status, membersLine()) : '');
  // Written anew, it would be read out again every few seconds.
  if (line.textContent !== words) line.textContent = words;
  line.hidden = words === '';
  line.classList.toggle('is-typing', !!status.typing?.length);
}

function membersLine(): string {
  const { messageTarget, messageGroups, messageDirectory, profile } = state;
  const group = phone() && messageGroups.find(({ id }) => messageTarget === `group:${id}`);
  if (group) return memberNames(group, messageDirectory, profile);
  return messenger.chatEntries().find(({ key }) => key === messageTarget)?.detail ?? '';
}
