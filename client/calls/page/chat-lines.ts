// What the participants write to each other during the call. It is gone with the call.
import { h } from '#ui/h.ts';
import type { ChatLine } from '../link/mesh.ts';
import { callTextKey, type RetriedText, transmit } from '../rules/transmit.ts';
import { call, inputs } from './call.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';
import { tell } from './requests.ts';
import { tones } from './sound.ts';

const TIMEOUT = 6000;
const retried: RetriedText = {};

export function chatLine({ name, text = '' }: ChatLine, isOwn = false): void {
  const log = $('#chatLog');
  const writer = isOwn ? 'You' : name || 'Guest';
  log.append(h('li', { class: isOwn ? 'own' : '' }, h('strong', {}, writer), h('span', {}, text)));
  log.scrollTop = log.scrollHeight;
  if (isOwn) return;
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
  const { participantId } = mesh;
  const requestId = callTextKey(retried, participantId, text);
  retried.chatRetry = { participantId, text, id: requestId };
  field.value = '';
  try {
    const send = (id: string) => tell('message', { participantId, text, requestId: id }, { signal: AbortSignal.timeout(TIMEOUT) });
    await transmit(send, () => !mesh.isOver, { requestId });
    if (retried.chatRetry?.id === requestId) retried.chatRetry = undefined;
    if (!mesh.isOver) chatLine({ text }, true);
  } catch (failure) {
    if (mesh.isOver) return;
    field.value = field.value ? `${text}\n${field.value}` : text;
    notice((failure as Error).message);
  }
}

export function installChat(): void {
  $('#chatForm').addEventListener('submit', (event) => {
    event.preventDefault();
    void sendChat();
  });
}
