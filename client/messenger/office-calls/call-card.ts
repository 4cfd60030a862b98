// A call in a conversation. While it rings or somebody is there, its button leads there; afterwards it rings this chat anew.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import type { OpenCallAnswer } from '../rules/office-calls.ts';
import type { ChatMessage } from '../rules/records.ts';
import { state } from '../state.ts';
import { markCall } from './call-log.ts';

let open: ReadonlySet<string> = new Set();

export function callCard({ id, code, audio = false }: NonNullable<ChatMessage['call']>): HTMLElement {
  const join = messenger.messageIconButton('join', 'Join', () => pressed(code, audio));
  if (audio) join.replaceChildren(icon('i-phone'));
  const card = h(
    'div',
    { class: 'chat-call-card', dataset: { callId: id ?? '', code, kind: audio ? 'voice call' : 'video call' } },
    h('span', { class: 'chat-tile' }),
    h('strong'),
    join,
  );
  markCall(card);
  sayWay(card);
  return card;
}

function sayWay(card: HTMLElement): void {
  const button = card.querySelector<HTMLElement>('.chat-join');
  if (!button) return;
  button.title = open.has(card.dataset.code!) ? 'Join' : 'Call again';
  button.ariaLabel = button.title;
}

/** The codes of those calls of the open conversation that can be joined now. */
export function showOpenCalls(codes: Iterable<string>): void {
  open = new Set(codes);
  for (const card of $('#teamMessageList').querySelectorAll<HTMLElement>('.chat-call-card')) sayWay(card);
}

async function pressed(code: string, audio: boolean): Promise<void> {
  const { messageTarget: chat } = state;
  const saidJoin = open.has(code);
  try {
    const { isOpen } = await api<OpenCallAnswer>(`/api/office-calls/open/${encodeURIComponent(code)}`);
    if (state.messageTarget !== chat) return;
    showOpenCalls([...open].filter((one) => one !== code).concat(isOpen ? code : []));
    if (isOpen) await messenger.openChatMeeting(`/c/${encodeURIComponent(code)}`);
    else if (saidJoin) toast('This call is over');
    else await messenger.startChatCall(audio);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
