// What the letter tells the assistant after it did something for him, and whom he may mean.
import type { StoredContact } from '#contacts/rules/contact.ts';

/** What the assistant may ask of the letter. */
export type LetterAction =
  | { tool: 'search_recipients'; query?: string }
  | { tool: 'select_recipient'; contactId?: string }
  | { tool: 'draft_content'; instructions?: string }
  | { tool: 'finalize' }
  | { tool: 'distribute'; channel?: string }
  | { tool: 'request_countersignature'; recipientName?: string; recipientAddress?: string };

const LONGEST_SUMMARY = 1500;

export function searchSummary(matches: readonly StoredContact[], query = ''): { text: string; offered: string[] } {
  if (matches.length === 0)
    return {
      text: `I couldn't find anyone matching "${query}" in your contacts. Try a different name, or tell me their details directly.`,
      offered: [],
    };
  let summary = '';
  const offered: string[] = [];
  for (const { id, name, organization, email } of matches) {
    const entry = `${name}${organization && ` (${organization})`}${email && ` <${email}>`} [contactId: ${id}]`;
    const longer = summary ? `${summary}, ${entry}` : entry;
    if (longer.length > LONGEST_SUMMARY) break;
    summary = longer;
    offered.push(id);
  }
  const left = matches.length - offered.length;
  if (left > 0) summary += `${summary && ', and '}${left} more - ask to narrow the search if the right one isn't shown`;
  return {
    text: `Here's what I found for "${query}": ${summary}. Which one would you like to use? When you pick one, use its exact contactId.`,
    offered,
  };
}

interface Member {
  id: string;
  name: string;
  address: string;
}

/** Who is meant by a name, or the question that tells them apart. */
export function memberMeant(members: readonly Member[], name = '', address = ''): Member | string {
  const same = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();
  let meant = members.filter((member) => same(member.name, name));
  const exact = address ? meant.filter((member) => same(member.address, address)) : [];
  if (meant.length > 1 && exact.length > 0) meant = exact;
  const [only, ...others] = meant;
  if (!only) return `I couldn't find "${name}" among your team - could you give me their exact name?`;
  if (others.length === 0) return only;
  const choices = meant.map((member) => `${member.name} (${member.address})`).join(', ');
  return `More than one person on your team is named "${name}" - which one did you mean: ${choices}?`;
}
