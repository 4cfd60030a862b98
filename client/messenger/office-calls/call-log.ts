// The mailbox's calls: which rang in which chat, and which of them nobody answered.
import { api } from '#page/asking/api.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';
import { missedCall } from '../rules/chat-rows.ts';
import type { CallLogEntry, CallsAnswer } from '../rules/records.ts';
import { state } from '../state.ts';

const EVERY_MS = 20_000;

let log: { profile: string; calls: readonly CallLogEntry[]; byId: ReadonlyMap<string, CallLogEntry> } = {
  profile: '',
  calls: [],
  byId: new Map(),
};
let askedAt = 0;

const marksOf = (calls: readonly CallLogEntry[]): string => calls.map(({ id, missed }) => id + (missed ? '!' : '')).join(',');

/** Of the active mailbox, newest first. */
export const callLog = (): readonly CallLogEntry[] => (log.profile === state.profile ? log.calls : []);

/** Reads the log again, unless that was done a moment ago. `changed` hears when it is another one. */
export function refreshCalls(changed: () => void): void {
  const { profile } = state;
  if (!profile || (profile === log.profile && Date.now() - askedAt < EVERY_MS)) return;
  askedAt = Date.now();
  if (profile !== log.profile) log = { profile, calls: [], byId: new Map() };
  api<CallsAnswer>(`/api/messages/calls?${new URLSearchParams({ profile })}`).then(
    ({ calls = [] }) => {
      if (state.profile !== profile) return;
      const isSame = marksOf(calls) === marksOf(log.calls);
      log = { profile, calls, byId: new Map(calls.map((call) => [call.id, call])) };
      if (isSame) return;
      for (const card of $('#teamMessageList').querySelectorAll<HTMLElement>('.chat-call-card[data-call-id]')) markCall(card);
      changed();
    },
    // What is known stays.
    () => {},
  );
}

/** Titles the card of a call: it may have been missed. */
export function markCall(card: HTMLElement): void {
  const { callId = '', kind = '' } = card.dataset;
  const call = log.byId.get(callId);
  const isMissed = !!call?.missed;
  card.classList.toggle('is-missed', isMissed);
  card.querySelector('strong')!.textContent = isMissed ? missedCall(call) : kind.charAt(0).toUpperCase() + kind.slice(1);
  card.querySelector('.chat-tile')?.replaceChildren(icon(isMissed ? 'i-phone-missed' : kind === 'voice call' ? 'i-phone' : 'i-video'));
}
