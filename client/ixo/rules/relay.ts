// To whom a word is passed on, and whether the person ordered it.

import { spokenLanguage } from './message-language.ts';
import { forbidsSending } from './orders.ts';
import type { IxoMessengerAction, IxoTurn } from './records.ts';
import { isDoubted, isMeant, namesAnother, wordsOf } from './taken-back.ts';

const same = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

interface Named {
  name: string;
  address: string;
}

/**
 * Whom the person means. Everybody of exactly the name that was said; a first name alone means somebody they have written with, since
 * anybody may call themselves so. An address chooses among several.
 */
export function meantBy<User extends Named>(
  users: readonly User[],
  { recipientName, recipientAddress }: IxoMessengerAction,
  said: string,
  hasWrittenTo: (user: User) => boolean,
): User[] {
  const own = wordsOf(said);
  const name = wordsOf(recipientName);
  const isFirstNameAlone = name.length < 2 || (own.includes(name[0]!) && !name.every((word) => own.includes(word)));
  const named = users.filter((user) =>
    isFirstNameAlone ? wordsOf(user.name)[0] === name[0] && hasWrittenTo(user) : same(user.name, recipientName),
  );
  const chosen = recipientAddress ? named.filter(({ address }) => same(address, recipientAddress)) : [];
  return named.length > 1 && chosen.length > 0 ? chosen : named;
}

const WHICH_ONE = /^More than one person on your team is named "([^"]+)" - which one/;
const WHO = /^I couldn't find "([^"]+)" on your team - could you give me their exact name\?$/;

/** His question when several people have the name that was said. */
export const askWhichOne = (name: string, users: readonly Named[]): string =>
  `More than one person on your team is named "${name}" - which one did you mean: ${users.map((user) => `${user.name} (${user.address})`).join(', ')}?`;

/** His question when nobody has it. */
export const askWho = (name: string): string => `I couldn't find "${name}" on your team - could you give me their exact name?`;

/** The question about a name that were his last words, and what the person had asked for. */
export function askedForName(history: readonly IxoTurn[]): { question: string; request: string } | undefined {
  const question = history.findLast(({ role }) => role === 'assistant')?.content ?? '';
  const request = history.findLast(({ role }) => role === 'user')?.content;
  return request !== undefined && (WHICH_ONE.test(question) || WHO.test(question)) ? { question, request } : undefined;
}

/** How people tell him to tell somebody something. */
const ORDERS: readonly [language: string, orders: string][] = [
  ['en', 'tell|ask|message|text|inform|write(?: to)?|say to|let'],
  ['de', 'sage?|frage?|schreibe?(?: an)?|informiere'],
  ['it', 'dì a|di a|scrivi a|chiedi a|informa'],
  ['fr', 'dis à|dites à|écris à|écrivez à|demande à|informe'],
  ['es', 'dile a|escríbele a|pregúntale a|avisa a'],
  // "Diz a Marta que …" tells what Marta says.
  ['pt', '(?:diz|diga|escreve|escreva|pergunta|pergunte) (?:à|ao)|diga a|avise a'],
];
const POLITELY =
  '(?:(?:(?:hey|hallo|hello|ciao|hola|bonjour|olá) )?ixo )?(?:(?:please|bitte|per favore|por favor|s il te plaît|s il vous plaît) )?';
const languageOfOrder = (words: string): string | undefined =>
  ORDERS.find(([, orders]) => new RegExp(`^${POLITELY}(?:${orders})$`).test(words))?.[0];
/** Also one that is only half typed. "Let me see it first" tells nobody anything. */
const ORDER_TO_TELL = new RegExp(`^${POLITELY}(?!(?:let|ask)(?: me\\b|$))(?:${ORDERS.map(([, orders]) => orders).join('|')})(?: |$)`);
const LINK = /^(?:(?:know )?that|to|dass|daß|che|que)$/;

/** Without a "that", these words begin what is told. Others may belong to the name, or say when, of what, and to whom else. */
const BEGINNING =
  /^(?:i|we|he|she|it|they|you|there|hi|hello|thanks|thank you|sorry|please(?= [^ ])|yes|happy|congratulations|good (?:morning|evening|night|luck)|nobody|everybody|everything|ich|wir|er|sie|es|hallo|danke)(?: |$)/;
