// Ends what he says and what he has heard but not answered. He listens on where he did.

import { parts } from '../parts.ts';
import { isSecondThought } from '../rules/relay.ts';
import { startListening, stopListening } from './listening.ts';
import { cancelIxoSpeech } from './speech.ts';

let queuedHeardTexts: string[] = [];

export const keepHeard = (text: string): unknown => queuedHeardTexts.push(text);
export const nextHeard = (): string | undefined => queuedHeardTexts.shift();

/** Was an order taken back or corrected while he was at it? What did so is no turn of its own. What is typed meanwhile waits in the field. */
export function hasSecondThought(): boolean {
  const turns = queuedHeardTexts.filter((text) => !isSecondThought(text));
  const isHeard = turns.length < queuedHeardTexts.length;
  queuedHeardTexts = turns;
  return isHeard || isSecondThought(parts.input.value);
}

export function hush(): void {
  queuedHeardTexts = [];
  stopListening();
  cancelIxoSpeech();
  startListening();
}
