// What Z.U.N.T is to write, in its person's words: they stay until he has written it, also when the letter closes before that.
import { typedWords } from '#page/typed-words.ts';
import { $ } from '../dom.ts';

const kept = typedWords<string>('letter-instruction');

export function showInstruction(): void {
  $('#letterAiInstruction').value ||= kept.get() ?? '';
}

export const keepInstruction = (): void => kept.keep($('#letterAiInstruction').value || undefined);

/** Whoever wrote on in it meanwhile keeps their words. */
export function instructionDone(instruction: string): void {
  const field = $('#letterAiInstruction');
  if (field.value.trim() !== instruction) return;
  field.value = '';
  keepInstruction();
}

/** It was meant for the letter that goes. */
export function forgetInstruction(): void {
  $('#letterAiInstruction').value = '';
  keepInstruction();
}
