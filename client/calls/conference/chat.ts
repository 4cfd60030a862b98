// What the participants write to each other. It is gone with the conference.
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { isInSight } from '#ui/in-sight.ts';
import { $ } from '../dom.ts';
import type { ChatLine } from '../link/mesh.ts';
import { keepNewestInSight } from '../link/newest-line.ts';
import { ownLines } from '../link/own-lines.ts';
import { state } from '../state.ts';
import { tell } from './requests.ts';

const addLine = keepNewestInSight($('#conferenceChatLog'));

function showLine({ name, text = '' }: ChatLine, isOwn = false): HTMLElement {
  const line = h('p', { class: isOwn ? 'own' : '' }, !isOwn && h('strong', {}, name || 'Guest'), h('span', {}, text));
  addLine(line, isOwn);
  return line;
}

/** More than two lines of a notice would lie over a phone's buttons for the call. */
const TOLD = 80;

/** Shows what somebody else wrote: on a phone the chat lies below the pictures and the invitations. */
export function conferenceChatLine(line: ChatLine): void {
  const { name, text = '' } = line;
  if (!isInSight(showLine(line))) toast(`${name || 'Guest'}: ${text.length > TOLD ? `${text.slice(0, TOLD)}…` : text}`);
  void services
    .loadCallTones?.()
    .then(({ messageTone }) => messageTone())
    .catch(() => {});
}

const own = ownLines({
  field: () => $('#conferenceChatText'),
  show: (text) => showLine({ text }, true),
  send: (line, signal) => tell(state.conference.room, 'message', line, { signal }),
  failed: (words) => toast(words, 'error'),
});

export function sendConferenceChat(): void {
  const { mesh } = state.conference;
  if (mesh) own.send(mesh);
}
