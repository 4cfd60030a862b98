// What the participants write to each other. It is gone with the conference.
import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import type { ChatLine } from '../link/mesh.ts';
import { callTextKey, type RetriedText, transmit } from '../rules/transmit.ts';
import { state } from '../state.ts';
import { tell } from './requests.ts';

const TIMEOUT = 6000;
const retried: RetriedText = {};

export function conferenceChatLine({ name, text = '' }: ChatLine, own = false): void {
  const log = $('#conferenceChatLog');
  log.append(h('p', { class: own ? 'own' : '' }, !own && h('strong', {}, name || 'Guest'), h('span', {}, text)));
  log.scrollTop = log.scrollHeight;
  if (own) return;
  void services
    .loadCallTones?.()
    .then(({ messageTone }) => messageTone())
    .catch(() => {});
}

export async function sendConferenceChat(event: Event): Promise<void> {
  event.preventDefault();
  const field = $('#conferenceChatText');
  const text = field.value.trim();
  const { mesh, room, participantId } = state.conference;
  if (!text || !mesh) return;
  const requestId = callTextKey(retried, participantId, text);
  retried.chatRetry = { participantId, text, id: requestId };
  field.value = '';
  try {
    const send = (id: string) => tell(room, 'message', { participantId, text, requestId: id }, { signal: AbortSignal.timeout(TIMEOUT) });
    await transmit(send, () => !mesh.isOver, { requestId });
    if (retried.chatRetry?.id === requestId) retried.chatRetry = undefined;
    if (!mesh.isOver) conferenceChatLine({ text }, true);
  } catch (failure) {
    if (mesh.isOver) return;
    field.value = field.value ? `${text} ${field.value}` : text;
    toast((failure as Error).message, 'error');
  }
}
