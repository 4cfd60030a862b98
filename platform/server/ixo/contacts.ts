// Help in the address book, by plain rules: finding somebody, a new card, and what is said about them.
import { type ContactAction, isContactActionOrdered, isTold } from '#contacts/rules/assistant.ts';
import type { IxoCommandReply, IxoTurn } from '#ixo/rules/records.ts';
import { wordsOf } from '#ixo/rules/taken-back.ts';
import { type ListedContact, listedContacts, meantAmong } from './listed.ts';

const HELP = 'Ask me to “find Huber”, to “add Ann Lee”, or tell me “her number is +43 1 234”. Say “save” when the card is right.';

const FIELDS: readonly [field: string, said: RegExp][] = [
  ['email', /(?<![^\s@<>,])([^\s@<>,]+@[^\s@<>,]+\.[^\s@<>,.]+)/],
  ['mobilePhone', /(?:(?:number|phone|mobile|call)\D{0,60}?|(?=\+)|(?<![\w@.])(?=0\d))(\+?\d[\d ()/.-]{4,}\d)/i],
  ['organization', /works? (?:at|for) (.+?)[.!]?$/i],
  ['city', /lives? in (.+?)[.!]?$/i],
  ['notes', /^(?:add )?(?:a )?note:? (.+)$/is],
];

const FILLED = 'I fill that in.';
const fill = (fields: Record<string, string>): IxoCommandReply => ({
  reply: FILLED,
  contactAction: { tool: 'fill_fields', fields },
});

/** Which number is which, he knows of mobile ones alone. */
const OTHER_NUMBER =
  /\b(?:work|home|office|business|private|fax|landline)(?: (?:phone|number|telephone|line))?\b(?=.*(?:\d|number|phone|line))/i;
const NOT_MINE = 'I fill in mobile numbers. A home or work number is yours to enter: it stands in the card under “Phone”.';

const said = (words: string): Record<string, string> =>
  Object.fromEntries(
    FIELDS.flatMap(([field, pattern]) => {
      if (field === 'mobilePhone' && OTHER_NUMBER.test(words)) return [];
      const value = pattern.exec(words)?.[1]?.trim();
      return value ? [[field, value]] : [];
    }),
  );

/** A name, and after a comma what else is known. */
function person(words: string): Record<string, string> {
  const [name = '', ...more] = words
    .replace(/^(?:(?:her|his|their|the) (?:full )?name(?:['’]s| is)|(?:it|she|he)(?:['’]s| is)(?: called)?|(?:they are )?called) /i, '')
    .split(',');
  const [firstName = '', ...others] = name.trim().split(/\s+/);
  return { firstName, lastName: others.join(' '), ...said(more.join(',')) };
}

const open = ({ id, name }: ListedContact): IxoCommandReply => ({
  reply: `I open ${name.replace(/ [(<].*$/, '')}.`,
  contactAction: { tool: 'select_contact', contactId: id },
});

const whichOf = (found: readonly ListedContact[]): string =>
  `I found ${found.map(({ name }) => name).join(', ')}. Which one would you like to open?`;

const ADDING =
  /^(?:please )?(?:add|new|create)(?! (?:that|(?:her|his|their|the|an?) (?:new )?(?:number|phone|mobile|e-?mail|address|city|company|note|birthday))\b)(?: a| an)?(?: new)?(?: contact| person)?(?: (?:called|named))?\b[ :]*(.*?)[.!]?$/i;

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
  if (!field) return undefined;
  return { who: (of ?? whose)!, fields: value && !OTHER_NUMBER.test(words) ? { [field]: value } : {} };
}

const PRONOUNS = /^(?:he|she|it|they|we|i|you|that|this|there|here|what|who|let|the person|the contact)(?: |$)/i;
const NAMED = [
  /^(.{2,60}?)['’]s? (?:new |mobile |cell |work |home |private |e-?)*(?:number|phone|mobile|mail|address|company|city|job|birthday|website)\b/i,
  /^([\p{L}'’.-]+(?: [\p{L}'’.-]+){0,3}?) (?:now |also )?(?:lives?|works?) (?:in|at|for) /iu,
];
/** "Jonas Weber's number is …" is about him, whoever's card is open. */
function toldOf(words: string): { who: string; fields: Record<string, string> } | undefined {
  const who = NAMED.map((about) => about.exec(words)?.[1]).find(Boolean);
  return who && !PRONOUNS.test(who) ? { who, fields: said(words) } : undefined;
}

const wishOf = (content: string): ReturnType<typeof changeOf> =>
  changeOf(content) ?? (isTold(content) ? toldOf(content.trim()) : undefined);

