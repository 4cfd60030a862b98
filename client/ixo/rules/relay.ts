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

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

/** Did the person name them, by first name perhaps, in what they wrote themselves? */
export function wasAskedFor(recipientName: string, messages: readonly IxoTurn[]): boolean {
  const own = new Set(messages.flatMap(({ content }) => wordsOf(content)));
  return wordsOf(recipientName).some((word) => own.has(word));
}
