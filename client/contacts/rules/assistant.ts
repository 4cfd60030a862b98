// What the assistant can do in the address book, and how he is told what came of it.
import { isOrderTo, isPlainYes } from '#ixo/rules/orders.ts';
import { isTakenBack, wordsOf } from '#ixo/rules/taken-back.ts';

export type ContactAction =
  | { tool: 'search_contacts'; query?: string }
  | { tool: 'select_contact'; contactId: string }
  | { tool: 'start_new_contact' }
  | { tool: 'fill_fields'; fields: Readonly<Record<string, string>> }
  | { tool: 'save_contact' };

const ASKS = /^(?:does|do|did|is|are|was|has|have|can|could|would|should|who|whose|what|where|when|why|how|which)\b/i;
const DENIES = /^\W*["“„«‘]|\b(?:not|never|no|nothing|without)\b|n['’]t\b/i;

/** "My number is …" is about nobody's card, and "I will ask for her number" tells none. */
const ABOUT_ME = /^(?:my|our|call me|i(?:['’]ll| will| must| should| want)) /i;

/** Did somebody tell him this? What they only ask, deny, quote or take back fills no card. */
export const isTold = (said: string): boolean =>
  ![/[?؟？]/, ASKS, DENIES, ABOUT_ME].some((known) => known.test(said.trim())) && !isTakenBack(wordsOf(said).join(' '));

export const SHALL_SAVE = 'Shall I save the card?';
export const SHALL_FILL = 'Shall I write that into the card?';

/** May he do this at the person's own last words? */
export function isContactActionOrdered({ tool }: ContactAction, said: string, question: string): boolean {
  if (tool === 'save_contact') return isOrderTo('save', said) || (question === SHALL_SAVE && isPlainYes(said));
  return tool !== 'fill_fields' || isTold(said) || (question === SHALL_FILL && isPlainYes(said));
}

interface Found {
  id: string;
  name: string;
  organization?: string;
  email?: string;
}

const LONGEST_SUMMARY = 1500;

/** Tells whom a search found. Only those whose ids are told can be opened afterwards. */
export function searchOutcome(query: string, matches: readonly Found[]): { ids: string[]; words: string } {
  if (matches.length === 0)
    return { ids: [], words: `I couldn't find anyone matching "${query}" in your contacts. Want me to start a new one instead?` };
  const ids: string[] = [];
  let summary = '';
  for (const { id, name, organization, email } of matches) {
    const one = `${name}${organization ? ` (${organization})` : ''}${email ? ` <${email}>` : ''} [contactId: ${id}]`;
    const longer = summary ? `${summary}, ${one}` : one;
    if (longer.length > LONGEST_SUMMARY) break;
    summary = longer;
    ids.push(id);
  }
  const left = matches.length - ids.length;
  if (left > 0) summary += `${summary && ', and '}${left} more - ask to narrow the search if the right one isn't shown`;
  return {
    ids,
    words: `Here's what I found for "${query}": ${summary}. Which one would you like to open? When you pick one, use its exact contactId.`,
  };
}
