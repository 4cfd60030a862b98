// What the participants write to each other during the call. It is gone with the call, and outlasts a page that is loaded again in the
// midst of it.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { h } from '#ui/h.ts';
import type { ChatLine } from '../link/mesh.ts';
import { keepNewestInSight } from '../link/newest-line.ts';
import { ownLines } from '../link/own-lines.ts';
import type { ReceivedSignal } from '../rules/signals.ts';
import { call, inputs } from './call.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';
import { openPanel } from './panels.ts';
import { tell } from './requests.ts';
import { tones } from './sound.ts';

const KEPT_KEY = 'zunt-call-chat';

interface Line extends ChatLine {
  isOwn?: boolean;
  /** Of a line that somebody else wrote. */
  id?: ReceivedSignal['id'];
}
interface KeptChat {
  token: string;
  lines: Line[];
  /** Texts on their way, by their request ids. */
  leaving: [string, string][];
  /** What stands in the field. */
  written: string;
  isOpen: boolean;
}

/** Those that have arrived, here or at the others. */
const lines: Line[] = [];

const addLine = keepNewestInSight($('#chatLog'));

function showLine({ name, text = '', isOwn }: Line): HTMLElement {
  const writer = isOwn ? 'You' : name || 'Guest';
  const line = h('li', { class: isOwn ? 'own' : '' }, h('strong', {}, writer), h('span', {}, text));
  addLine(line, isOwn);
  return line;
}

/** Shows what somebody else wrote. */
export function hearLine({ name, text }: ChatLine, id: ReceivedSignal['id']): void {
  if (lines.some((line) => line.id === id)) return;
  lines.push({ name, text, id });
  showLine({ name, text });
  void tones()
    .then(({ messageTone }) => messageTone())
    .catch(() => {});
  if (!$('#callChat').hidden) return;
  const unread = $('#chatUnread');
  unread.textContent = String(Number(unread.textContent) + 1);
  unread.hidden = false;
}

const own = ownLines({
  field: () => $('#chatText'),
  show: (text) => showLine({ text, isOwn: true }),
  send: (line, signal) => tell('message', line, { signal }),
  arrived: (text) => lines.push({ text, isOwn: true }),
  failed: notice,
});

function sendChat(): void {
  const { mesh } = call;
  if (mesh && !(inputs.isPrivateChat && $('#chatSend').disabled)) own.send(mesh);
}

/** Goes on with what was on its way when the page was loaded again. */
export const sendWhatWaits = (): void => void (call.mesh && own.sendWaiting(call.mesh));

/** For the page that takes this one's place in a moment. */
export function keepChat(): void {
  const kept: KeptChat = {
    token: inputs.token,
    lines,
    leaving: own.waiting(),
    written: $('#chatText').value,
    isOpen: !$('#callChat').hidden,
  };
  rememberForTab(KEPT_KEY, JSON.stringify(kept));
}

/** `goesOn` when the page was loaded again in the midst of the call. */
export function installChat({ goesOn }: { goesOn: boolean }): void {
  $('#chatForm').addEventListener('submit', (event) => {
    event.preventDefault();
    sendChat();
  });
  const kept = JSON.parse(recallForTab(KEPT_KEY) ?? 'null') as KeptChat | null;
  rememberForTab(KEPT_KEY, undefined);
  if (!goesOn || kept?.token !== inputs.token) return;
  lines.push(...kept.lines);
  for (const line of kept.lines) showLine(line);
  own.takeOver(kept.leaving);
  $('#chatText').value = kept.written;
  if (kept.isOpen) openPanel('#callChat', true);
}
