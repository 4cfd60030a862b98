// Who holds a company's shares. There can be thousands, so they stand in a table of their own, in the order in which they came; the
// company's record keeps how many they are and how much they hold together.

import { companyNumber } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';

/** Share counts have up to 30 digits, more than a number holds: the first and the last fifteen are added up by themselves. */
const summed = (shares: string): string => {
  const [first, last] = [
    `sum(cast(substr(${shares}, 1, length(${shares}) - 15) as integer))`,
    `sum(cast(substr(${shares}, -15) as integer))`,
  ];
  const whole = `printf('%d%015d', ${first} + ${last} / 1000000000000000, ${last} % 1000000000000000)`;
  return `coalesce(nullif(ltrim(${whole}, '0'), ''), '0')`;
};

export const holderTables = [
  `create table company_holders (
     company text not null references companies on delete cascade, place integer not null, id text not null, name text not null,
     email text not null, address text not null, shares text not null, words text not null, primary key (company, place)) without rowid;
   create index company_holders_by_id on company_holders (company, id);
   create index company_holders_by_email on company_holders (email collate nocase);
   insert into company_holders
     select companies.id, key, value ->> 'id', value ->> 'name', coalesce(value ->> 'email', ''), coalesce(value ->> 'address', ''),
       coalesce(nullif(value ->> 'shares', ''), '0'), lower(value ->> 'name' || ' ' || coalesce(value ->> 'email', ''))
     from companies, json_each(record, '$.holders');
   update companies set record = json_set(json_remove(record, '$.holders'),
     '$.held', (select ${summed('shares')} from company_holders where company = companies.id),
     '$.holderCount', (select count(*) from company_holders where company = companies.id));`,
  'alter table company_holders add column gone integer not null default 0;',
];

const FIELDS = 'id, name, email, address, shares';

/** All of them, or those of a list that somebody scrolls through. */
export const holdersOf = (database: Database, company: string, from = 0, most = -1): CompanyHolder[] =>
  rows(
    database,
    `select ${FIELDS} from company_holders where company = ? and not gone order by place limit ? offset ?`,
    company,
    most,
    from,
  );

/** Also who has sold all of theirs. */
export const holdersNamed = (database: Database, company: string, ids: readonly string[]): CompanyHolder[] =>
  rows(
    database,
    `select ${FIELDS} from company_holders where company = ? and id in (select value from json_each(?)) order by place`,
    company,
    JSON.stringify(ids),
  );

/** What a search looks at: the database knows the small letters of no other alphabet. */
const wordsOf = (name: string, email: string): string => searchable(`${name} ${email}`);

/** With the how many-th they are of all who ever were shareholders: their certificate is numbered so. */
export type PlacedHolder = CompanyHolder & { place: number };

/** Some of those whose name or email holds a text, and how many they are. */
export function findHolders(
  database: Database,
  company: string,
  text: string,
  from: number,
  most: number,
): { holders: PlacedHolder[]; count: number } {
  const wanted = searchable(text.trim());
  const found = 'from company_holders as found where company = ?1 and instr(words, ?2) and not gone';
  const { count } = row<{ count: number }>(database, `select count(*) as count ${found}`, company, wanted)!;
  if (!wanted && !row(database, 'select 1 from company_holders where company = ? and gone', company))
    return { holders: holdersOf(database, company, from, most).map((holder, at) => ({ ...holder, place: from + at + 1 })), count };
  const place = '(select count(*) from company_holders as before where before.company = found.company and before.place <= found.place)';
  const holders = rows<PlacedHolder>(
    database,
    `select ${FIELDS}, ${place} as place ${found} order by found.place limit ?3 offset ?4`,
    company,
    wanted,
    most,
    from,
  );
  return { holders, count };
}

export function holderAt(database: Database, company: string, place: number): PlacedHolder | undefined {
  const all = `select ${FIELDS}, gone from company_holders where company = ? order by place limit 1 offset ?`;
  const { gone, ...holder } = (place > 0 && row<CompanyHolder & { gone: number }>(database, all, company, place - 1)) || { gone: 1 };
  return gone ? undefined : { ...(holder as CompanyHolder), place };
}

/** An owner may have entered themselves in their company by name alone. */
const IS_OWNER = `email = '' and name = ?3 collate nocase and company in (select id from companies where owner = ?2)`;

