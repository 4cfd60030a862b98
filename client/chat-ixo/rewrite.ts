// Improve, rewrite and translate: the server's words take the place of the written ones, and every text that gave way can come back.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { betweenWords, field, turn, write } from './box.ts';
import { chat } from './given.ts';
import { findLanguages, language, learnFromAnswer, nameOf } from './languages.ts';
import { withAnswer } from './rules/in-place.ts';
import type { Rewriting, RewritingAnswer } from './rules/records.ts';
import { assist, samples } from './server.ts';
import { note } from './status.ts';

const WORDS = {
  improve: { does: 'improves', doing: 'IXO is improving your text…', done: 'Improved.' },
  rewrite: { does: 'rewrites', doing: 'IXO is rewriting your text…', done: 'Rewritten.' },
  translate: { does: 'translates', doing: '', done: '' },
} as const;

const CHANGED = 'Your message changed meanwhile, so IXO left it as it is.';

interface Step {
  before: string;
  after: string;
}

/** Names the open chat beside those of other people and mailboxes. */
const openChat = (): string => JSON.stringify([chat.state.identity?.id, chat.state.profile, chat.state.messageTarget]);

/** The steps back of each chat's message, for as long as the page: what is written may be secret. */
const steps = new Map<string, Step[]>();
let here = '';
const stepsHere = (): Step[] => steps.get(openChat()) ?? [];

/** Stands beside the writing box, too, where the panel is closed. */
export const undoButton = h('button', { type: 'button', hidden: true, onclick: undo }, icon('i-undo-2'), 'Undo');

function say(words: string): void {
  const canUndo = stepsHere().length > 0;
  undoButton.hidden = !canUndo;
  note(words, { kind: words ? 'done' : '', undo: canUndo ? undo : undefined });
}

function undo(): void {
  const mine = stepsHere();
  const step = mine.pop();
  if (!step) return;
  // What was written since can come back as well.
  const now = field().value;
  if (now !== step.after) mine.push({ before: now, after: step.before });
  write(step.before);
  say('Your text is back.');
}

/** The browser's own undo knows nothing of a text that gave way. */
export function undoByKey(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, shiftKey, altKey } = event;
  if (key.toLowerCase() !== 'z' || !(ctrlKey || metaKey) || shiftKey || altKey || stepsHere().at(-1)?.after !== field().value) return;
  event.preventDefault();
  undo();
}

/** The messenger put other words into the box. Those of the same chat were sent or gave way to an edit; another chat has its own steps. */
export function followBox(): void {
  const now = openChat();
  if (now === here) steps.delete(now);
  here = now;
  say('');
}

/** Puts other words in the place of the written ones, which can come back. */
function replace(after: string, said: string): void {
  const place = openChat();
  steps.set(place, [...stepsHere(), { before: field().value, after }]);
  write(after);
  say(said);
}

export const propose = (text: string): void => replace(text, 'IXO changed your message.');

export async function rewrite(task: Rewriting, loud = false): Promise<void> {
  const { does, doing, done } = WORDS[task];
  const text = field().value.trim();
  if (!text) {
    note(`Write your message first - IXO ${does} it.`);
    return;
  }
  const [begun, place] = [turn, openChat()];
  try {
    if (task === 'translate' && !language('other')) await findLanguages();
    if (turn !== begun) return;
    note(doing || `IXO is translating into ${nameOf('other') || 'the other language'}…`);
    const answer = await assist<RewritingAnswer>({ task, text, language: nameOf('other'), ...samples() });
    await betweenWords();
    if (turn !== begun) {
      if (place === openChat() && field().value.trim()) note(CHANGED);
      return;
    }
    learnFromAnswer(answer.language);
    const after = withAnswer(field().value, text, answer.text);
    if (after === undefined) {
      note(CHANGED);
      // The panel with the note may be closed.
      if (loud) chat.toast(CHANGED);
      return;
    }
    replace(after, done || `Translated into ${answer.language || nameOf('other')}.`);
  } catch (failure) {
    if (turn !== begun) return;
    const { message } = failure as Error;
    note(message, { kind: 'failed' });
    if (loud) chat.toast(message, 'error');
  }
}
