// Accounts that somebody opened for another person. Until that person has registered nobody uses the account, and they have to identify
// themselves in time.
import { accountRef } from '#bank/rules/book.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { kycStatus } from '../identity-check/store.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { accountById, accountsOf, isClosed } from './accounts.ts';
import { book, bookings, freeOn } from './book.ts';
import { blockLaterOnes } from './customers/blocks.ts';

/** `awaited` is the address of a person who is still to register; the sponsor stands for them meanwhile, without using the account. */
export const sponsorshipTables = `
  alter table bank_accounts add column awaited text not null default '' collate nocase;
  create index bank_accounts_awaited on bank_accounts (awaited) where awaited <> '';
  create table bank_sponsorships (
    account text primary key references bank_accounts, sponsor text not null references people on delete cascade, relation text not null,
    email text not null, is_managed integer not null, identify_by integer not null, is_shut integer not null default 0);
  create index bank_sponsorships_of_sponsor on bank_sponsorships (sponsor);`;

export interface Sponsorship {
  account: string;
  sponsor: string;
  relation: string;
  /** Of whoever the account is for. */
  email: string;
  /** The sponsor runs it themselves. */
  is_managed: number;
  identify_by: number;
  /** Blocked because nobody identified themselves in time. */
  is_shut: number;
}

const DAYS_TO_IDENTIFY = 30;
const DAY_MS = 86_400_000;

export function keepSponsorship(
  database: Database,
  one: Pick<Sponsorship, 'account' | 'sponsor' | 'relation' | 'email'>,
  isManaged: boolean,
): void {
  const until = Date.now() + DAYS_TO_IDENTIFY * DAY_MS;
  run(
    database,
    'insert into bank_sponsorships (account, sponsor, relation, email, is_managed, identify_by) values (?, ?, ?, ?, ?, ?)',
    ...[one.account, one.sponsor, one.relation, one.email, isManaged ? 1 : 0, until],
  );
}

export const sponsorships = (database: Database): Map<string, Sponsorship> =>
  new Map(rows<Sponsorship>(database, 'select * from bank_sponsorships').map((one) => [one.account, one]));

export const sponsorshipOf = (database: Database, account: string): Sponsorship | undefined =>
  row(database, 'select * from bank_sponsorships where account = ?', account);

const isIdentified = (database: Database, person: string): boolean => kycStatus(database, person).state === 'operative';

/** Whoever was given an account, and has none but that and those that they opened beside it as its sponsor, has to say first who they are. */
export function isUnidentified(database: Database, person: string): boolean {
  const known = accountsOf(database, person).map(({ id }) => sponsorshipOf(database, id));
  return known.some((one) => one && !one.is_managed) && known.every(Boolean) && !isIdentified(database, person);
}

export function refuseUnidentified(database: Database, person: string, beforeWhat: string): void {
  if (isUnidentified(database, person)) refuse(403, `Identify yourself ${beforeWhat}`);
}

/** What the holder and staff learn of it. */
export function shownSponsorship(database: Database, one: Sponsorship, holder: string, awaited: string) {
  const sponsoredBy = { name: personById(database, one.sponsor)?.name ?? 'a former member', relation: one.relation };
  const identified = !!one.is_managed || (!awaited && isIdentified(database, holder));
  return {
    sponsoredBy,
    identified,
    identifyBy: new Date(one.identify_by).toISOString(),
    ...(one.is_managed && { managed: true as const }),
  };
}

/** The account passes to the person for whom it was opened. */
export function handOver(database: Database, { id, email }: { id: string; email: string }): void {
  run(database, `update bank_accounts set holder = ?, awaited = '' where awaited = ?`, id, email);
  blockLaterOnes(database, id);
}

/** What waits for somebody who is a member by now passes to them. */
export function handOverToMembers(database: Database): void {
  for (const { awaited } of rows<{ awaited: string }>(database, `select distinct awaited from bank_accounts where awaited <> ''`)) {
    const member = memberBehind(database, awaited);
    if (member) inOneStep(database, () => handOver(database, { id: member.id, email: awaited }));
  }
}

/** What lies on an account for which nobody came goes back where it came from, the last payment first. */
function giveBack(database: Database, id: string): void {
  const account = accountById(database, id)!;
  const own = accountRef(id);
  let left = freeOn(database, account);
  const payments = bookings(database, 'credit = ?', own).filter(
    // Whoever paid may have left: then it stays for the person.
    ({ reversal, reversed, debit }) => !reversal && !reversed && !isClosed(database, debit.replace(/^acc:/, '')),
  );
  const entries = payments.reverse().flatMap(({ debit, amount, currency }) => {
    const back = Math.min(left, amount);
    left -= back;
    const words = { text: 'Sponsor funding returned', reference: account.number };
    return back > 0 ? { debit: own, credit: debit, amount: back, currency, ...words } : [];
  });
  if (entries.length) book(database, entries, { as: 'staff', by: 'bank' });
}

/** Blocks the accounts of those who did not identify themselves in time, and frees them once they have. */
export function shutUnidentified(database: Database, at = Date.now()): void {
  // They were told a day, and have the whole of it wherever they live.
  const now = at - DAY_MS;
  const unclaimed = rows<{ account: string }>(
    database,
    `select account from bank_sponsorships join bank_accounts on id = account where awaited <> '' and identify_by < ?`,
    now,
  );
  for (const { account } of unclaimed) giveBack(database, account);
  const due = rows<Sponsorship & { holder: string; awaited: string; status: string }>(
    database,
    `select bank_sponsorships.*, holder, awaited, status from bank_sponsorships join bank_accounts on id = account
     where is_managed = 0 and (is_shut = 1 or (identify_by < ? and status = 'active'))`,
    now,
  );
  for (const { account, holder, awaited, is_shut } of due) {
    const isKnown = !awaited && isIdentified(database, holder);
    if (isKnown !== !!is_shut) continue;
    inOneStep(database, () => {
      run(database, 'update bank_accounts set status = ? where id = ?', isKnown ? 'active' : 'blocked', account);
      run(database, 'update bank_sponsorships set is_shut = ? where account = ?', isKnown ? 0 : 1, account);
      blockLaterOnes(database, holder);
    });
  }
}