const holds = (name: string, who: string): boolean => wordsOf(who).every((word) => wordsOf(name).includes(word));

/** Whose card the conversation opened or began last. */
function whoseCard(history: readonly IxoTurn[]): string {
  const at = history.findLastIndex(({ role, content }) => role === 'user' && /^(?:Opened |Great, what's )/.test(content));
  const opened = /^Opened (.+)\. What would you like to change\?$/s.exec(history[at]?.content ?? '')?.[1];
  if (opened || at < 0 || history[at]!.content.startsWith('Opened ')) return opened ?? '';
  const added = ADDING.exec(history.slice(0, at).findLast(({ role }) => role === 'user')?.content ?? '')?.[1];
  return added || (history.slice(at + 1).find(({ role }) => role === 'user')?.content ?? '');
}

/** What was asked for before the card was open, if it is this person's. */
function waitingChange(message: string, history: readonly IxoTurn[]): Record<string, string> | undefined {
  const opened = /^Opened (.+)\. What would you like to change\?$/s.exec(message)?.[1];
  const asked = history.findLastIndex(({ role, content }) => role === 'user' && !!wishOf(content));
  const isDone = history.slice(asked).some(({ content }) => content === FILLED);
  const { who, fields } = wishOf(history[asked]?.content ?? '') ?? { who: '', fields: {} };
  return opened?.toLowerCase().includes(who.toLowerCase()) && !isDone && Object.keys(fields).length > 0 ? fields : undefined;
}

/** What a search found is told to him as a turn too. */
const lastAsked = (history: readonly IxoTurn[]): string =>
  history.findLast(({ role, content }) => role === 'user' && !content.startsWith("Here's what I found for "))?.content.trim() ?? '';

/** What the page reports of an action; most of it is also what the person should hear. */
function afterAction(message: string, history: readonly IxoTurn[]): IxoCommandReply | undefined {
  // The name was given before there was a card for it.
  const named = message.startsWith("Great, what's ") && ADDING.exec(lastAsked(history))?.[1];
  if (named) return fill(person(named));
  if (message.startsWith("Here's what I found for ")) {
    const found = listedContacts(message);
    if (found.length === 1) return open(found[0]!);
    return { reply: whichOf(found) };
  }
  const change = waitingChange(message, history);
  if (change) return fill(change);
  if (message.startsWith('Opened ') && OTHER_NUMBER.test(lastAsked(history))) return { reply: `${message} ${NOT_MINE}` };
  if (/^(?:Opened |Great, what's |Filled that in|Saved - |There's no contact open|I couldn't )/.test(message)) return { reply: message };
}

export function contactAnswer(message: string, history: readonly IxoTurn[]): IxoCommandReply {
  const told = afterAction(message, history);
  if (told) return told;
  const does = (reply: string, contactAction: ContactAction): IxoCommandReply => ({ reply, contactAction });
  const words = message.trim().replace(/^add (?:that )?(?=(?:s?he|they) )/i, '');
  const query = /^(?:please )?(?:find|search(?: for)?|open|show(?: me)?|look for|who is) (.+?)[.!?]?$/i.exec(words)?.[1];
  const question = history.findLast(({ role }) => role === 'assistant')?.content ?? '';
  if (isContactActionOrdered({ tool: 'save_contact' }, words, question)) return does('I save it.', { tool: 'save_contact' });
  const change = isTold(words) ? changeOf(words) : undefined;
  if (change) return does(`I look for ${change.who}.`, { tool: 'search_contacts', query: change.who });
  if (query) return does(`I look for ${query}.`, { tool: 'search_contacts', query });

  const found = history.findLast(({ content }) => content.startsWith("Here's what I found for "))?.content ?? '';
  const [meant, ...others] = meantAmong(listedContacts(found), words, ({ name }) => name.replace(/ <.*$/, ''));
  if (others.length > 0) return { reply: whichOf([meant!, ...others]) };
  if (meant) return open(meant);
  if (!isTold(words)) return { reply: HELP };
  if (ADDING.test(words)) return does('A new contact.', { tool: 'start_new_contact' });
  if (question.startsWith("Great, what's their name")) return fill(person(words));
  const about = toldOf(words);
  if (about && !holds(whoseCard(history), about.who))
    return does(`I look for ${about.who}.`, { tool: 'search_contacts', query: about.who });
  const fields = said(words);
  if (Object.keys(fields).length > 0) return fill(fields);
  return { reply: OTHER_NUMBER.test(words) ? NOT_MINE : HELP };
}
