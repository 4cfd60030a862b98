// Lets the platform's drafting service write the letter, or rework what is written.
import { ApiError } from '#page/asking/api.ts';
import { requestZuntDraft, WROTE_ON } from '#page/asking/zunt-draft.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import type { DraftAction } from '#page/rules/zunt-draft.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { besideWhoever } from '../free-keyboard.ts';
import { bindLetterProfile, requireLetterMailbox } from '../mailbox.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import { emptyParagraph, ensureLetterPageBody, letterPageBodies, syncLetterPageBackgrounds } from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { collectLetterSignatures } from '../pictures/signatures.ts';
import { insertLetterRecipientAddress, letterRecipient } from '../recipient/recipient.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { addressLines } from '../rules/address-block.ts';
import { state } from '../state.ts';
import { setLetterActionStatus, setLetterWorking } from '../status.ts';
import { focusLetterReferenceLine, insertLetterDateReference } from '../writing/date-rows.ts';
import { recordLetterHistory } from '../writing/history.ts';
import { collectLetterRecipientRows } from '../writing/history-steps.ts';
import { keepCaretIn } from '../writing/kept-caret.ts';
import type { SavedSelection } from '../writing/saved-selection.ts';
import { goOnInText, rememberedSelection, rememberSaved } from '../writing/selection.ts';
import type { WrittenLine } from '../writing/written-words.ts';
import { instructionDone } from './instruction.ts';
import { LETTER_HEAD, letterText, reword, writtenLetter } from './written-lines.ts';

type Written = ReturnType<typeof writtenLetter>;

type LetterDraftAction = Extract<DraftAction, 'draft' | 'improve' | 'formalize' | 'shorten'>;

export const LETTER_PRESETS: Record<Exclude<LetterDraftAction, 'draft'>, string> = {
  improve: 'Improve the wording, grammar and clarity of the letter while preserving every fact.',
  formalize: 'Make the letter formal while preserving every fact.',
  shorten: 'Shorten the letter while preserving every fact and requested action.',
};
export const LETTER_AI_LANGUAGE = 'the language of the instruction, or of the letter when there is none';

/** The pages' own nodes before the last change by the service, and where somebody wrote among them. */
let replaced: { pages: ChildNode[][]; place?: SavedSelection } | undefined;
export function forgetLetterAiSnapshot(): void {
  replaced = undefined;
  $('#letterUndoAi').disabled = true;
}

function paragraph(words: string): HTMLElement {
  const line = h('p');
  reword(line, words);
  return line;
}

/** Date, reference and address stay as somebody left them, with other words below. */
const newLetter = (paragraphs: readonly string[]): ChildNode[] => [
  ...[...writtenLetter().content.children].filter((row) => row.matches(LETTER_HEAD)),
  ...(paragraphs.length > 0 ? paragraphs.map(paragraph) : [emptyParagraph()]),
];

/** What a new letter has to begin with. */
function completeHead(): void {
  const name = letterRecipient()?.name ?? '';
  if (!state.letterRecipientAddressNodes.some((row) => row.textContent!.includes(name))) insertLetterRecipientAddress();
  if ($('#letterDocument').querySelector('[data-letter-date-line]')) focusLetterReferenceLine();
  else insertLetterDateReference();
}

/** Where the service left every line and added some, these go beside the same ones, whatever was written since. */
function withAdded(sent: readonly WrittenLine[], { content, lines }: Written, paragraphs: readonly string[]): ChildNode[] | undefined {
  let known = 0;
  const added: [place: number, line: HTMLElement][] = [];
  for (const words of paragraphs)
    if (sent[known]?.words === words) known += 1;
    else added.push([known, paragraph(words)]);
  if (known < sent.length) return undefined;
  const rowOf = (place: number): Element | undefined => {
    const line = lines.findLast(({ words }) => words === sent[place]?.words)?.line;
    return [...content.children].find((row) => row.contains(line ?? null));
  };
  for (const [place, line] of added) {
    const [next, last] = [rowOf(place), rowOf(place - 1)];
    if (next) next.before(line);
    else if (last) last.after(line);
    else content.append(line);
  }
  return [...content.childNodes];
}

const isSame = (one: Written, other: Written): boolean => letterText(one) === letterText(other);

/** The letter as it stands now, with the service's words for the lines that are still what it was given. */
function rewordedLetter(sent: Written, written: Written, paragraphs: readonly string[]): ChildNode[] | undefined {
  const { content, lines } = written;
  if (paragraphs.length !== sent.lines.length)
    return withAdded(sent.lines, written, paragraphs) ?? (isSame(sent, written) ? newLetter(paragraphs) : undefined);
  const reworded = new Map(sent.lines.map(({ words }, place) => [words, paragraphs[place]!]));
  for (const { line, words } of lines) {
    const better = reworded.get(words) ?? words;
    if (better !== words) reword(line, better);
  }
  return [...content.childNodes];
}