/** The companies of which somebody with these addresses has shares, with how many. */
export function heldBy(database: Database, person: Pick<Person, 'id' | 'name'>, addresses: readonly string[]): Map<string, bigint> {
  const held = new Map<string, bigint>();
  const found = rows<{ company: string; shares: string }>(
    database,
    `select company, shares from company_holders where email collate nocase in (select value from json_each(?1)) and not gone
     union all select company, shares from company_holders where not gone and ${IS_OWNER}`,
    JSON.stringify(addresses),
    person.id,
    person.name,
  );
  for (const { company, shares } of found) held.set(company, (held.get(company) ?? 0n) + BigInt(shares));
  return held;
}

export const hasOthers = (
  database: Database,
  company: string,
  person: Pick<Person, 'id' | 'name'>,
  addresses: readonly string[],
): boolean =>
  !!row(
    database,
    `select 1 from company_holders where company = ?4 and shares <> '0' and not (${IS_OWNER})
       and email collate nocase not in (select value from json_each(?1))`,
    JSON.stringify(addresses),
    person.id,
    person.name,
    company,
  );

/** Where somebody entered themselves by name alone. */
export const heldByName = (database: Database, { id, name }: Pick<Person, 'id' | 'name'>): (CompanyHolder & { company: string })[] =>
  rows(database, `select company, ${FIELDS} from company_holders where not gone and ${IS_OWNER}`, '', id, name);

/** In whichever companies somebody with this address has shares. */
export const holdersAt = (database: Database, email: string): { company: string; id: string }[] =>
  rows(database, 'select company, id from company_holders where email = ? collate nocase and not gone', email);

/** What the company's record says of them. */
export const heldTogether = (database: Database, company: string): { held: string; holderCount: number } =>
  row(
    database,
    `select ${summed('shares')} as held, count(*) as holderCount from company_holders where company = ? and not gone`,
    company,
  )!;

/** Adds holders behind the others, and writes those anew who are there. */
export function putHolders(database: Database, company: string, holders: readonly CompanyHolder[]): void {
  let { last } = row<{ last: number }>(
    database,
    'select coalesce(max(place), -1) as last from company_holders where company = ?',
    company,
  )!;
  for (const { id, name, email, address, shares } of holders) {
    const change =
      'update company_holders set name = ?, email = ?, address = ?, shares = ?, words = ?, gone = 0 where company = ? and id = ?';
    const words = wordsOf(name, email);
    if (run(database, change, name, email, address, shares, words, company, id)) continue;
    last += 1;
    const add = `insert into company_holders (company, place, ${FIELDS}, words) values (?, ?, ?, ?, ?, ?, ?, ?)`;
    run(database, add, company, last, id, name, email, address, shares, words);
  }
}

export const removeHolders = (database: Database, company: string, ids: readonly string[]): void =>
  void run(
    database,
    'delete from company_holders where company = ? and id in (select value from json_each(?))',
    company,
    JSON.stringify(ids),
  );

/** They have sold all of theirs. Their place stays theirs, so that nobody else's certificate gets another number. */
export const partWith = (database: Database, company: string, ids: readonly string[]): void =>
  void run(
    database,
    `update company_holders set shares = '0', gone = 1 where company = ? and id in (select value from json_each(?))`,
    company,
    JSON.stringify(ids),
  );

/** Everybody holds so many times as many. What a conversion leads to is small enough for the database to multiply exactly. */
export const multiplyShares = (database: Database, company: string, ratio: bigint): number =>
  run(
    database,
    'update company_holders set shares = cast(cast(shares as integer) * cast(? as integer) as text) where company = ?',
    String(ratio),
    company,
  );

interface Held {
  data: Record<string, string>;
  held: string;
}

/** Says how many shares nobody holds; empty when each has its holder. */
export function sharesWithoutHolder({ data, held }: Held): string {
  const missing = BigInt(data.shares || '0') - BigInt(held);
  if (missing <= 0n) return '';
  return `${companyNumber(String(missing), 'en')} ${missing === 1n ? 'share has' : 'shares have'} no shareholder yet.`;
}

/** Once the law firm has the papers, nobody can be entered any more. */
export function requireHolders(company: Held): void {
  const missing = sharesWithoutHolder(company);
  if (missing) refuse(409, `${missing} Enter all shareholders first.`);
}
