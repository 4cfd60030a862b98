// Ends what he says and what he has heard but not answered. He listens on where he did.

import { startListening, stopListening } from './listening.ts';
import { cancelIxoSpeech } from './speech.ts';

let queuedHeardTexts: string[] = [];

export const keepHeard = (text: string): unknown => queuedHeardTexts.push(text);
export const nextHeard = (): string | undefined => queuedHeardTexts.shift();

export function hush(): void {
  queuedHeardTexts = [];
  stopListening();
  cancelIxoSpeech();
  startListening();
}
