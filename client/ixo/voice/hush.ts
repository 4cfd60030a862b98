// Ends what he says and what he has heard but not answered. He listens on where he did.

import { parts } from '../parts.ts';
import { isSecondThought } from '../rules/relay.ts';
import { startListening, stopListening, takeUnfinished } from './listening.ts';
import { cancelIxoSpeech } from './speech.ts';

let queuedHeardTexts: string[] = [];

export const keepHeard = (text: string): unknown => queuedHeardTexts.push(text);
export const nextHeard = (): string | undefined => queuedHeardTexts.shift();

/**
 * Was an order taken back or corrected while he was at it? What was heard so is no turn of its own. Behind another order it stays, for it
 * takes back that one, too. What is typed meanwhile waits in the field.
 */
export function secondThought(): { heard: string } | undefined {
  const said = [...queuedHeardTexts, takeUnfinished(), ''];
  const heard = said.slice(
    0,
    said.findIndex((text) => !isSecondThought(text)),
  );
  queuedHeardTexts = queuedHeardTexts.slice(heard.length);
  return [parts.input.value, ...said].some(isSecondThought) ? { heard: heard.join(', ') } : undefined;
}

export function hush(): void {
  queuedHeardTexts = [];
  takeUnfinished();
  stopListening();
  cancelIxoSpeech();
  startListening();
}