/** "When he comes", "and Jonas that …". */
const NO_BEGINNING = /^(?:what|who|where|when|why|how|which|whether|if|about|and|or|was|wer|wo|wann|warum|wie|ob|und|oder) /;
const THING =
  /^(?:(?:the|my|our|his|her|their|der|die|das|mein|meine|unser|unsere|sein|seine) .*|[^ ]+) (?:(?:is|are|was|were|has|have|had|does|did|must|should|could|would)n?|will|won|can|ist|sind|war|hat|haben|wird|kann|muss) /;

/** "Tell Marta that I am late" in its parts: the order, the name, what links them to the words, and these. */
function partsOf(text: string, { recipientName, message }: IxoMessengerAction) {
  const [words, told, name] = [wordsOf(text), wordsOf(message), wordsOf(recipientName)];
  const end = words.length - told.length;
  const from = words.indexOf(name[0]!);
  if (told.length === 0 || from < 0 || words.slice(end).join(' ') !== told.join(' ')) return undefined;
  let to = from;
  while (to < end && words[to] === name[to - from]) to++;
  if (to === from) return undefined;
  const joined = (start: number, stop: number): string => words.slice(start, stop).join(' ');
  return { order: joined(0, from), name: joined(from, to), link: joined(to, end), told: joined(end, words.length) };
}

/**
 * Is the whole sentence an order to tell that person exactly this? Whatever else an answer wants to send, it may have from a mail, a
 * draft or a file, or the person only asks about it, or hasn't finished. To be asked once too often costs a yes.
 */
export function isOrdered(action: IxoMessengerAction, said: string): boolean {
  const text = said.trim().replace(/(:\s*)["„“«]([^"„“”«»]+)["“”»]$/, '$1$2');
  if (!/^\p{L}/u.test(text) || /["„“«”»?؟？¿]|(?:[,;:…–—-]|\.\.)$/.test(text) || namesAnother(text)) return false;
  const parts = partsOf(text, action);
  const language = parts && languageOfOrder(parts.order);
  if (!language) return false;
  const { order, name, link, told } = parts;
  if (order.endsWith('let') && !link.startsWith('know')) return false;
  // "Tell Marta ich komme später".
  const languageTold = language === 'en' ? spokenLanguage(action.message, language) : language;
  if (!isMeant(link === 'to' ? told : `that ${told}`, languageTold)) return false;
  return LINK.test(link) || (/^(?:know|bitte)?$/.test(link) && beginsBehind(name, text, told));
}

/** Without a "that": is it plain that the words behind the name are told, and are no part of it? */
function beginsBehind(name: string, text: string, told: string): boolean {
  if (NO_BEGINNING.test(told)) return false;
  const sign = new RegExp(`^[^:,]*${name.split(' ').at(-1)}\\s*([:,])`, 'i').exec(text)?.[1];
  // A comma also stands between several people: "tell Marta, Jonas and Otto that …".
  const isSetApart = sign === ':' || (sign === ',' && !/ (?:and|that|und|dass) /.test(told));
  return isSetApart || BEGINNING.test(told) || THING.test(told);
}

/** Said by itself after an order, "no wait" and "if he pays" belong to that. "Tell Jonas too" and "what's on today" are turns of their own. */
export function isSecondThought(said: string): boolean {
  // "Also sag es nicht" is German.
  const words = wordsOf(said)
    .join(' ')
    .replace(/^(?:(?:and|also(?! sag)|then|und|sorry|i|ich) )+/, '');
  if (forbidsSending(said) || /^(?:if|unless|wenn|falls)(?: |$)/.test(words)) return true;
  return !ORDER_TO_TELL.test(words) && isDoubted(`that ${words}`, spokenLanguage(said));
}

/** Does the answer to his question only name somebody? "Not Marta Abel" does not. */
export function isOnlyNamed({ recipientName, recipientAddress = '' }: IxoMessengerAction, answer: string): boolean {
  const known = [...wordsOf(recipientName), ...wordsOf(recipientAddress), 'please', 'bitte'];
  return !/[?؟？]/.test(answer) && wordsOf(answer).every((word) => known.includes(word));
}
