// Ends what he says and what he has heard but not answered. He listens on where he did.

import { parts } from '../parts.ts';
import { isSecondThought } from '../rules/relay.ts';
import { startListening, stopListening } from './listening.ts';
import { cancelIxoSpeech } from './speech.ts';

let queuedHeardTexts: string[] = [];

export const keepHeard = (text: string): unknown => queuedHeardTexts.push(text);
export const nextHeard = (): string | undefined => queuedHeardTexts.shift();

/** Was an order taken back or corrected while he was at it? What was heard so is no turn of its own. What is typed meanwhile waits in the field. */
export function secondThought(): { heard: string } | undefined {
  const heard = queuedHeardTexts.filter(isSecondThought).join(', ');
  queuedHeardTexts = queuedHeardTexts.filter((text) => !isSecondThought(text));
  return heard || isSecondThought(parts.input.value) ? { heard } : undefined;
}

export function hush(): void {
  queuedHeardTexts = [];
  stopListening();
  cancelIxoSpeech();
  startListening();
}
