// To whom a word is passed on, and whether the person ordered it.
import type { IxoMessengerAction, IxoTurn } from './records.ts';

const same = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu) ?? [];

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

const ORDER = new RegExp(
  `^(?:(?:(?:hey|hallo|hello|ciao|hola|bonjour|olá) )?ixo )?(?:(?:please|bitte|per favore|por favor|s il te plaît|s il vous plaît) )?(?:${[
    'tell|ask|message|text|inform|write(?: to)?|say to|let',
    'sage?|frage?|schreibe?(?: an)?|informiere',
    'dì a|di a|dille|digli|scrivi a|chiedi a|informa',
    'dis à|dites à|écris à|écrivez à|demande à|informe',
    'dile a|escribe a|pregunta a|diz a|diga a|escreve a|pergunta a|avisa a',
  ].join('|')})$`,
);
const LINK = /^(?:that|know|to|know that|dass|daß|bitte|che|que)?$/;

/**
 * Is the whole sentence an order to tell that person exactly this? Whatever else an answer wants to send, it may have from a mail, a
 * draft or a file, or the person only asks about it.
 */
export function isOrdered({ recipientName, message }: IxoMessengerAction, said: string): boolean {
  if (/^\s*["“”„«»‘']/.test(said) || /[?؟？]\s*$/.test(said)) return false;
  const [words, told, name] = [wordsOf(said), wordsOf(message), wordsOf(recipientName)];
  const end = words.length - told.length;
  const from = words.indexOf(name[0]!);
  if (told.length === 0 || from < 0 || words.slice(end).join(' ') !== told.join(' ')) return false;
  let to = from;
  while (to < end && words[to] === name[to - from]) to++;
  const order = words.slice(0, from).join(' ');
  const link = words.slice(to, end).join(' ');
  if (to === from || !ORDER.test(order) || !LINK.test(link) || (order.endsWith('let') && !link.startsWith('know'))) return false;
  // "Tell Marta Huber …": what follows a first name may be the rest of it.
  const isWholeName = name.length > 1 && to - from === name.length;
  const last = words[to - 1]!;
  return isWholeName || link !== '' || !/^\s+\p{Lu}\p{Ll}/u.test(said.slice(said.toLowerCase().indexOf(last) + last.length));
}
