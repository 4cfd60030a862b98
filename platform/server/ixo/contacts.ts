// Help in the address book, by plain rules: finding somebody, a new card, and what is said about them.
import type { ContactAction } from '#contacts/rules/assistant.ts';
import type { IxoCommandReply, IxoTurn } from '#ixo/rules/records.ts';
import { type ListedContact, listedContacts } from './listed.ts';

const HELP = 'Ask me to “find Huber”, to “add Ann Lee”, or tell me “her number is +43 1 234”. Say “save” when the card is right.';

const FIELDS: readonly [field: string, said: RegExp][] = [
  ['email', /(?<![^\s@<>,])([^\s@<>,]+@[^\s@<>,]+\.[^\s@<>,.]+)/],
  ['mobilePhone', /(?:(?:number|phone|mobile|call)\D{0,60}?|(?=\+)|(?<![\w@.])(?=0\d))(\+?\d[\d ()/.-]{4,}\d)/i],
  ['organization', /works? (?:at|for) (.+?)[.!]?$/i],
  ['city', /lives? in (.+?)[.!]?$/i],
  ['notes', /^note:? (.+)$/is],
];

const FILLED = 'I fill that in.';
const fill = (fields: Record<string, string>): IxoCommandReply => ({
  reply: FILLED,
  contactAction: { tool: 'fill_fields', fields },
});

const said = (words: string): Record<string, string> =>
  Object.fromEntries(
    FIELDS.flatMap(([field, pattern]) => {
      const value = pattern.exec(words)?.[1]?.trim();
      return value ? [[field, value]] : [];
    }),
  );

/** A name, and after a comma what else is known. */
function person(words: string): Record<string, string> {
  const [name = '', ...more] = words.split(',');
  const [firstName = '', ...others] = name.trim().split(/\s+/);
  return { firstName, lastName: others.join(' '), ...said(more.join(',')) };
}

const open = ({ id, name }: ListedContact): IxoCommandReply => ({
  reply: `I open ${name.replace(/ [(<].*$/, '')}.`,
  contactAction: { tool: 'select_contact', contactId: id },
});

const ADDING = /^(?:please )?(?:add|new|create)(?: a| an)?(?: new)?(?: contact| person)?(?: (?:called|named))?\b[ :]*(.*?)[.!]?$/i;

/** "Change the phone of Ann Lee to …", "Change Ann Lee's phone". */
const CHANGING =
  /^(?:please )?(?:change|set|update|correct) (?:(?:the )?([a-z -]+?) (?:of|for) (.+?)|(.+?)['’]s ([a-z -]+?))(?: to (.+?))?[.!?]?$/i;
const CHANGED: readonly [field: string, called: RegExp][] = [
  ['mobilePhone', /phone|mobile|number/i],
  ['email', /mail/i],
  ['organization', /company|firm|organi[sz]ation/i],
  ['jobTitle', /job|title/i],
  ['city', /city|town/i],
  ['street', /street/i],
  ['companyWebsite', /web/i],
  ['birthday', /birth/i],
  ['notes', /note/i],
];

function changeOf(words: string): { who: string; fields: Record<string, string> } | undefined {
  const [, what, of, whose, which, value] = CHANGING.exec(words.trim()) ?? [];
  const field = CHANGED.find(([, called]) => called.test(what ?? which ?? ''))?.[0];
  return field ? { who: (of ?? whose)!, fields: value ? { [field]: value } : {} } : undefined;
}

/** What was asked for before the card was open, if it is this person's. */
function waitingChange(message: string, history: readonly IxoTurn[]): Record<string, string> | undefined {
  const opened = /^Opened (.+)\. What would you like to change\?$/s.exec(message)?.[1];
  const asked = history.findLastIndex(({ role, content }) => role === 'user' && !!changeOf(content));
  const isDone = history.slice(asked).some(({ content }) => content === FILLED);
  const { who, fields } = changeOf(history[asked]?.content ?? '') ?? { who: '', fields: {} };
  return opened?.toLowerCase().includes(who.toLowerCase()) && !isDone && Object.keys(fields).length > 0 ? fields : undefined;
}

const lastAsked = (history: readonly IxoTurn[]): string => history.findLast(({ role }) => role === 'user')?.content.trim() ?? '';

/** What the page reports of an action; most of it is also what the person should hear. */
function afterAction(message: string, history: readonly IxoTurn[]): IxoCommandReply | undefined {
  // The name was given before there was a card for it.
  const named = message.startsWith("Great, what's ") && ADDING.exec(lastAsked(history))?.[1];
  if (named) return fill(person(named));
  if (message.startsWith("Here's what I found for ")) {
    const found = listedContacts(message);
    if (found.length === 1) return open(found[0]!);
    return { reply: `I found ${found.map(({ name }) => name).join(', ')}. Which one would you like to open?` };
  }
  const change = waitingChange(message, history);
  if (change) return fill(change);
  if (/^(?:Opened |Great, what's |Filled that in|Saved - |There's no contact open|I couldn't )/.test(message)) return { reply: message };
}

export function contactAnswer(message: string, history: readonly IxoTurn[]): IxoCommandReply {
  const told = afterAction(message, history);
  if (told) return told;
  const does = (reply: string, contactAction: ContactAction): IxoCommandReply => ({ reply, contactAction });
  const words = message.trim();
  const query = /^(?:please )?(?:find|search(?: for)?|open|show(?: me)?|look for|who is) (.+?)[.!?]?$/i.exec(words)?.[1];
  const change = changeOf(words);
  if (change) return does(`I look for ${change.who}.`, { tool: 'search_contacts', query: change.who });
  if (query) return does(`I look for ${query}.`, { tool: 'search_contacts', query });
  if (/^(?:please )?save\b/i.test(words)) return does('I save it.', { tool: 'save_contact' });
  if (ADDING.test(words)) return does('A new contact.', { tool: 'start_new_contact' });

  const before = history.findLast(({ role }) => role === 'assistant')?.content ?? '';
  if (before.startsWith("Great, what's their name")) return fill(person(words));
  const fields = said(words);
  if (Object.keys(fields).length > 0) return fill(fields);
  const offered = listedContacts(history.findLast(({ content }) => content.startsWith("Here's what I found for "))?.content ?? '');
  const meant = offered.find(({ name }) => name.toLowerCase().includes(words.toLowerCase()));
  return meant ? open(meant) : { reply: HELP };
}
