// What he does only once it was confirmed: one thing waits at a time. All but a message to pass on wants a tap, never a word.
import { newId } from '#page/rules/new-id.ts';
import { emptyBubble } from './bubble.ts';
import { activeProfile, addToHistory, conversation, isFreeAgain } from './conversation.ts';
import { ixoApi, posted, reasonOf } from './ixo-api.ts';
import { setMode } from './mode.ts';
import { leaveKeyboardHere, openPanel } from './panel.ts';
import { parts } from './parts.ts';
import type { IxoFeedbackDraft, IxoFeedbackReceipt, IxoPendingAction } from './rules/records.ts';
import { showBubble } from './talk.ts';

let waiting: { confirmed(): Promise<void>; unsent?: string } | undefined;

/** To say with his next answer: whoever went on without a yes may take that message for sent. */
export const unsentMessage = (): string => waiting?.unsent ?? '';

export function hideConfirm(): void {
  waiting = undefined;
  conversation.takesWords = false;
  leaveKeyboardHere(parts.confirm);
  parts.confirm.hidden = true;
}

function ask(question: string, confirmed: () => Promise<void>): void {
  waiting = { confirmed };
  parts.confirmText.textContent = question;
  parts.confirm.hidden = false;
  openPanel({ isLate: true });
}

/** Asks first, and does it once the person has agreed. */
const askFirst = (question: string, work: () => Promise<void>): void =>
  ask(question, async () => {
    hideConfirm();
    // He asks no more.
    emptyBubble();
    showWork(true);
    await work().finally(() => showWork(false));
  });

function showWork(runs: boolean): void {
  if (conversation.busy) return;
  setMode(runs ? 'is-thinking' : undefined);
  parts.status.textContent = runs ? 'Thinking…' : 'Ready when you are';
}

/** Asks in his reply. A yes does it too, while it is the next thing said and his panel stays open. */
export function askInWords(question: string, work: () => Promise<void>, unsent?: string): void {
  askFirst(question, work);
  waiting!.unsent = unsent;
  showBubble(question);
  conversation.takesWords = true;
}

export const confirmed = (): Promise<void> | undefined => waiting?.confirmed();

export function cancelled(): void {
  hideConfirm();
  showBubble('Okay, cancelled.');
}

const PRESS_ACTIONS = {
  publish: { asks: 'Publish', done: 'published' },
  unpublish: { asks: 'Unpublish', done: 'unpublished' },
  delete: { asks: 'Delete', done: 'deleted' },
};

/** Something with an article of the press. */
export function showConfirm(pending: IxoPendingAction): void {
  const { action, slug, headline } = pending;
  hideConfirm();
  if (!Object.hasOwn(PRESS_ACTIONS, action)) return;
  const { asks, done } = PRESS_ACTIONS[action];
  askFirst(`${asks} "${headline}"?`, async () => {
    const article = `/admin/api/press/${encodeURIComponent(slug)}`;
    try {
      if (action === 'delete') await ixoApi(article, { method: 'DELETE' });
      else await ixoApi(`${article}/publish`, posted({ published: action === 'publish' }));
    } catch (failure) {
      showBubble(`I couldn't do that: ${reasonOf(failure)}`);
      return;
    }
    showBubble(`Done - "${headline}" is ${done}.`);
    dispatchEvent(new CustomEvent('ixo:action-completed', { detail: pending }));
  });
}

/** A report to the support. It waits until there is a receipt for it, and is taken once however often it is sent. */
export function showFeedbackConfirm(report: IxoFeedbackDraft): void {
  const requestId = newId();
  const kind = report.category === 'bug' ? 'Bug report' : 'Suggestion';
  const words = `${kind} · ${report.area}\n${report.title}\n${report.description}`;
  ask(`${words}\nConfirm sending this text to ZUNT support. Attachments are not saved with the report.`, async () => {
    if (conversation.busy || conversation.feedbackSubmitting) return;
    const asked = waiting;
    const profile = activeProfile();
    const isWanted = (): boolean => waiting === asked && profile === activeProfile();
    submitting(true);
    try {
      const receipt = await ixoApi<Partial<IxoFeedbackReceipt>>('/api/ixo/feedback', posted({ ...report, confirmed: true, requestId }));
      if (!receipt.reference || receipt.status !== 'received') throw new Error('There is no receipt');
      if (!isWanted()) return;
      hideConfirm();
      const reply = `Your report has been received by ZUNT support. Reference: ${receipt.reference}`;
      addToHistory({ role: 'assistant', content: reply });
      showBubble(reply);
    } catch {
      if (isWanted()) showBubble('Your report could not be saved. Confirm again to retry.');
    } finally {
      submitting(false);
    }
  });
}

function submitting(runs: boolean): void {
  conversation.feedbackSubmitting = runs;
  if (runs) leaveKeyboardHere(parts.confirm);
  parts.confirmYes.disabled = parts.confirmNo.disabled = runs;
  if (!runs) isFreeAgain();
}