const FOR_ANOTHER = 'The letter goes to somebody else by now. Please ask again.';

export async function draftLetterWithZunt(
  action: LetterDraftAction = 'draft',
  suggestedPrompt = '',
  language = 'English',
): Promise<{ ok: boolean; message?: string }> {
  const isNew = action === 'draft';
  const prompt = suggestedPrompt || 'Draft a professional corporate letter.';
  // Whom it goes to now, whoever's address stands on the page.
  const recipient = isNew ? letterRecipient() : undefined;
  const sent = isNew && !recipient ? writtenLetter('[data-letter-auto-metadata]') : writtenLetter();
  const context = [recipient ? addressLines(recipient).join('\n') : '', letterText(sent)].filter(Boolean).join('\n\n');
  const profile = letterProfile();
  const isWanted = sameLetter();
  const before = writtenLetter();
  setLetterWorking('Z.U.N.T is preparing the letter...');
  try {
    const { paragraphs, notes = [] } = await requestZuntDraft({ action, prompt, context, format: 'business-letter', profile, language });
    if (!isWanted()) {
      setLetterActionStatus('');
      return { ok: false, message: 'Another letter was opened before Z.U.N.T finished - nothing was applied.' };
    }
    // It would greet the one below the address of the other.
    if (isNew && letterRecipient()?.id !== recipient?.id) throw new Error(FOR_ANOTHER);
    const written = writtenLetter();
    const putCaret = keepCaretIn(written.content);
    const letter = isNew ? isSame(before, written) && newLetter(paragraphs) : rewordedLetter(sent, written, paragraphs);
    if (!letter) throw new Error(WROTE_ON);
    // What was typed just before is a step of its own.
    recordLetterHistory();
    replaced = { pages: letterPageBodies().map((body) => [...body.childNodes]), place: rememberedSelection() };
    $('#letterUndoAi').disabled = false;
    invalidateLetterCertification();
    for (const body of letterPageBodies()) body.replaceChildren();
    $('#letterDocument').append(...letter);
    if (!isNew) putCaret();
    repaginateLetterDocument();
    collectLetterRecipientRows();
    // Whoever talks with him writes there, and whoever went on to another window stays in it.
    if (isNew) besideWhoever(completeHead);
    // What is typed from now on is another step.
    recordLetterHistory();
    setLetterActionStatus(
      notes.length > 0 ? `Draft ready. ${notes.join(' ')}` : 'Business letter ready. Review the document before distribution.',
    );
    return { ok: true };
  } catch (failure) {
    const { message } = failure as Error;
    if (failure instanceof ApiError && failure.code === 'PROFILE_FORBIDDEN') {
      await services.shell?.initMailboxes();
      bindLetterProfile();
      setLetterActionStatus('Sender access refreshed. Please ask Z.U.N.T again.');
    } else setLetterActionStatus(`Z.U.N.T could not complete this instruction: ${message}`, true);
    return { ok: false, message };
  }
}

/** The panel's own request. */
export async function askLetterZunt(action: LetterDraftAction = 'draft'): Promise<void> {
  const field = $('#letterAiInstruction');
  const instruction = field.value.trim();
  if (!instruction && (action === 'draft' || !letterText(writtenLetter()).trim())) {
    setLetterActionStatus('Write what the letter should say.');
    field.focus();
    return;
  }
  if (!requireLetterMailbox('ask Z.U.N.T')) return;
  const prompt = action === 'draft' ? instruction : [LETTER_PRESETS[action], instruction].filter(Boolean).join(' ');
  const button = $('#letterAiRun');
  setLoading(button, true, 'Z.U.N.T is writing…');
  try {
    const { ok } = await draftLetterWithZunt(action, prompt, LETTER_AI_LANGUAGE);
    if (ok) instructionDone(instruction);
  } finally {
    setLoading(button, false);
  }
}

export function undoLetterAi(): void {
  if (!replaced) return;
  const { pages: kept, place } = replaced;
  // What was typed just before comes back with the letter's own Undo.
  recordLetterHistory();
  for (const [index, nodes] of kept.entries()) ensureLetterPageBody(index).replaceChildren(...nodes);
  for (const body of letterPageBodies().slice(kept.length)) body.replaceChildren(emptyParagraph());
  if (place) rememberSaved(place);
  invalidateLetterCertification();
  collectLetterRecipientRows();
  collectLetterSignatures();
  void syncLetterPageBackgrounds().catch(() => {});
  repaginateLetterDocument();
  forgetLetterAiSnapshot();
  // The button has fallen asleep, and what is typed next would go nowhere.
  goOnInText();
  setLetterActionStatus("Restored your text from before Z.U.N.T's last change.");
}
