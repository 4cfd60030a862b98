// The office desk hears who calls, as the main page does: many members have nothing else open.
import { actAs } from '#page/person.ts';
import { $ } from '../dom.ts';
import { answerIncomingCall, watchIncomingCalls } from './incoming-call.ts';

export function ringOnDesk(): void {
  const profile = document.querySelector<HTMLElement>('[data-profile]')?.dataset.profile;
  if (!profile) return;
  actAs(profile);
  $('#incomingCallAccept').addEventListener('click', () => answerIncomingCall('accept'));
  $('#incomingCallDecline').addEventListener('click', () => answerIncomingCall('decline'));
  watchIncomingCalls();
}
