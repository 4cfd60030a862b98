// The way through the identity check for somebody who has no documents: an application in words, and what the review team writes of it.
import { api } from '#page/api.ts';
import { requestIds, sendOnce } from '#page/request-ids.ts';
import { formAsSent } from '#page/sent-form.ts';
import { toast } from '#page/toast.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import type { KycStatus } from './rules/kyc-status.ts';

type Change = (request: () => Promise<KycStatus>) => Promise<void>;

let change: Change | undefined;
const ids = requestIds();

export function renderAssisted({ state, open, assisted, decision }: KycStatus, changeWith: Change): void {
  if (!change) bind();
  change = changeWith;
  const panel = $('#kycAssisted');
  const isAskedAgain = !!assisted && state === 'rejected' && !decision?.steps?.length;
  panel.hidden = !assisted && !open.id;
  if (assisted) panel.open = true;
  $('#kycAssistedForm').hidden = !!assisted && !isAskedAgain;
  $('#kycAssistedTalk').hidden = !assisted;
  $('#kycAssistedMessages').replaceChildren(
    ...(assisted?.messages ?? []).map(({ role, at, text }) =>
      h(
        'li',
        {},
        h('strong', {}, role === 'reviewer' ? 'Review team' : 'You'),
        ' ',
        h('time', { class: 'quiet', datetime: at }, new Date(at).toLocaleString()),
        h('br'),
        text,
      ),
    ),
  );
}

/** Sends a form while nobody can change it, and empties it once it has arrived. */
async function send(form: HTMLFormElement, path: string, body: object): Promise<void> {
  const button = form.querySelector('button')!;
  if (button.disabled) return;
  const empty = formAsSent(form);
  button.disabled = true;
  try {
    await change!(() =>
      sendOnce(ids, [path, body], (requestId) => api<KycStatus>(path, { method: 'POST', body: JSON.stringify({ ...body, requestId }) })),
    );
    empty();
    toast('Sent');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
  }
}

function bind(): void {
  $('#kycAssistedForm').addEventListener('submit', (event) => {
    event.preventDefault();
    const form = $('#kycAssistedForm');
    const written = Object.fromEntries(new FormData(form));
    void send(form, '/kyc/api/assisted', { ...written, consent: written.consent === 'on', language: navigator.language });
  });
  $('#kycAssistedReply').addEventListener('submit', (event) => {
    event.preventDefault();
    const form = $('#kycAssistedReply');
    const text = String(new FormData(form).get('text')).trim();
    if (text) void send(form, '/kyc/api/assisted/messages', { text });
  });
}
