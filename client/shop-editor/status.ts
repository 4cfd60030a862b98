// The one line in which the editor says how things stand.
import { announce } from '#page/drawing/announce.ts';
import { $ } from './dom.ts';
import { state } from './working-record.ts';

/** What goes on by itself, such as saving: those who hear the page are told only when it fails. */
export function show(text: string, isError = false): void {
  const status = $('#peStatus');
  status.className = `pe-status${isError ? ' pe-error' : ''}`;
  status.textContent = text;
}

/** What was asked for, or went wrong. */
export function say(text: string, isError = false): void {
  show(text, isError);
  announce(text);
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
  show(draftAt ? `Draft saved ${day(draftAt)} · ${liveText}` : liveText);
  $('#peLiveOff').hidden = !live;
}
