// Saves what was changed in a record that others may have open as well. Where somebody else changed the same thing, the person says
// whose counts; everything else is merged by the server.
import { h } from '#ui/h.ts';
import { untilHandsRest } from '#windows/keyboard/still-there.ts';
import { ApiError } from '../asking/ask-server.ts';
import { type Change, type Conflict, changesBetween, isSame, valueAt } from '../rules/record-changes.ts';
import { mayRetry } from '../waiting/retry.ts';

export interface RecordWords {
  /** What a changed field is called on the screen. */
  nameOf(conflict: Conflict): string;
  /** What is said of a value; its text, unless this is given. */
  say?(value: unknown, conflict: Conflict): string;
}

/** What a window knew of a record, and what it made of it. */
export interface Edit {
  before: object;
  after: object;
  /** Names the record, for one that is saved again and again: a save whose answer was lost is then nobody else's. */
  record?: string;
}

/** Nobody answers this question with a line break that was meant for their text. */
const PAUSE_MS = 1500;

/** What was sent without hearing of its outcome, by record. */
const unanswered = new Map<string, object[]>();

/** Gives the answer, or undefined when the person turned back. */
export async function saveChanges<Answer>(
  { before, after, record = '' }: Edit,
  send: (changes: readonly Change[]) => Promise<Answer>,
  words: RecordWords,
): Promise<Answer | undefined> {
  let wanted = changesBetween(before, after);
  while (true) {
    try {
      const answer = await send(wanted);
      unanswered.delete(record);
      return answer;
    } catch (failure) {
      if (!(failure instanceof ApiError) || failure.code !== 'changed_meanwhile') {
        if (record && mayRetry(failure)) unanswered.set(record, [...(unanswered.get(record) ?? []), after]);
        throw failure;
      }
      const told = failure.payload.conflicts as Conflict[];
      const conflicts = told.map((conflict) => ({ ...conflict, from: valueAt(before, conflict.path), to: valueAt(after, conflict.path) }));
      const isOwn = ({ path, theirs }: Conflict): boolean =>
        !!unanswered.get(record)?.some((state) => isSame(valueAt(state, path), theirs));
      const others = conflicts.filter((conflict) => !isOwn(conflict));
      if (others.length > 0) await untilHandsRest(PAUSE_MS);
      const chosen = others.length > 0 ? await askWhoseCounts(others, words) : [];
      if (!chosen) return undefined;
      const mine = [...conflicts.filter(isOwn), ...chosen];
      const isSettled = (change: Change): boolean => conflicts.some(({ path }) => path.every((step, at) => step === change.path[at]));
      // What is sent again has seen what the other one wrote.
      const insisted = mine.map(({ path, to, theirs }) => ({ path, to, from: theirs }));
      wanted = [...insisted, ...wanted.filter((change) => !isSettled(change))];
    }
  }
}

const textOf = (value: unknown): string =>
  value === undefined || value === '' ? 'empty' : typeof value === 'object' ? JSON.stringify(value) : String(value);

/** The conflicts in which the person's own value counts; undefined when they turned back. */
function askWhoseCounts(conflicts: Conflict[], { nameOf, say = textOf }: RecordWords): Promise<Conflict[] | undefined> {
  const rows = conflicts.map((conflict, row) => {
    const choice = (value: string, label: string, text: string, checked: boolean) =>
      h(
        'label',
        { class: 'tick' },
        h('input', { type: 'radio', name: `whose-${row}`, value, checked }),
        h('span', {}, `${label}: `, h('b', {}, text)),
      );
    const mine = choice('mine', 'Yours', conflict.to === undefined ? 'removed' : say(conflict.to, conflict), true);
    const theirs = choice('theirs', 'Theirs', conflict.theirs === undefined ? 'removed' : say(conflict.theirs, conflict), false);
    return { conflict, mine, node: h('fieldset', { class: 'choices' }, h('legend', {}, nameOf(conflict)), mine, theirs) };
  });
  return new Promise((resolve) => {
    const close = (answer?: Conflict[]): void => {
      dialog.remove();
      resolve(answer);
    };
    const form = h(
      'form',
      {
        class: 'dialog-body',
        onsubmit: (event) => {
          event.preventDefault();
          close(rows.filter(({ mine }) => mine.querySelector('input')!.checked).map(({ conflict }) => conflict));
        },
      },
      h('p', {}, 'Somebody else changed this in the meantime. Which one counts?'),
      ...rows.map(({ node }) => node),
      h(
        'div',
        { class: 'actions' },
        h('button', { class: 'button', type: 'button', onclick: () => close() }, 'Back to editing'),
        h('button', { class: 'button primary', type: 'submit' }, 'Save'),
      ),
    );
    const title = h('div', { class: 'bar' }, h('h2', {}, 'Changed twice'));
    const dialog = h('dialog', { class: 'window', tabindex: -1, 'aria-label': 'Changed twice', onclose: () => close() }, title, form);
    document.body.append(dialog);
    dialog.showModal();
    dialog.focus();
  });
}
