// What the participants write to each other during the call. It is gone with the call, and outlasts a page that is loaded again in the
// midst of it.
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { h } from '#ui/h.ts';
import type { ChatLine, Mesh } from '../link/mesh.ts';
import type { ReceivedSignal } from '../rules/signals.ts';
import { callTextKey, type RetriedText, transmit } from '../rules/transmit.ts';
import { call, inputs } from './call.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';
import { openPanel } from './panels.ts';
import { tell } from './requests.ts';
import { tones } from './sound.ts';

const TIMEOUT = 6000;
const KEPT_KEY = 'zunt-call-chat';
const retried: RetriedText = {};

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

const lines: Line[] = [];
const leaving = new Map<string, string>();

function showLine(line: Line): void {
  lines.push(line);
  const { name, text = '', isOwn } = line;
  const log = $('#chatLog');
  const writer = isOwn ? 'You' : name || 'Guest';
  log.append(h('li', { class: isOwn ? 'own' : '' }, h('strong', {}, writer), h('span', {}, text)));
  log.scrollTop = log.scrollHeight;
}

/** Shows what somebody else wrote. */
export function hearLine({ name, text }: ChatLine, id: ReceivedSignal['id']): void {
  if (lines.some((line) => line.id === id)) return;
  showLine({ name, text, id });
  void tones()
    .then(({ messageTone }) => messageTone())
    .catch(() => {});
  if (!$('#callChat').hidden) return;
  const unread = $('#chatUnread');
  unread.textContent = String(Number(unread.textContent) + 1);
  unread.hidden = false;
}

async function sendChat(): Promise<void> {
  const field = $('#chatText');
  const text = field.value.trim();
  const { mesh } = call;
  if (!text || !mesh || (inputs.isPrivateChat && $('#chatSend').disabled)) return;
  field.value = '';
  await deliver(mesh, text, callTextKey(retried, mesh.participantId, text));
}

async function deliver(mesh: Mesh, text: string, requestId: string): Promise<void> {
  const { participantId } = mesh;
  retried.chatRetry = { participantId, text, id: requestId };
  leaving.set(requestId, text);
  try {
    const send = (id: string) => tell('message', { participantId, text, requestId: id }, { signal: AbortSignal.timeout(TIMEOUT) });
    await transmit(send, () => !mesh.isOver, { requestId });
    if (retried.chatRetry?.id === requestId) retried.chatRetry = undefined;
    if (!mesh.isOver) showLine({ text, isOwn: true });
  } catch (failure) {
    if (mesh.isOver) return;
    const field = $('#chatText');
    field.value = field.value ? `${text} ${field.value}` : text;
    notice((failure as Error).message);
  } finally {
    if (!mesh.isOver) leaving.delete(requestId);
  }
}

/** Goes on with what was on its way when the page was loaded again. */
export function sendWhatWaits(): void {
  const { mesh } = call;
  if (mesh) for (const [id, text] of [...leaving]) void deliver(mesh, text, id);
}

/** For the page that takes this one's place in a moment. */
export function keepChat(): void {
  const kept: KeptChat = {
    token: inputs.token,
    lines,
    leaving: [...leaving],
    written: $('#chatText').value,
    isOpen: !$('#callChat').hidden,
  };
  rememberForTab(KEPT_KEY, JSON.stringify(kept));
}

/** `goesOn` when the page was loaded again in the midst of the call. */
export function installChat({ goesOn }: { goesOn: boolean }): void {
  $('#chatForm').addEventListener('submit', (event) => {
    event.preventDefault();
    void sendChat();
  });
  const kept = JSON.parse(recallForTab(KEPT_KEY) ?? 'null') as KeptChat | null;
  rememberForTab(KEPT_KEY, undefined);
  if (!goesOn || kept?.token !== inputs.token) return;
  for (const line of kept.lines) showLine(line);
  for (const [id, text] of kept.leaving) leaving.set(id, text);
  $('#chatText').value = kept.written;
  if (kept.isOpen) openPanel('#callChat', true);
}
