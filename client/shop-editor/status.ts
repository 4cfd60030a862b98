// The one line in which the editor says how things stand.
import { $ } from './dom.ts';
import { state } from './working-record.ts';

export function say(text: string, isError = false): void {
  const status = $('#peStatus');
  status.className = `pe-status${isError ? ' pe-error' : ''}`;
  status.textContent = text;
}

const day = (iso: string | undefined): string =>
  iso
    ? new Intl.DateTimeFormat('en-GB', { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }).format(
        new Date(iso),
      )
    : '';

/** When the draft was saved, and what of it visitors see. */
export function drawStatus(): void {
  const { live, liveAt, saved, draftAt } = state;
  const isBehind = live && JSON.stringify(live) !== JSON.stringify(saved);
  const liveText = live ? `Live since ${day(liveAt)}${isBehind ? ' · changes not live yet' : ''}` : 'Not live';
  say(draftAt ? `Draft saved ${day(draftAt)} · ${liveText}` : liveText);
  $('#peLiveOff').hidden = !live;
}
