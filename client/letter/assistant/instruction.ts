// What Z.U.N.T is to write, in its person's words: they stay with their letter until he has written it, also when that closes before. A letter
// without a word of its own is not kept: its instruction waits here for the next one.
import { typedWords } from '#page/forms/typed-words.ts';
import { $ } from '../dom.ts';
import { holdsOwnWork, keepLetterSoon } from '../kept/kept-letters.ts';

const kept = typedWords<string>('letter-instruction');

export function showInstruction(): void {
  if (!holdsOwnWork()) $('#letterAiInstruction').value ||= kept.get() ?? '';
}

export function keepInstruction(): void {
  kept.keep((!holdsOwnWork() && $('#letterAiInstruction').value) || undefined);
  keepLetterSoon();
}

/** Whoever wrote on in it meanwhile keeps their words. */
export function instructionDone(instruction: string): void {
  const field = $('#letterAiInstruction');
  if (field.value.trim() !== instruction) return;
  field.value = '';
  keepInstruction();
}

/** It goes with its letter. */
export function leaveInstruction(): void {
  const field = $('#letterAiInstruction');
  if (kept.get() === field.value) kept.keep(undefined);
  field.value = kept.get() ?? '';
}
