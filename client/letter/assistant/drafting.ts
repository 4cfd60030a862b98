// Lets the platform's drafting service write the letter, or rework what is written.
import { ApiError } from '#page/api.ts';
import type { DraftAction } from '#page/rules/zunt-draft.ts';
import { services } from '#page/services.ts';
import { setLoading } from '#page/set-loading.ts';
import { requestZuntDraft } from '#page/zunt-draft.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { bindLetterProfile, requireLetterMailbox } from '../mailbox.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import { emptyParagraph, ensureLetterPageBody, letterPageBodies, syncLetterPageBackgrounds } from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { collectLetterSignatures } from '../pictures/signatures.ts';
import { insertLetterRecipientAddress, letterRecipient } from '../recipient/recipient.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { addressLines } from '../rules/address-block.ts';
import { state } from '../state.ts';
import { setLetterActionStatus } from '../status.ts';
import { focusLetterReferenceLine, insertLetterDateReference } from '../writing/date-rows.ts';
import { recordLetterHistory } from '../writing/history.ts';
import { collectLetterRecipientRows } from '../writing/history-steps.ts';
import { LETTER_HEAD, letterText, reword, writtenLetter } from './written-lines.ts';

type LetterDraftAction = Extract<DraftAction, 'draft' | 'improve' | 'formalize' | 'shorten'>;

export const LETTER_PRESETS: Record<Exclude<LetterDraftAction, 'draft'>, string> = {
  improve: 'Improve the wording, grammar and clarity of the letter while preserving every fact.',
  formalize: 'Make the letter formal while preserving every fact.',
  shorten: 'Shorten the letter while preserving every fact and requested action.',
};
export const LETTER_AI_LANGUAGE = 'the language of the instruction, or of the letter when there is none';

export function setLetterWorking(message: string): void {
  setLetterActionStatus(message);
  $('#letterAiStatus').classList.add('working');
}

/** The pages' own nodes before the last change by the service. */
let before: ChildNode[][] | undefined;
export function forgetLetterAiSnapshot(): void {
  before = undefined;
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

/** Where every line is still there, and some are new: these are put between them. */
function withAdded({ content, lines }: ReturnType<typeof writtenLetter>, paragraphs: readonly string[]): ChildNode[] | undefined {
  let known = 0;
  const added: [place: number, line: HTMLElement][] = [];
  for (const words of paragraphs)
    if (lines[known]?.words === words) known += 1;
    else added.push([known, paragraph(words)]);
  if (known < lines.length) return undefined;
  const rows = lines.map(({ line }) => [...content.children].find((row) => row.contains(line)));
  for (const [place, line] of added) {
    if (rows[place]) rows[place].before(line);
    else content.append(line);
  }
  return [...content.childNodes];
}

/** The letter as it stands now, with the service's words for the lines that are still what it was given. */
function rewordedLetter(sent: ReturnType<typeof writtenLetter>, paragraphs: readonly string[]): ChildNode[] {
  const written = writtenLetter();
  const { content, lines } = written;
  if (paragraphs.length !== sent.lines.length) return withAdded(written, paragraphs) ?? newLetter(paragraphs);
  const reworded = new Map(sent.lines.map(({ words }, place) => [words, paragraphs[place]!]));
  for (const { line, words } of lines) {
    const better = reworded.get(words) ?? words;
    if (better !== words) reword(line, better);
  }
  return [...content.childNodes];
}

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
  setLetterWorking('Z.U.N.T is preparing the letter...');
  try {
    const { paragraphs, notes = [] } = await requestZuntDraft({ action, prompt, context, format: 'business-letter', profile, language });
    if (!isWanted()) {
      setLetterActionStatus('');
      return { ok: false, message: 'Another letter was opened before Z.U.N.T finished - nothing was applied.' };
    }
    // What was typed just before is a step of its own.
    recordLetterHistory();
    before = letterPageBodies().map((body) => [...body.childNodes]);
    $('#letterUndoAi').disabled = false;
    invalidateLetterCertification();
    const written = isNew ? newLetter(paragraphs) : rewordedLetter(sent, paragraphs);
    for (const body of letterPageBodies()) body.replaceChildren();
    $('#letterDocument').append(...written);
    repaginateLetterDocument();
    collectLetterRecipientRows();
    if (isNew) completeHead();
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
    if (ok && field.value.trim() === instruction) field.value = '';
  } finally {
    setLoading(button, false);
  }
}

export function undoLetterAi(): void {
  const kept = before;
  if (!kept) return;
  // What was typed just before comes back with the letter's own Undo.
  recordLetterHistory();
  for (const [index, nodes] of kept.entries()) ensureLetterPageBody(index).replaceChildren(...nodes);
  for (const body of letterPageBodies().slice(kept.length)) body.replaceChildren(emptyParagraph());
  invalidateLetterCertification();
  collectLetterRecipientRows();
  collectLetterSignatures();
  void syncLetterPageBackgrounds().catch(() => {});
  repaginateLetterDocument();
  forgetLetterAiSnapshot();
  setLetterActionStatus("Restored your text from before Z.U.N.T's last change.");
}
