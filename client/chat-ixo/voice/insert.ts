import { field, write } from '../box.ts';
import { joined } from '../rules/spoken.ts';

/** After what is written there. */
export function insert(words: string): void {
  if (words.trim()) write(joined(field().value, words));
}
