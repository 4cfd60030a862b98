// The server in a process of its own, with many members who are signed in: so its thread's time can be told from that of the bench.
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Database, inOneStep, openDatabase, run } from '../platform/server/base/data/database.ts';
import { hashToken } from '../platform/server/base/people/sessions.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import { startPlatform } from '../platform/server/start.ts';

export interface Amount {
  members: number;
  /** That trade, besides those of the example. */
  securities: number;
  /** Of each member. */
  positions: number;
  orders: number;
  chats: number;
}

/** What the main thread has worked so far, in milliseconds; all threads together where the system does not tell them apart. */
function worked(): number {
  try {
    return Number(readFileSync('/proc/self/schedstat', 'utf8').split(' ')[0]) / 1e6;
  } catch {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  }
}

/** Runs a statement for so many numbers `i`, from 0 on. */
const forEach = (database: Database, count: number, sql: string): number =>
  count ? run(database, `with recursive n (i) as (select 0 union all select i + 1 from n where i + 1 < ${count}) ${sql}`) : 0;

function addMembers(database: Database, members: number): void {
  const address = `'m' || i || '@many.example'`;
  forEach(database, members, `insert into people (id, name, email, password) select 'm' || i, 'Member ' || i, ${address}, '' from n`);
  forEach(
    database,
    members,
    `insert into mailboxes (id, address, display_name, sender_address, domain)
     select 'm' || i, ${address}, 'Member ' || i, ${address}, 'many.example' from n`,
  );
  forEach(database, members, `insert into mailbox_people select 'm' || i, 'm' || i from n`);
  for (let member = 0; member < members; member += 1) {
    const session = [hashToken(`token-${member}`), `m${member}`, Date.now()];
    run(database, `insert into sessions (token, person, kind, began_at, is_used) values (?, ?, 'member', ?, 1)`, ...session);
  }
}

/** Each has some of the securities, one after the other, and offers a few units of them far from the market. */
function addTrade(database: Database, { members, securities, positions, orders }: Amount): void {
  const copied = 'kind, status, currency, decimals, units, keeper, last, terms, opened_at, paid_until';
  forEach(
    database,
    securities,
    `insert into exchange_securities (symbol, place, ${copied}) select 'MANY' || i, 1000 + i, ${copied} from n, exchange_securities where symbol = 'HLVT'`,
  );
  forEach(
    database,
    securities,
    `insert into exchange_days select 'MANY' || i, day, o, h, l, c, v from n, exchange_days where symbol = 'HLVT'`,
  );
  const listed = `(select symbol, row_number() over (order by place) - 1 as at, count(*) over () as count from exchange_securities where status = 'listed')`;
  const ofMember = (each: number): string => `join ${listed} on at = (i / ${each} + i % ${each} % ${positions}) % count`;
  forEach(
    database,
    members * positions,
    `insert or ignore into exchange_holdings select 'm' || (i / ${positions}), symbol, '1000' from n ${ofMember(positions)}`,
  );
  forEach(
    database,
    members * orders,
    `insert into exchange_orders (owner, symbol, side, type, price, unit, units, remaining, status, at)
     select 'm' || (i / ${orders}), symbol, 'sell', 'limit', 90000000 + i % 100 * 10000, '9000', '1', '1', 'open', ${Date.now()} from n ${ofMember(orders)}`,
  );
}

/** Each with the members who come next, ten messages long. */
function addChats(database: Database, { members, chats }: Amount): void {
  const [one, other] = [`'m' || (i / ${chats})`, `'m' || ((i / ${chats} + i % ${chats} + 1) % ${members})`];
  const id = `min(${one}, ${other}) || '|' || max(${one}, ${other})`;
  forEach(database, members * chats, `insert or ignore into conversations (id) select ${id} from n`);
  for (const mailbox of [one, other])
    forEach(
      database,
      members * chats,
      `insert or ignore into conversation_members (conversation, mailbox) select ${id}, ${mailbox} from n`,
    );
  forEach(
    database,
    members * chats * 10,
    `insert into messages (id, conversation, sender, person, body, sent_at)
     select 'many ' || i, ${id.replaceAll('(i ', '(i / 10 ').replaceAll('+ i %', '+ i / 10 %')}, ${one.replace('(i ', '(i / 10 ')}, '', 'The render is up.', '2026-01-01T10:00:0' || (i % 10) || '.000Z' from n`,
  );
}

if (process.send) {
  const settings = readSettings({ ...process.env, PORT: '0' });
  await startPlatform(settings, { markup: async () => '', fixed: async () => undefined, file: async () => undefined });
  const amount = JSON.parse(process.env.AMOUNT!) as Amount;
  const database = openDatabase(settings.dataFolder);
  inOneStep(database, () => {
    addMembers(database, amount.members);
    addTrade(database, amount);
    addChats(database, amount);
  });
  database.close();
  // What an answer costs before anything is looked up.
  const empty = createServer((_, response) => response.setHeader('Content-Type', 'application/json').end('{}'));
  await new Promise<void>((resolve) => void empty.listen(0, 'localhost', resolve));
  process.on('message', () => process.send!(worked()));
  process.on('disconnect', () => process.exit());
  process.send({ port: settings.port, empty: (empty.address() as AddressInfo).port });
}
