// Approving, asking for something again, and taking a decision back.
import { KYC_STEP_NAMES, SENT_STEPS, type SentStep } from '#identity-check/rules/kyc-status.ts';
import type { KycReview } from '#identity-check/rules/review.ts';
import { ApiError } from '#page/asking/ask-server.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { h } from '#ui/h.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { say, sayBeside } from '../status-line.ts';
import { askKyc, loadKyc } from './review.ts';

const DONE = {
  approve: 'Approved.',
  reject: 'Rejected. ChatIXO tells the user what to do, and reminds them every 3 days until it is done.',
  reset: 'Reset.',
};
type Decision = keyof typeof DONE;

interface Bar {
  /** Ticked at first. */
  steps?: readonly SentStep[];
  withReset?: boolean;
  /** Told whether its person has pressed and typed nothing else since: only then it may lead them on. */
  done(isUntouched: boolean): unknown;
  /** Leaves the window that holds the bar: somebody else has decided, and how it stands now shows behind it. */
  leave?(): unknown;
}

interface Begun {
  note: string;
  ticked: readonly SentStep[];
  /** Until its answer was heard. */
  isSent?: true;
}
/**
 * What staff have begun to write and ticked by hand, by check: it outlives the page, and a colleague's decision, after which the bar is
 * another.
 */
const unsent = typedWords<Partial<Record<string, Begun>>>('decisions', 'admin');
const begunOn = (id: string): Begun => unsent.get()?.[id] ?? { note: '', ticked: [] };
const keep = (id: string, begun?: Begun): void => unsent.keep({ ...unsent.get(), [id]: begun });

/** Ticks the paper that is looked at, until its person has begun to write or ticked something. */
export function tickSeen(bar: HTMLElement, id: string, seen: SentStep): void {
  const { note, ticked } = begunOn(id);
  if (note || ticked.length > 0) return;
  for (const box of bar.querySelectorAll<HTMLInputElement>('[type="checkbox"]')) box.checked = box.value === seen;
}

/**
 * The bar decides on what was shown with it last, and the bank refuses where somebody was quicker. What the person sends meanwhile takes
 * nobody who writes there the keyboard.
 */
export function decisionBar(
  review: KycReview,
  { steps = [], withReset = false, done, leave }: Bar,
): { node: HTMLElement; show(review: KycReview): void } {
  const { id, assisted, decisionHistory = [] } = review;
  let shown = review;
  // Its answer was lost with the page, and it was carried out.
  if (begunOn(id).isSent && decisionHistory.at(-1)?.note === begunOn(id).note.trim()) keep(id);
  const begun = begunOn(id);
  const note: HTMLInputElement = h('input', {
    ...{ class: 'input', maxlength: 300, autocomplete: 'off', 'aria-label': 'Decision note or requested changes' },
    placeholder: assisted ? 'Decision basis or requested changes' : 'For Reject: what the user must do',
    value: begun.note,
    oninput: () => keep(id, { note: note.value, ticked: begunOn(id).ticked }),
  });
  const offered: readonly SentStep[] = assisted ? ['bio'] : SENT_STEPS;
  const boxes = offered.map((step): HTMLInputElement => {
    const box = h('input', { type: 'checkbox', value: step, checked: steps.includes(step) || begun.ticked.includes(step) });
    box.addEventListener('change', () => {
      const { note, ticked } = begunOn(id);
      const others = ticked.filter((one) => one !== step);
      keep(id, { note, ticked: box.checked ? [...others, step] : others });
    });
    return box;
  });
  const ask = (words: string): void => {
    note.focus();
    sayBeside(bar, 'bad', words);
  };
  async function decide(decision: Decision): Promise<void> {
    const words = note.value.trim();
    if (decision === 'reject' && !words) return ask('Write what the user must do.');
    if (decision === 'approve' && assisted && !words) return ask('Record the basis for accepting this application.');
    const again = boxes.filter(({ checked }) => checked).map(({ value }) => value);
    const { seen, assisted: application } = shown;
    const body = { decision, note: words, steps: again, seen, ...(application && { submissionId: application.submissionId || null }) };
    const isUntouched = untouched();
    for (const button of buttons) button.disabled = true;
    keep(id, { ...begunOn(id), isSent: true });
    try {
      await askKyc(`/${encodeURIComponent(id)}/decision`, body);
      keep(id);
      say(DONE[decision]);
      tellOtherWindows('bank-changed');
      done(isUntouched());
    } catch (failure) {
      // Somebody was quicker: what they decided shows at once.
      const isDecided = failure instanceof ApiError && failure.status === 409;
      if (isDecided) void loadKyc();
      if (isDecided) await leave?.();
      sayBeside(bar, 'bad', (failure as Error).message);
    }
    for (const button of buttons) button.disabled = false;
  }
  const button = (label: string, decision: Decision, look = 'button'): HTMLButtonElement =>
    h('button', { class: look, type: 'button', onclick: () => void decide(decision) }, label);
  const buttons = [button('Reject', 'reject'), button('Approve', 'approve', 'button primary')];
  if (withReset) buttons.unshift(button('Reset decision', 'reset', 'text-button'));
  const bar = h(
    'div',
    { class: 'bk-decision' },
    h(
      'div',
      { class: 'again' },
      'Send again:',
      boxes.map((box, place) => h('label', {}, box, KYC_STEP_NAMES[offered[place]!])),
    ),
    note,
    h('div', { class: 'tools' }, buttons),
  );
  return {
    node: bar,
    show(now) {
      shown = now;
    },
  };
}
