// What the member's own accounts show and offer.
import { localFormat } from '#page/rules/local-format.ts';
import type { BankAccount } from './records.ts';

export const activeOf = (accounts: readonly BankAccount[]): BankAccount[] => accounts.filter(({ status }) => status === 'active');

const date = localFormat('en-GB', { day: 'numeric', month: 'short', year: 'numeric' });

export const identifyDate = (time: string): string => date.format(new Date(time));

/** What a person whose account somebody else opened still has to do; nothing when that is done. */
export function identifyNote(accounts: readonly BankAccount[]): string {
  const waiting = accounts.filter(({ sponsoredBy, identified }) => sponsoredBy && !identified);
  if (!waiting.length) return '';
  if (waiting.some(({ status }) => status === 'blocked'))
    return 'Your account is blocked until you identify yourself in your Vadozud Evereravo.';
  const [earliest = ''] = waiting.map(({ identifyBy = '' }) => identifyBy).sort();
  return `Identify yourself in your Vadozud Evereravo by ${identifyDate(earliest)}, or the account is blocked.`;
}
