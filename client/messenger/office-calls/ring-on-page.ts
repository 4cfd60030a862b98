// Pages without the chats hear who calls, as the main page does: many members have nothing else open than the office desk, and on a phone a
// call takes the place of the chats.
import { actAs } from '#page/people/person.ts';
import { $ } from '../dom.ts';
import { answerIncomingCall, watchIncomingCalls } from './incoming-call.ts';

/** `leaving` is called where the call that was accepted takes this page's place. */
export function ringOnPage(leaving = (): void => {}): void {
  const profile = document.querySelector<HTMLElement>('[data-profile]')?.dataset.profile;
  if (!profile) return;
  actAs(profile);
  $('#incomingCallAccept').addEventListener('click', () => answerIncomingCall('accept', leaving));
  $('#incomingCallDecline').addEventListener('click', () => answerIncomingCall('decline'));
  watchIncomingCalls();
}
