// To whom a word is passed on.
import type { IxoMessengerAction, IxoTurn } from './records.ts';

const same = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** Everybody of exactly this name; an address chooses among them where it fits one. */
export function namesakes<User extends { name: string; address: string }>(
  users: readonly User[],
  { recipientName, recipientAddress }: IxoMessengerAction,
): User[] {
  const named = users.filter(({ name }) => same(name, recipientName));
  const chosen = recipientAddress ? named.filter(({ address }) => same(address, recipientAddress)) : [];
  return named.length > 1 && chosen.length > 0 ? chosen : named;
}

const WHICH_ONE = /^More than one person on your team is named "(.+?)" - which one/;

/** His question when several people have the name that was said. */
export const askWhichOne = (name: string, users: readonly { name: string; address: string }[]): string =>
  `More than one person on your team is named "${name}" - which one did you mean: ${users.map((user) => `${user.name} (${user.address})`).join(', ')}?`;

/** The name that he asked about last, when his last words were that question. */
export const askedWhichOne = (history: readonly IxoTurn[]): string | undefined =>
  WHICH_ONE.exec(history.findLast(({ role }) => role === 'assistant')?.content ?? '')?.[1];

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu) ?? [];

/**
 * Did the person say both themselves, whom to tell, by first name perhaps, and every word of the message? Whatever else an answer
 * wants to send, it may have from a mail, a draft or a file. `before` is the conversation up to what was said now.
 */
export function wasDictated({ recipientName, message }: IxoMessengerAction, said: string, before: readonly IxoTurn[]): boolean {
  // "The one in Vienna" goes with the request that made him ask.
  const request = askedWhichOne(before) ? before.findLast(({ role }) => role === 'user')?.content : undefined;
  const told = wordsOf(message).join(' ');
  return [said, request ?? ''].some((own) => {
    const words = wordsOf(own);
    return told !== '' && ` ${words.join(' ')} `.includes(` ${told} `) && wordsOf(recipientName).some((word) => words.includes(word));
  });
}
