// The way through the identity check for somebody who has no documents: an application in words, and what the review team writes of it.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { LEGAL_DETAILS } from './profile.ts';
import type { KycStatus } from './rules/kyc-status.ts';

interface Ways {
  /** Sends something, and draws the panel from the answer. */
  change(request: () => Promise<KycStatus>): Promise<void>;
  read(): Promise<KycStatus>;
}

let ways: Ways | undefined;
/** What this person has written so far. */
let written = '';
const ids = requestIds();

/** Long texts: what is written of a form stays on the device until it was sent. Gives what is called once it was. */
function keepWords(form: HTMLFormElement, name: string): () => void {
  const words = typedWords<Record<string, string>>(name);
  const texts = [...form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('textarea, .input')];
  const kept = words.get();
  for (const text of texts) text.value ||= kept?.[text.name] ?? '';
  if (kept) $('#kycAssisted').open = true;
  const keep = (): void =>
    words.keep(texts.some(({ value }) => value) ? Object.fromEntries(texts.map(({ name, value }) => [name, value])) : undefined);
  form.addEventListener('input', keep);
  return keep;
}

const writtenIn = ({ assisted }: KycStatus): string =>
  assisted ? `${assisted.submittedAt} ${assisted.messages.filter(({ role }) => role !== 'reviewer').length}` : '';

export function renderAssisted(status: KycStatus, ofPanel: Ways): void {
  const { state, open, assisted, decision } = status;
  if (!ways) bind();
  ways = ofPanel;
  written = writtenIn(status);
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
async function send(form: HTMLFormElement, path: string, body: object, keep: () => void): Promise<void> {
  const button = form.querySelector('button')!;
  if (button.disabled) return;
  const empty = formAsSent(form);
  const before = written;
  button.disabled = true;
  const hasArrived = async (): Promise<boolean> => {
    const now = await ways!.read().catch(() => undefined);
    return !!now && writtenIn(now) !== before;
  };
  try {
    if (!(await isWrittenSaved(LEGAL_DETAILS))) return;
    await ways!
      .change(() =>
        sendOnce(ids, [path, body], (requestId) => api<KycStatus>(path, { method: 'POST', body: JSON.stringify({ ...body, requestId }) })),
      )
      .catch(async (failure) => {
        // Without an answer nobody knows whether it was done, until it is read.
        if (!mayRetry(failure) || !(await hasArrived())) throw failure;
        ids.taken([path, body]);
      });
    empty();
    keep();
    toast('Sent');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
  }
}

function bind(): void {
  const keepApplication = keepWords($('#kycAssistedForm'), 'assisted');
  const keepReply = keepWords($('#kycAssistedReply'), 'assisted-reply');
  $('#kycAssistedForm').addEventListener('submit', (event) => {
    event.preventDefault();
    const form = $('#kycAssistedForm');
    const written = Object.fromEntries(new FormData(form));
    void send(form, '/kyc/api/assisted', { ...written, consent: written.consent === 'on', language: navigator.language }, keepApplication);
  });
  $('#kycAssistedReply').addEventListener('submit', (event) => {
    event.preventDefault();
    const form = $('#kycAssistedReply');
    const text = String(new FormData(form).get('text')).trim();
    if (text) void send(form, '/kyc/api/assisted/messages', { text }, keepReply);
  });
}
