// Who signs, signs with a block on the page. So the list of signatures is read from the pages whenever these were replaced.
import { letterPages, placedOnPage } from '../pages/pages.ts';
import type { LetterSignatureEvent } from '../rules/records.ts';
import { state } from '../state.ts';

export const MOST_SIGNATURES = 2;

/** A block of an earlier release has no time of its own and takes `otherwise`. */
export function collectLetterSignatures(otherwise = new Date().toISOString()): void {
  const found: LetterSignatureEvent[] = [];
  for (const { dataset } of letterPages().flatMap(placedOnPage)) {
    const id = dataset.signatureEventId;
    if (!id || found.some((event) => event.id === id)) continue;
    dataset.signedAt ??= otherwise;
    found.push({ id, signedAt: dataset.signedAt });
  }
  state.letterSignatureEvents = found.sort((one, other) => one.signedAt.localeCompare(other.signedAt)).slice(0, MOST_SIGNATURES);
}
